import { AskPincodePopup } from "./common/lock/ask_pincode_popup";
import { SetPincodePopup } from "./common/lock/set_pincode_popup";
import { DialogPopup } from "./common/popups/dialog_popup";
import { dialogs } from "./common/popups/dialogs";
import { OfflinePopup } from "./common/popups/offline_popup";
import type { PopupOptions } from "./lib/popups";

/**
 * The popups of the topmost layer, by the name that opens them. All of them are in the first
 * bundle, since none may be delayed by loading its code.
 */
export const blockingPopups = {
  message: (options: PopupOptions) => new DialogPopup(dialogs.message, options),
  dialog: (options: PopupOptions) => new DialogPopup(dialogs.dialog, options),
  offline: (options: PopupOptions) => new OfflinePopup(options),
  setPincode: (options: PopupOptions) => new SetPincodePopup(options),
  askPincode: (options: PopupOptions) => new AskPincodePopup(options),
};
