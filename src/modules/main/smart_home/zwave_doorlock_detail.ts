/*
 * Shows a door lock's reported state with one button for the opposite action. The picture reads
 * the report, whereas the button's label and the value it asks for both come from `wish.shown`, so
 * the two can differ while a command is under way.
 */
import { icon } from "@/common/templates";
import { getText, texts } from "@/i18n/manager";
import type { ZwaveDoorLock } from "@/services/devices/kinds/zwave_door_lock";
import { reportAction } from "@/services/phone/analytics";
import { ControlScreen, command, commands } from "./control_screen";
import { lock } from "./device_controls";

/** Locks and unlocks a door. It is shown as locked only once the lock has reported that. */
export default class DoorLockControl extends ControlScreen<boolean, ZwaveDoorLock> {
  override control = () => lock;

  override content() {
    const { device, wish } = this;
    const isLocked = lock.report(device);
    const verb = (locks: boolean) => getText(locks ? "LOCK" : "UNLOCK");
    return [
      this.picture({
        state: isLocked ? texts.locked : texts.unlocked,
        picture: icon(isLocked ? "icon-ic_lock" : "icon-ic_unlock"),
        isActive: isLocked,
        awaited: this.awaited(verb),
      }),
      commands(command(verb(!wish.shown), { onTap: () => this.#toggle() })),
    ];
  }

  #toggle(): void {
    const { wish } = this;
    // Until seen and shown agree, a further tap neither asks for the reverse nor gets counted in
    // analytics.
    if (wish.seen !== wish.shown) return;
    void wish.ask(!wish.shown);
    reportAction("smartHome_toggleDoorLock");
  }
}
