import Backbone from "backbone";
import { navigationState } from "@/services/navigation/navigation_state";
import { Region } from "./base/region";
import { createFullscreenRouter } from "./modules/fullscreen";
import { createLoginRouter } from "./modules/login";
import { createMainRouter } from "./modules/main";
import { blockingLayerPopupManager } from "./services/popups/blocking_layer_popup_manager";
import { askToRetry } from "./services/popups/load_failure";
import { sessionState } from "./services/session/session_state";

/** The last address whose screen came up. */
let shown = "";

/** The address whose screen is being loaded once more. */
let retried: string | undefined;

const getAddress = () => Backbone.history.getFragment();

function goTo(address: string): void {
  Backbone.history.navigate(address, { trigger: true, replace: true });
}

/** The user tries again, or goes back to where he was. */
async function offerRetry(error: unknown): Promise<void> {
  const address = getAddress();
  const tries = await askToRetry(error, address === retried);
  if (getAddress() !== address) return;
  retried = tries ? address : undefined;
  if (tries) Backbone.history.loadUrl();
  else goTo(shown);
}

/** Shows the screen of the present address, and from then on of every other. */
export function startRouters(): void {
  const root = new Region({ el: document.querySelector<HTMLElement>(".views-container") });
  // The framework tries the router first that came last: the main one gets what no other knows.
  const mainRouter = createMainRouter(root);
  const loginRouter = createLoginRouter(root);
  for (const router of [mainRouter, loginRouter, createFullscreenRouter(root)]) {
    router.on("shown", () => {
      shown = getAddress();
      retried = undefined;
      navigationState.routeChanged();
    });
    router.on("failed", offerRetry);
  }
  // After a logout the lock hides the house until the login has taken its place.
  loginRouter.on("shown", () => {
    if (!sessionState.alreadyLoggedIn()) blockingLayerPopupManager.closeAllPrompts();
  });
  Backbone.history.start();
}
