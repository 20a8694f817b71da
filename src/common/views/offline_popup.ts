/*
 * Draws a full-page alert dialog for the time without a connection. The same translated title and
 * text are used twice: visibly in the page, and as the name and description that screen readers
 * announce.
 */
import { html } from "lit-html";
import { getText } from "../../i18n/manager";
import { emptyList } from "../templates";
import { Popup } from "./popup";

/** Covers everything until the phone is online again. */
export class OfflinePopup extends Popup {
  override template() {
    const title = getText("PopupOfflineTitle");
    const text = getText("PopupOfflineMsg");
    return html`<div class="overlay is-page connectionLost-page" id="pnConnectionLost">
      <div
        role="alertdialog"
        aria-modal="true"
        aria-label=${title}
        aria-description=${text}
        tabindex="-1"
      >
        ${emptyList({ icon: "offline", title, text })}
      </div>
    </div>`;
  }
}
