import { icon } from "@/common/templates";
import { texts } from "@/i18n/manager";
import { type ProcessContent, ProcessPopup } from "./process_popup";
import type { ZwaveOptions } from "./zwave_device_popup";

/** The first step of adding a Z-Wave device: it has to leave its old network. */
export default class RemoveZwavePopup extends ProcessPopup<ZwaveOptions> {
  override content(): ProcessContent {
    const { Step1, zWaveDevicePopupTitle } = texts.devicesSection.popups;
    return { step: Step1, title: zWaveDevicePopupTitle, icon: icon("icon-ic_other_zwave") };
  }
}
