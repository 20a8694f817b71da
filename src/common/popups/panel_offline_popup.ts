import { html } from "lit-html";
import { getText } from "@/i18n/manager";
import { offlineNotice } from "./offline_notice";
import { Popup } from "./popup";

/** Covers everything until the hub is back or another one is chosen. */
export default class PanelOfflinePopup extends Popup {
  override template() {
    return html`<div class="overlay is-page">
      ${offlineNotice(getText("PopupPanelOfflineTitle"), getText("PopupPanelOfflineMsg"))}
    </div>`;
  }
}
