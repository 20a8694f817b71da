/*
 * Turns a popup's name into a new popup, either from a class of its own or from a row of
 * `seldomDialogs` that `DialogPopup` draws.
 */
import type { PopupOptions } from "@/lib/popups";
import { DialogPopup } from "./dialog_popup";
import DialogPopupWithInput from "./dialog_popup_with_input";
import MessagePopupWithLink from "./message_popup_with_link";
import PanelOfflinePopup from "./panel_offline_popup";
import { seldomDialogs } from "./seldom_dialogs";
import SetAccessCodePopup from "./set_access_code_popup";

const others = {
  dialogWithInputPopup: DialogPopupWithInput,
  messageWithLink: MessagePopupWithLink,
  panelOffline: PanelOfflinePopup,
  setAccessCodePopup: SetAccessCodePopup,
};

/**
 * Follows both tables, so an entry added to either becomes a valid name.
 */
export type SeldomPopup = keyof typeof seldomDialogs | keyof typeof others;

/** Creates one of the small popups that are loaded together in this file. */
export default function makeSeldomPopup(name: SeldomPopup, options: PopupOptions) {
  // `in` doesn't narrow the type of `name`, hence the casts. A name in both tables would get the
  // class.
  return name in others
    ? new others[name as keyof typeof others](options)
    : new DialogPopup(seldomDialogs[name as keyof typeof seldomDialogs], options);
}
