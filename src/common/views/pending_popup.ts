import { button, dialog } from "@/common/templates";
import { getText } from "@/i18n/manager";
import { Popup } from "./popup";

/** Stands in for the popups that are not there yet. */
export default class PendingPopup extends Popup {
  override template() {
    return dialog({
      id: this.cid,
      title: "Not there yet",
      message: "This step isn't part of the app yet.",
      buttons: [button(getText("popupClose"), { class: "js-cancel" })],
    });
  }
}
