/*
 * Stores "0" for a lock that hasn't reported its mode, so it counts as unlocked, as does each mode
 * other than 255.
 */
import { getAttributeValue } from "@/lib/zwave_util";
import { ZwaveDevice } from "./zwave_device";

const locked = 255;

export class ZwaveDoorLock extends ZwaveDevice {
  override setDefaultZwaveControlValue(): void {
    this.addMissingValue("DOOR_LOCK_DoorLockMode", "0");
  }

  getDoorLockValue(): string | undefined {
    return getAttributeValue(this, "DOOR_LOCK_DoorLockMode");
  }

  /** "On" means unlocked. */
  override isDeviceOn(): boolean {
    return Number(this.getDoorLockValue()) !== locked;
  }
}
