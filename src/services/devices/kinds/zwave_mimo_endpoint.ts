/*
 * Models one channel of a module, whose generic type decides between input and output: whatever
 * isn't a multilevel sensor counts as an output. The relay's state comes from an attribute, the
 * permission to switch it from the additional data.
 */
import { codes } from "@/codes";
import { getAttributeValue } from "@/lib/zwave_util";
import { saveAdditionalData } from "@/services/devices/device_update_additional_data";
import { ZwaveDevice } from "./zwave_device";

const { ZWaveMIMOInput, ZWaveMIMOOutput } = codes.subdeviceTypes;

/** An input or an output of a module. */
export class ZwaveMimoEndpoint extends ZwaveDevice {
  override initialize(): void {
    super.initialize();
    this.set({ enabledForShortcuts: false });
  }

  override setSubType(): void {
    this.set({ subType: this.isInput() ? ZWaveMIMOInput : ZWaveMIMOOutput });
  }

  isInput(): boolean {
    return this.isOfGenericType("GENERIC_TYPE_SENSOR_MULTILEVEL");
  }

  /** Whether an output's relay is closed. */
  isClosed(): boolean {
    return Number(getAttributeValue(this, "SWITCH_BINARY_Value")) === 255;
  }

  /** Whether it may be switched from the app. */
  isControlEnabled(): boolean {
    return this.getDeviceAdditionalData().controlEnabled ?? true;
  }

  setControlEnabled(controlEnabled: boolean) {
    // The flag comes after the spread notes, so it replaces an older one.
    return saveAdditionalData(this, { ...this.getDeviceAdditionalData(), controlEnabled });
  }

  override setDefaultZwaveControlValue(): void {
    // Other endpoints get no relay value. A switch starts with "0", thus not closed.
    if (this.isOfGenericType("GENERIC_TYPE_SWITCH_BINARY")) {
      this.addMissingValue("SWITCH_BINARY_Value", "0");
    }
  }
}
