/*
 * Offers two sides, where true stands for locked and false for unlocked. The same screen serves
 * triggers and actions, and kind picks the matching holder.
 */
import { texts } from "@/i18n/manager";
import { showMessage } from "@/lib/messages";
import { lockAction, lockTrigger } from "@/services/rules/kinds/doors";
import { TwoSidedDetail } from "./two_sided_detail";

const noChoice = {
  title: "Choose an action",
  message: "You have to choose an option before continue",
  button: "Close",
};

/** Lets the user choose between "locked" and "unlocked" for a door lock. */
export default class DoorLockDetail extends TwoSidedDetail {
  override kind = () => (this.isTrigger ? lockTrigger : lockAction);

  override check(isLocked: boolean | undefined): boolean {
    // Compares with undefined, since false is a real choice: "unlocked" must pass.
    if (isLocked === undefined) showMessage(noChoice);
    return isLocked !== undefined;
  }

  override sides = () => ({
    label: texts.rules.newEventTypes.Open,
    left: { label: texts.UNLOCK, icon: "icon-ic_unlock" as const },
    right: { label: texts.LOCK, icon: "icon-ic_lock" as const },
  });
}
