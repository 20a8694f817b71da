/*
 * Builds a waiting page from the popup's options, with a spinner, two status texts and, on
 * request, a button that triggers `cancel`.
 */
import { html, nothing } from "lit-html";
import { button, spinner } from "@/common/templates";
import { getText } from "@/i18n/first_texts";
import { Popup, type PopupViewOptions } from "./popup";

interface LoadingOptions extends PopupViewOptions {
  loadingText?: string;
  stateText?: string;
  userActionText?: string;
  showCancelButton?: boolean;
  /**
   * Has no effect unless `showCancelButton` is set.
   */
  buttonText?: string;
}

/** Covers the whole screen while the app or a long process is getting ready. */
export class LoadingPopup extends Popup<LoadingOptions> {
  override template() {
    const { stateText, userActionText, showCancelButton } = this.options;
    // The defaults replace only `undefined`. An empty `loadingText` stays empty and leaves just
    // the three dots.
    const { loadingText = getText("loading"), buttonText = getText("popupCancel") } = this.options;
    // The status elements exist even without a text, so screen readers can announce one that is
    // filled in later.
    return html`<div class="overlay is-page">
      <div class="loading" role="dialog" aria-modal="true" aria-label=${loadingText} tabindex="-1">
        <p>${loadingText}...</p>
        ${spinner()}
        <p role="status">${stateText}</p>
        <b role="status">${userActionText}</b>
        ${
          showCancelButton
            ? button(buttonText, { class: "js-cancel", kind: "secondary", wide: true })
            : nothing
        }
      </div>
    </div>`;
  }
}
