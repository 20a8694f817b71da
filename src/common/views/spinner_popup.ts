/*
 * Draws the shared spinner overlay with the translated loading text.
 */
import { spinnerOverlay } from "@/common/templates";
import { getText } from "@/i18n/manager";
import { Popup } from "./popup";

export class SpinnerPopup extends Popup {
  override template() {
    return spinnerOverlay(getText("loading"));
  }
}
