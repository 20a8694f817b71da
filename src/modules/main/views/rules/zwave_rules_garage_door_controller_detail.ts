import { nothing } from "lit-html";
import { texts } from "@/i18n/manager";
import { DetailScreen } from "@/modules/main/rules/detail_screen";
import { either } from "@/modules/main/rules/either";
import { goToEditor } from "@/modules/main/rules/leaving";
import { garageAction, garageTrigger } from "@/services/rules/kinds/doors";

/** How long the user sees what was chosen. */
const lookTime = 500;

/** A garage door opens or closes. The tap on one of the two is all that it takes. */
export default class GarageDoorDetail extends DetailScreen<boolean> {
  override kind = () => (this.isTrigger ? garageTrigger : garageAction);
  override buttons = () => nothing;
  #isChosen = false;

  override start(isOpen = true): boolean {
    return isOpen;
  }

  override controls(isOpen: boolean) {
    return either({
      label: texts.rules.newEventTypes["z-GARAGEDoor"],
      left: { label: texts.close, icon: "icon-ic_garage_closed" },
      right: { label: texts.open, icon: "icon-ic_garage_opened" },
      isRight: isOpen,
      onChoose: (choice) => this.#finish(choice),
    });
  }

  #finish(isOpen: boolean): void {
    if (this.#isChosen) return;
    this.choose(isOpen);
    if (!this.put(isOpen)) return;
    this.#isChosen = true;
    this.after(lookTime, () => goToEditor(this.rule));
  }
}
