import { icon } from "@/common/templates";
import { texts } from "@/i18n/manager";
import { type ProcessContent, ProcessPopup } from "./process_popup";

/** A new Z-Wave device has to leave its old network first. */
export default class RemoveZwavePopup extends ProcessPopup {
  override content(): ProcessContent {
    const { Step1, zWaveDevicePopupTitle } = texts.devicesSection.popups;
    return { step: Step1, title: zWaveDevicePopupTitle, icon: icon("icon-ic_other_zwave") };
  }
}
