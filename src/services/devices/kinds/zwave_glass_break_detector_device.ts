/*
 * Gives the device a fixed subtype instead of deriving one from its attributes.
 */
import { codes } from "@/codes";
import { ModifiableZwaveDevice } from "./modifiable_zwave_device";

export class ZwaveGlassBreakDetector extends ModifiableZwaveDevice {
  override setSubType(): void {
    this.set({ subType: codes.subdeviceTypes.ZWaveGlassBreakDetector });
  }
}
