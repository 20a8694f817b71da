import type { Device } from "@/services/devices/device";
import { getDeviceTypeCodes } from "@/services/rules/actions_manager";
import { DevicePicker } from "./device_picker";

/** Lets the user choose the device for an action. The next screen asks for the details. */
export default class ActionDevice extends DevicePicker {
  override devices(): Device[] {
    return getDeviceTypeCodes(this.rule, this.type);
  }

  override choose({ attributes: { PkId, Type } }: Device): void {
    location.hash = this.at(`actions/devices/${this.type}/${PkId}/${Type}`);
  }
}
