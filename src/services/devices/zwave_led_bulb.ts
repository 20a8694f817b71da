import { getAttributeValue } from "../../lib/zwave_util";
import { SingleZwaveDevice } from "./single_zwave_device";

const colorReport = "COMMAND_CLASS_SWITCH_COLOR.SWITCH_COLOR_REPORT";
/** Warm white, cold white, red, green and blue. */
const components = [0, 1, 2, 3, 4];

/** A bulb with colours. */
export class ZwaveLedBulb extends SingleZwaveDevice {
  override setDefaultZwaveControlValue(): void {
    const dark = components.map((colorComponentId) => ({ colorComponentId, value: 0 }));
    this.addMissingValue(colorReport, JSON.stringify(dark));
  }

  /** JSON text: a `value` from 0 to 255 for each `colorComponentId`. */
  getColorValues(): string | undefined {
    return getAttributeValue(this, colorReport);
  }

  getDimmerValue(): string | undefined {
    return getAttributeValue(this, "SWITCH_MULTILEVEL_Value");
  }
}
