/*
 * Draws a full-page alert dialog for a hub that can't be reached. Title and text are looked up at
 * each drawing, so they follow the language whose table is loaded by then.
 */
import { html } from "lit-html";
import { getText } from "../../i18n/manager";
import { emptyList } from "../templates";
import { Popup } from "./popup";

/** Covers everything until the hub is back or another one is chosen. */
export default class PanelOfflinePopup extends Popup {
  override template() {
    const title = getText("PopupPanelOfflineTitle");
    const text = getText("PopupPanelOfflineMsg");
    return html`<div class="overlay is-page">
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
