/*
 * Builds a notice with two ways on: the link opens a page of the app, and the button reports that
 * the notice was dismissed.
 */
import { html } from "lit-html";
import { button, dialog } from "@/common/templates";
import { getText } from "@/i18n/manager";
import { markup } from "@/i18n/markup";
import { openAppPage } from "@/lib/app_pages";
import { runtimeService } from "@/services/phone/runtime_service";
import { Popup, type PopupViewOptions } from "./popup";

export interface LinkOptions extends PopupViewOptions {
  featureName?: string;
}

/** Says that the service plan lacks a feature, with a link to the page about service plans. */
export default class MessagePopupWithLink extends Popup<LinkOptions> {
  /**
   * Replaces the handler that `Popup` binds to `.js-cancel`, so the button triggers this event
   * instead of "popup:cancel".
   */
  override cancel(): void {
    this.triggerMethod("popup:messageWithLink", this);
  }

  override template() {
    const { featureName = "" } = this.options;
    const link = getText("serviceFeatureNameLimitedWithLink2");
    return dialog({
      id: this.cid,
      title: getText("serviceFeatureLimitedTitle"),
      message: html`${markup("serviceFeatureNameLimitedWithLink1", { featureName })}<a
          href="#"
          @click=${this.#openLink}
        >${link}</a>.`,
      buttons: [button(getText("popupClose"), { class: "js-cancel" })],
    });
  }

  /**
   * Without `preventDefault`, the link's "#" would clear the hash in the address. No popup event
   * is triggered here, so following the link doesn't count as an answer.
   */
  #openLink(event: Event): void {
    event.preventDefault();
    openAppPage(runtimeService.get("servicePackagePopupUrlEnabled"));
  }
}
