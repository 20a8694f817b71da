import type { ZwaveName } from "@/codes/devices";
import { isMainZWaveController } from "@/lib/zwave_util";
import { ZwaveDevice } from "./zwave_device";

/** The hub's or a repeater's own Z-Wave controller, or a remote control. */
export class ZwaveController extends ZwaveDevice {
  override hasErrors(): boolean {
    return isMainZWaveController(this)
      ? this.hasLowBattery() || this.hasTampered()
      : super.hasErrors();
  }

  override getSubTypeName(): ZwaveName {
    return isMainZWaveController(this) ? super.getSubTypeName() : "ZWaveSecondaryController";
  }
}
