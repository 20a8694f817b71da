/*
 * Lets the user choose whether a door lock is to be locked or unlocked, as a rule's trigger or as
 * its action. The value stays `undefined` until a side is chosen, and `check` turns that state
 * down with a message.
 */
import { texts } from "@/i18n/manager";
import { showMessage } from "@/lib/messages";
import { DetailScreen } from "@/modules/main/rules/detail_screen";
import { either } from "@/modules/main/rules/either";
import { lockAction, lockTrigger } from "@/services/rules/kinds/doors";

const noChoice = {
  title: "Choose an action",
  message: "You have to choose an option before continue",
  button: "Close",
};

/** A door lock is locked or unlocked. */
export default class DoorLockDetail extends DetailScreen<boolean | undefined> {
  override kind = () => (this.isTrigger ? lockTrigger : lockAction);

  /**
   * No default here, unlike a parameter with `= true`: `undefined` has to reach `check`.
   */
  override start(isLocked: boolean | undefined) {
    return isLocked;
  }

  override check(isLocked: boolean | undefined): isLocked is boolean {
    // Compares with `undefined` because `false` is a full answer, to unlock. A plain truth test
    // would refuse it.
    if (isLocked !== undefined) return true;
    showMessage(noChoice);
    return false;
  }

  override controls(isLocked: boolean | undefined) {
    return either({
      label: texts.rules.newEventTypes.Open,
      left: { label: texts.UNLOCK, icon: "icon-ic_unlock" },
      right: { label: texts.LOCK, icon: "icon-ic_lock" },
      isRight: isLocked,
      onChoose: (choice) => this.choose(choice),
    });
  }
}
