import { untilNextRoute } from "@/lib/screen_router";
import { waitUntil } from "@/lib/wait";
import { isPaused, untilLeft } from "@/platform/app_life";
import { blockingLayerPopupManager } from "./blocking_layer_popup_manager";

/**
 * For web pages that open after an answer, some of them already logged in: somebody else may hold
 * the phone by then. The returned function resolves to whether the page may open: the user has
 * neither left the screen nor the app since, and no prompt asks for the PIN.
 */
export function whileInFront(): () => Promise<boolean> {
  const [here, inApp] = [untilNextRoute(), untilLeft()];
  return async () => {
    const isInApp = await waitUntil(() => !isPaused(), inApp);
    return isInApp && !here.aborted && blockingLayerPopupManager.findPrompt() === undefined;
  };
}
