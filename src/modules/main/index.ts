import Backbone from "backbone";
import type { Region } from "@/base/region";
import { closeCurrentPopup } from "@/lib/popups";
import { ProtectedRouter } from "@/lib/protected_router";
import { appState } from "@/services/navigation/app_state";
import { withSpinner } from "@/services/requests/waits";
import { sessionState } from "@/services/session/session_state";

let house: typeof import("./house") | undefined;

/**
 * Handles every address that no router created later handles. The screens behind the login are
 * found by `house`, whose code is loaded with the first of these addresses.
 */
export function createMainRouter(root: Region): ProtectedRouter {
  const router = new ProtectedRouter((show) => sessionState.requiresLogin(show));
  // Backbone tries the patterns in reverse order, so this one gets only what no other matches.
  router.addRoute("*address", "house", async (visit) => {
    // While the code is being loaded, the login screen is still shown. The spinner keeps the user
    // from tapping on it.
    house ??= await withSpinner(() => import("./house"));
    if (!visit.ended.aborted) await house.enterHouse(root).show(visit);
  });
  router.addRoute("", "home", () =>
    Backbone.history.navigate("#dashboard", { trigger: true, replace: true }),
  );
  router.addRoute("logout", "logout", () => {
    // The polls stop last: a screen that closes now still knows that its data is up to date, and may
    // save it.
    sessionState.logout();
    appState.stopPolling();
    closeCurrentPopup();
  });
  return router;
}
