/*
 * Keeps a switch's state as text in one attribute: "0" is filled in before the first report, and
 * only 255 counts as on.
 */
import { getAttributeValue } from "@/lib/zwave_util";
import { ZwaveDevice } from "./zwave_device";

export class ZwaveSwitch extends ZwaveDevice {
  override setDefaultZwaveControlValue(): void {
    this.addMissingValue("SWITCH_BINARY_Value", "0");
  }

  /** "0" off, "255" on. */
  getSwitchValue(): string | undefined {
    return getAttributeValue(this, "SWITCH_BINARY_Value");
  }

  override isDeviceOn(): boolean {
    return Number(this.getSwitchValue()) === 255;
  }
}
