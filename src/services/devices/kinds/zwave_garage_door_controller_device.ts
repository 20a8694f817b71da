import { getAttributeValue, setAttributeValue } from "@/lib/zwave_util";
import { codes } from "@/services/codes";
import type { Device } from "@/services/devices/device";
import { ZwaveDevice } from "./zwave_device";

export class ZwaveGarageDoorController extends ZwaveDevice {
  override setSubType(): void {
    this.set({ subType: codes.subdeviceTypes.ZWaveGarageDoorController });
  }

  /** Only the first of the records on end that call the door pre-suspended is taken at its word. */
  override follow(previous: Device): void {
    const isPreSuspensionTold =
      isPreSuspended(this) &&
      (isPreSuspended(previous) || previous.get("isPreSuspensionTold") === true);
    this.set({ isPreSuspensionTold });
    if (isPreSuspensionTold) setAttributeValue(this, "IsPreSuspended", "False");
  }
}

function isPreSuspended(device: Device): boolean {
  return getAttributeValue(device, "IsPreSuspended")?.toLowerCase() === "true";
}
