import { codes } from "@/codes";
import { ZwaveSwitch } from "./zwave_switch";

/** A switch with several outlets. Lists show it among the switches. */
export class ZwavePowerStrip extends ZwaveSwitch {
  override setDefaultZwaveControlValue(): void {}

  override getZwaveOrder(): number {
    return codes.subdeviceTypes.ZWaveSwitch;
  }
}
