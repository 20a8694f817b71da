import { texts } from "@/i18n/manager";
import { getLockEvent, lockSensorTrigger } from "@/services/rules/kinds/doors";
import { DetailScreen } from "./detail_screen";
import { either } from "./either";

/**
 * Lets the user choose whether the rule starts when a lock sensor reports "locked" or "unlocked".
 */
export default class LockSensorTrigger extends DetailScreen<number> {
  override kind = () => lockSensorTrigger;

  override start(event = getLockEvent(this.device, true)): number {
    return event;
  }

  override controls(event: number) {
    return either({
      label: texts.rules.newEventTypes["z-wave_lockSensor"],
      left: { label: texts.lockSensorUnlocked, icon: "icon-ic_lock_sensor_unlocked" },
      right: { label: texts.lockSensorLocked, icon: "icon-ic_lock_sensor_locked" },
      // An event with another meaning is shown as "locked".
      isRight: event !== getLockEvent(this.device, false),
      onChoose: (isLocked) => this.choose(getLockEvent(this.device, isLocked)),
    });
  }
}
