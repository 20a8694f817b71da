import Backbone from "backbone";
import type { Region } from "@/base/region";
import { closeCurrentPopup } from "@/base/vent";
import { ProtectedRouter } from "@/lib/protected_router";
import type { ShowRoute } from "@/lib/screen_router";
import { appState } from "@/services/navigation/app_state";
import { withSpinner } from "@/services/requests/sync";
import { loginService } from "@/services/session/login_service";
import { sessionState } from "@/services/session/session_state";
import { routes, type SpecialRoute, type Target } from "./routes";

const special: Record<SpecialRoute, ShowRoute> = {
  loadDashboard: () => Backbone.history.navigate("#dashboard", { trigger: true, replace: true }),
  logout() {
    appState.stopPolling();
    loginService.eulaModel.clear();
    sessionState.logout();
    closeCurrentPopup();
  },
};

let house: typeof import("./house") | undefined;

/** The addresses behind the login. What they show is in `house`. */
export function createMainRouter(root: Region): ProtectedRouter {
  const router = new ProtectedRouter((show) => sessionState.requiresLogin(show));
  // The framework tries the pattern first that came last.
  for (const [pattern, name, target = name as Target] of [...routes].reverse()) {
    const show: ShowRoute = async (visit) => {
      // Until its code has come the login is still on show, and takes no more taps.
      house ??= await withSpinner(() => import("./house"));
      if (!visit.ended.aborted) await house.enterHouse(root).show(target, visit);
    };
    router.addRoute(pattern, name, special[name as SpecialRoute] ?? show);
  }
  return router;
}
