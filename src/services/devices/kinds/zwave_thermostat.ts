/*
 * Counts a thermostat as on unless its mode is 0; a missing mode becomes `NaN` and so counts as
 * on.
 */
import { getAttributeValue } from "@/lib/zwave_util";
import { SingleZwaveDevice } from "./single_zwave_device";

export class ZwaveThermostat extends SingleZwaveDevice {
  /** A code of `thermostatModeMap`. */
  getMode(): number {
    return Number(getAttributeValue(this, "THERMOSTAT_MODE_Mode") || Number.NaN);
  }

  override isDeviceOn(): boolean {
    return this.getMode() !== 0;
  }
}
