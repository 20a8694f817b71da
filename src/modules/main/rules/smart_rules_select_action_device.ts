import type { Device } from "@/services/devices/device";
import { getDeviceTypeCodes } from "@/services/rules/actions_manager";
import { DevicePicker } from "./device_picker";

/** The device that does something for the rule. The next screen asks what. */
export default class ActionDevice extends DevicePicker {
  override devices(): Device[] {
    return getDeviceTypeCodes(this.rule, this.type);
  }

  override choose(device: Device): void {
    const { PkId, Type } = device.attributes;
    location.hash = this.at(`actions/devices/${this.type}/${PkId}/${Type}`);
  }
}
