import { getAttributeValue } from "@/lib/zwave_util";
import { ZwaveDimmer } from "./zwave_dimmer";

const colorReport = "COMMAND_CLASS_SWITCH_COLOR.SWITCH_COLOR_REPORT";
/** The ids of the colours: warm white, cold white, red, green and blue. */
const components = [0, 1, 2, 3, 4];

/** A dimmer with colours. */
export class ZwaveLedBulb extends ZwaveDimmer {
  override setDefaultZwaveControlValue(): void {
    const dark = components.map((colorComponentId) => ({ colorComponentId, value: 0 }));
    this.addMissingValue(colorReport, JSON.stringify(dark));
  }

  /** JSON text: a `value` from 0 to 255 for each `colorComponentId`. */
  getColorValues(): string | undefined {
    return getAttributeValue(this, colorReport);
  }
}
