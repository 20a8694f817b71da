import { editedDevice } from "@/services/devices/edit/edited_device";
import { ZwaveLockSensor } from "@/services/devices/kinds/zwave_lock_sensor";

/** Returns a copy of the sensor that has the user's unsaved changes. */
export function editedLockSensor(): ZwaveLockSensor | undefined {
  const copy = editedDevice.getCopy();
  return copy instanceof ZwaveLockSensor ? copy : undefined;
}
