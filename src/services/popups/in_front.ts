import { untilNextRoute } from "@/lib/screen_router";
import { untilLeft } from "@/platform/app_life";
import { blockingLayerPopupManager } from "./blocking_layer_popup_manager";

/**
 * For web pages that open after an answer, some of them already logged in: somebody else may hold
 * the phone by then. Returns a function that says whether the page may open: the user has neither
 * left the screen nor the app since, and no prompt asks for the PIN.
 */
export function whileInFront(): () => boolean {
  const stays = [untilNextRoute(), untilLeft()];
  return () =>
    !stays.some(({ aborted }) => aborted) && blockingLayerPopupManager.findPrompt() === undefined;
}
