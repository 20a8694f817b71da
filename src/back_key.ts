import { exitApp } from "./platform/app_life";
import { appState } from "./services/navigation/app_state";
import { blockingLayerPopupManager } from "./services/popups/blocking_layer_popup_manager";
import { popupManager } from "./services/popups/popup_manager";
import { pincodeService } from "./services/session/pincode_service";

/**
 * The phone's back key closes the topmost popup, or else leads back. It never acts on what a popup
 * covers.
 */
export function pressBackKey(): void {
  if (popupManager.leaveTop() || leaveBlockingLayer()) return;
  appState.trigger("app:backButton");
}

/**
 * Closes or leaves the topmost popup of the layer that locks the app. Returns false if there is
 * none.
 */
function leaveBlockingLayer(): boolean {
  const top = blockingLayerPopupManager.popupStack.at(-1);
  if (!top) return false;
  if (top !== blockingLayerPopupManager.findPrompt()) top.view.wayOut?.()?.click();
  // The lock can't be closed, but the app can.
  else if (pincodeService.pincodePopupNotShowCancel) exitApp();
  else blockingLayerPopupManager.closePincodePopup();
  return true;
}
