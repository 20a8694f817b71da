import Backbone from "backbone";
import type { Region } from "@/base/region";
import { closeCurrentPopup } from "@/lib/popups";
import { ProtectedRouter } from "@/lib/protected_router";
import { appState } from "@/services/navigation/app_state";
import { withSpinner } from "@/services/requests/waits";
import { sessionState } from "@/services/session/session_state";

let house: typeof import("./house") | undefined;

/**
 * Every address that no router after this one knows. What is there behind the login is known to the
 * house, whose code comes with the first of them.
 */
export function createMainRouter(root: Region): ProtectedRouter {
  const router = new ProtectedRouter((show) => sessionState.requiresLogin(show));
  // The framework tries the pattern first that came last.
  router.addRoute("*address", "house", async (visit) => {
    // Until its code has come the login is still on show, and takes no more taps.
    house ??= await withSpinner(() => import("./house"));
    if (!visit.ended.aborted) await house.enterHouse(root).show(visit);
  });
  router.addRoute("", "home", () =>
    Backbone.history.navigate("#dashboard", { trigger: true, replace: true }),
  );
  router.addRoute("logout", "logout", () => {
    appState.stopPolling();
    sessionState.logout();
    closeCurrentPopup();
  });
  return router;
}
