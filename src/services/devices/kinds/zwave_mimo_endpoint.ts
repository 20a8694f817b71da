import { codes } from "@/services/codes";
import { ZwaveDevice } from "./zwave_device";

const { ZWaveMIMOInput, ZWaveMIMOOutput } = codes.subdeviceTypes;

/** An input or an output of a module. */
export class ZwaveMimoEndpoint extends ZwaveDevice {
  override initialize(): void {
    super.initialize();
    this.set({ enabledForShortcuts: false });
  }

  override setSubType(): void {
    const isInput = this.isOfGenericType("GENERIC_TYPE_SENSOR_MULTILEVEL");
    this.set({ subType: isInput ? ZWaveMIMOInput : ZWaveMIMOOutput });
  }

  override setDefaultZwaveControlValue(): void {
    if (this.isOfGenericType("GENERIC_TYPE_SWITCH_BINARY")) {
      this.addMissingValue("SWITCH_BINARY_Value", "0");
    }
  }
}
