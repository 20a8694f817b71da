import { exitApp } from "./platform/app_life";
import { appState } from "./services/navigation/app_state";
import { blockingLayerPopupManager } from "./services/popups/blocking_layer_popup_manager";
import { popupManager } from "./services/popups/popup_manager";
import { pincodeService } from "./services/session/pincode_service";

/** The phone's back key leaves what lies on top, and never acts on what lies behind it. */
export function pressBackKey(): void {
  if (popupManager.leaveTop() || leaveBlockingLayer()) return;
  appState.trigger("app:backButton");
}

/** Gives false when it is empty. */
function leaveBlockingLayer(): boolean {
  const top = blockingLayerPopupManager.popupStack.at(-1);
  if (!top) return false;
  if (top !== blockingLayerPopupManager.findPrompt()) top.view.wayOut?.()?.click();
  // The lock can't be closed, but the app can.
  else if (pincodeService.pincodePopupNotShowCancel) exitApp();
  else blockingLayerPopupManager.closePincodePopup();
  return true;
}
