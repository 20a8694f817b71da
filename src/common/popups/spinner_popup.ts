/*
 * Draws the shared spinner overlay with the loading text as the popup's whole content.
 */
import { spinnerOverlay } from "@/common/templates";
import { getText } from "@/i18n/first_texts";
import { Popup } from "./popup";

export class SpinnerPopup extends Popup {
  override className(): string {
    return "wait";
  }

  override template() {
    return spinnerOverlay(getText("loading"));
  }
}
