import Backbone from "backbone";
import { navigationState } from "@/services/navigation/navigation_state";
import { Region } from "./base/region";
import { createFullscreenRouter } from "./modules/fullscreen";
import { createLoginRouter } from "./modules/login";
import { createMainRouter } from "./modules/main";
import { blockingLayerPopupManager } from "./services/popups/blocking_layer_popup_manager";
import { askToRetry } from "./services/popups/load_failure";
import { sessionState } from "./services/session/session_state";

/** The last address whose screen was shown. */
let shown = "";

/** The address whose screen is being loaded again after a failure. */
let retried: string | undefined;

const getAddress = () => Backbone.history.getFragment();

function goTo(address: string): void {
  Backbone.history.navigate(address, { trigger: true, replace: true });
}

/** Asks the user whether to load the screen again or to go back to the last one. */
async function offerRetry(error: unknown): Promise<void> {
  const address = getAddress();
  const tries = await askToRetry(error, address === retried);
  if (getAddress() !== address) return;
  retried = tries ? address : undefined;
  if (tries) Backbone.history.loadUrl();
  else goTo(shown);
}

/** Shows the screen of the present address, and from then on that of every new one. */
export function startRouters(): void {
  const root = new Region({ el: document.querySelector<HTMLElement>(".views-container") });
  // Backbone tries the newest router first. The main router is the oldest: it gets the addresses
  // that no other handles.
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
  // After a logout the lock screen hides the house until the login screen is shown.
  loginRouter.on("shown", () => {
    if (!sessionState.alreadyLoggedIn()) blockingLayerPopupManager.closeAllPrompts();
  });
  Backbone.history.start();
}
