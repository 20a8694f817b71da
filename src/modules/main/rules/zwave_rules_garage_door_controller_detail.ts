import { nothing } from "lit-html";
import { texts } from "@/i18n/manager";
import { garageAction, garageTrigger } from "@/services/rules/kinds/doors";
import { goToEditor } from "./leaving";
import { TwoSidedDetail } from "./two_sided_detail";

/** How long the choice is shown before the screen closes, in milliseconds. */
const closingDelay = 500;

/**
 * Lets the user choose whether a garage door opens or closes. A tap on one of the two also accepts
 * it.
 */
export default class GarageDoorDetail extends TwoSidedDetail {
  #isDone = false;

  override kind = () => (this.isTrigger ? garageTrigger : garageAction);
  override start = (isOpen = true) => isOpen;
  override buttons = () => nothing;

  override sides = () => ({
    label: texts.rules.newEventTypes["z-GARAGEDoor"],
    left: { label: texts.close, icon: "icon-ic_garage_closed" as const },
    right: { label: texts.open, icon: "icon-ic_garage_opened" as const },
  });

  override choose(isOpen: boolean): void {
    if (this.#isDone) return;
    super.choose(isOpen);
    if (!this.put(isOpen)) return;
    this.#isDone = true;
    this.after(closingDelay, () => goToEditor(this.rule));
  }
}
