import type { PopupViewOptions } from "@/common/popups/popup";
import { classIcon } from "@/common/templates";
import { findText, texts } from "@/i18n/manager";
import { type ProcessContent, ProcessPopup } from "./process_popup";

interface LearningOptions extends PopupViewOptions {
  /** The kind's name in the code tables. */
  deviceTypeName: string;
  /** CSS classes from which the icon is chosen. */
  deviceClass?: string;
  isDeviceTag?: boolean;
}

/** Shown while the hub waits for a device to be switched on or held to a reader. */
export default class AddNewDevicePopup extends ProcessPopup<LearningOptions> {
  override content(): ProcessContent {
    const { deviceTypeName, deviceClass = "", isDeviceTag } = this.options;
    const { remarkHoldTag, remarkBattery, looking } = texts.devicesSection.popups;
    return {
      step: findText(deviceTypeName),
      title: isDeviceTag ? remarkHoldTag : remarkBattery,
      icon: classIcon(deviceClass),
      bar: { label: looking },
    };
  }
}
