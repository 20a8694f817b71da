import { codes } from "@/services/codes";
import { ZwaveDevice } from "./zwave_device";

export class ZwaveGlassBreakDetector extends ZwaveDevice {
  override setSubType(): void {
    this.set({ subType: codes.subdeviceTypes.ZWaveGlassBreakDetector });
  }
}
