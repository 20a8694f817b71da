/*
 * Lets the user choose whether an output's contact opens or closes, with `true` for closed. For a
 * smoke cannon's output the choice is fixed: the kind of action is swapped for one that works out
 * its value from the rule's trigger.
 */
import { texts } from "@/i18n/manager";
import { DetailScreen } from "@/modules/main/rules/detail_screen";
import { either } from "@/modules/main/rules/either";
import type { ActionKind } from "@/services/rules/kinds/kind";
import { getSmokeCannon, outputAction, smokeCannonAction } from "@/services/rules/kinds/modules";

/** An output closes or opens its contact. That of a smoke cannon follows the rule's trigger. */
export default class OutputAction extends DetailScreen<boolean> {
  /**
   * Both functions look up `this.rule` when they are called, so they go by the trigger that the
   * rule has at that moment.
   */
  readonly #ofCannon: ActionKind<boolean> = {
    make: (device) => smokeCannonAction(device, this.rule),
    // Takes no notice of the stored action: the contact counts as closed just when the trigger is
    // "b1".
    read: () => this.rule.getTriggerFamily().trigger === "b1",
  };

  get #isOfCannon(): boolean {
    return getSmokeCannon(this.device) !== undefined;
  }

  override kind = () => (this.#isOfCannon ? this.#ofCannon : outputAction);

  override start(isClosed = true): boolean {
    return isClosed;
  }

  override controls(isClosed: boolean) {
    return either({
      label: texts.smokeCannon.output,
      left: { label: texts.open, icon: "icon-ic_contact_open" },
      right: { label: texts.close, icon: "icon-ic_contact_closed" },
      isRight: isClosed,
      isFixed: this.#isOfCannon,
      onChoose: (choice) => this.choose(choice),
    });
  }
}
