import { getText } from "../../i18n/manager";
import { spinnerOverlay } from "../templates";
import { Popup } from "./popup";

export class SpinnerPopup extends Popup {
  override template() {
    return spinnerOverlay(getText("loading"));
  }
}
