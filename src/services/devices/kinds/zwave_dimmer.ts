/*
 * Reads a dimmer's level from one attribute and counts the device as on above 0; a missing level
 * gives `NaN`, thus off.
 */
import { getAttributeValue } from "@/lib/zwave_util";
import { SingleZwaveDevice } from "./single_zwave_device";

export class ZwaveDimmer extends SingleZwaveDevice {
  override setDefaultZwaveControlValue(): void {
    this.addMissingValue("SWITCH_MULTILEVEL_Value", "0");
  }

  /** "0" to "99". */
  getDimmerValue(): string | undefined {
    return getAttributeValue(this, "SWITCH_MULTILEVEL_Value");
  }

  override isDeviceOn(): boolean {
    return Number(this.getDimmerValue()) > 0;
  }
}
