import { codes } from "@/services/codes";
import { ZwaveDevice } from "./zwave_device";

/** A module with inputs and relay outputs, each of which is a device of its own. */
export class ZwaveMimo extends ZwaveDevice {
  override initialize(): void {
    super.initialize();
    this.set({ enabledForRules: false });
    this.clearMultiChannelSupportedClass();
  }

  override setSubType(): void {
    this.set({ subType: codes.subdeviceTypes.ZWaveMIMO });
  }

  /** Drives a smoke cannon. */
  isSmokeCannon(): boolean {
    return this.getDeviceAdditionalData().isSmokeCannon ?? false;
  }
}
