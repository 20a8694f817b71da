/*
 * Builds the popup that offers to replace a device, and reports the user's consent to analytics
 * before the base class handles it.
 */
import { button, icon } from "@/common/templates";
import { getText, texts } from "@/i18n/manager";
import { markup } from "@/i18n/markup";
import { reportAction } from "@/services/phone/analytics";
import { type ProcessContent, ProcessPopup } from "./process_popup";

/** Offers to put a new device in the place of one that no longer answers. */
export default class ReplaceZwavePopup extends ProcessPopup {
  override content(): ProcessContent {
    return {
      title: texts.devicesSection.popups.replaceTitle,
      note: markup(["devicesSection", "popups", "replaceText"]),
      icon: icon("icon-ic_replace_device"),
      isStill: true,
      buttons: [
        button(getText("popupCancel"), { class: "js-cancel", kind: "secondary" }),
        button(getText("popupOk"), { class: "js-accept" }),
      ],
    };
  }

  override accept(event: Event): void {
    // Reported on acceptance only: `cancel` isn't overridden here, so declining the offer sends no
    // such report from this class.
    reportAction("devices_replaceZWaveDevice");
    super.accept(event);
  }
}
