import { codes } from "@/services/codes";
import { ZwaveDevice } from "./zwave_device";

/** Tells whether a lock is locked. */
export class ZwaveLockSensor extends ZwaveDevice {
  override setSubType(): void {
    this.set({ subType: codes.subdeviceTypes.ZWaveLockSensor });
  }
}
