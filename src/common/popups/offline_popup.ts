/*
 * Puts the shared offline notice into a full-page overlay and adds no accept or cancel button of
 * its own.
 */
import { html } from "lit-html";
import { getText } from "@/i18n/first_texts";
import { offlineNotice } from "./offline_notice";
import { Popup } from "./popup";

/** Covers everything until the phone is online again. */
export class OfflinePopup extends Popup {
  override template() {
    return html`<div class="overlay is-page connectionLost-page" id="pnConnectionLost">
      ${offlineNotice(getText("PopupOfflineTitle"), getText("PopupOfflineMsg"))}
    </div>`;
  }
}
