/*
 * Offers four codes for the sensor's light and puts the chosen one in the draft. Reading and
 * choosing both pass the code through the sensor's getLEDIndication without naming a position, so
 * the list and the stored setting are linked by the same conversion.
 */
import type { Choice } from "@/common/forms/choice_screen";
import { texts } from "@/i18n/manager";
import { DeviceChoice } from "./device_choice";
import { editedLockSensor } from "./lock_sensor";

/** The choice of when the sensor's light comes on: at locking, at unlocking, at both or never. */
export default class LockSensorLedIndication extends DeviceChoice<number> {
  override choices(): Choice<number>[] {
    const { devicesSection: words } = texts;
    return [
      { value: 1, label: words.lockSensorLockToUnlock },
      { value: 2, label: words.lockSensorUnlockToLock },
      { value: 3, label: words.lockSensorBoth },
      { value: 0, label: words.lockSensorNone },
    ];
  }

  override chosen(): number | undefined {
    const sensor = editedLockSensor();
    return sensor?.getLEDIndication(undefined, sensor.getSettings().ledIndication);
  }

  override choose(code: number): void {
    const sensor = editedLockSensor();
    if (!sensor) return;
    // The other settings go along with the new code, so that the change carries them too.
    const ledIndication = sensor.getLEDIndication(undefined, code);
    this.draft.change({ modifyDeviceParameters: { ...sensor.getSettings(), ledIndication } });
  }
}
