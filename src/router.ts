import Backbone from "backbone";
import { Region } from "./base/region";
import { createFullscreenRouter } from "./modules/fullscreen";
import { createLoginRouter } from "./modules/login";
import { createMainRouter } from "./modules/main";
import { appState } from "./services/navigation/app_state";
import { blockingLayerPopupManager } from "./services/popups/blocking_layer_popup_manager";
import { sessionState } from "./services/session/session_state";

/** Shows the screen of the present address, and from then on of every other. */
export function startRouters(): void {
  const root = new Region({ el: document.querySelector<HTMLElement>(".views-container") });
  const loginRouter = createLoginRouter(root);
  for (const router of [loginRouter, createMainRouter(root), createFullscreenRouter(root)]) {
    router.on("shown", () => appState.routeChanged());
  }
  // After a logout the lock hides the house until the login has taken its place.
  loginRouter.on("shown", () => {
    if (!sessionState.alreadyLoggedIn()) blockingLayerPopupManager.closeAllPrompts();
  });
  Backbone.history.start();
}
