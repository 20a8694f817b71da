import { editedDevice } from "@/services/devices/edit/edited_device";
import { ZwaveLockSensor } from "@/services/devices/kinds/zwave_lock_sensor";

/** The sensor with the settings that its screens have changed so far. */
export function editedLockSensor(): ZwaveLockSensor | undefined {
  const copy = editedDevice.getCopy();
  return copy instanceof ZwaveLockSensor ? copy : undefined;
}
