/*
 * Shows the state a lock sensor reports and offers no commands. An undefined state gets a question
 * mark and a note instead of a locked or unlocked text.
 */
import { icon } from "@/common/templates";
import { texts } from "@/i18n/manager";
import type { ZwaveLockSensor } from "@/services/devices/kinds/zwave_lock_sensor";
import { ControlScreen } from "./control_screen";

/** Shows whether the lock that the sensor watches is locked. */
export default class LockSensorControl extends ControlScreen<never, ZwaveLockSensor> {
  override content() {
    const { device } = this;
    const isLocked = device.isStateLocked();
    const unknown = icon("question");
    // Must come before the choices below: undefined is falsy, so they would present an unknown
    // state as unlocked.
    if (isLocked === undefined) {
      const note = texts.devicesSection.toastMessages.lockSensorChangesPending;
      return this.picture({ state: "", picture: unknown, unknown, note });
    }
    return this.picture({
      title: this.nameIs,
      state: (isLocked ? texts.lockSensorLocked : texts.lockSensorUnlocked).toLowerCase(),
      picture: icon(isLocked ? "icon-ic_lock_sensor_locked" : "icon-ic_lock_sensor_unlocked"),
      unknown,
      isActive: isLocked,
    });
  }
}
