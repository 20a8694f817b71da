/*
 * Confirms the connection, adds a paragraph if the home has no thermostats, and offers a guide.
 * The link to the guide is part of a translated text, so the tap is handled on the paragraph
 * around it.
 */
import { html, nothing } from "lit-html";
import { Popup, type PopupViewOptions } from "@/common/popups/popup";
import { button, dialog, icon } from "@/common/templates";
import { texts } from "@/i18n/manager";
import { markup } from "@/i18n/markup";
import { openWebPage } from "@/platform/web_page";
import { runtimeService } from "@/services/phone/runtime_service";

interface ConnectedOptions extends PopupViewOptions {
  noNestDevices?: boolean;
}

/** Says that the hub is now connected to a home with cloud thermostats. */
export default class NestSuccessConnectPopup extends Popup<ConnectedOptions> {
  override template() {
    const { title, popups } = texts.nestAccount;
    return dialog({
      id: this.cid,
      title,
      message: html`<p>${popups.connectSuccessTitle}</p>
        ${this.options.noNestDevices ? html`<p>${popups.noNestThermostats}</p>` : nothing}
        <p>${icon("icon-sts_home")}</p>
        <p @click=${openGuide}>${markup(["nestAccount", "popups", "connectSuccessText"])}</p>`,
      buttons: [button(texts.popupOk, { class: "js-accept" })],
    });
  }

  /**
   * The popup has no button to cancel, so its only button is also the way out.
   */
  override wayOut() {
    return this.find(".js-accept");
  }
}

function openGuide(event: Event): void {
  // `closest` also finds the link if the tap hits an element inside it. Taps on the rest of the
  // text do nothing.
  if (!(event.target as Element).closest(".js-goto")) return;
  event.preventDefault();
  openWebPage(runtimeService.get("nestAccountConnectSuccessPopupUrl") ?? "");
}
