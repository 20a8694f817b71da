import { texts } from "@/i18n/manager";
import type { ActionKind } from "@/services/rules/kinds/kind";
import { getSmokeCannon, outputAction, smokeCannonAction } from "@/services/rules/kinds/modules";
import { TwoSidedDetail } from "./two_sided_detail";

/** An output closes or opens its contact. That of a smoke cannon follows the rule's trigger. */
export default class OutputAction extends TwoSidedDetail {
  readonly #ofCannon: ActionKind<boolean> = {
    make: (device) => smokeCannonAction(device, this.rule),
    read: () => this.rule.getTriggerFamily().trigger === "b1",
  };

  get #isOfCannon(): boolean {
    return getSmokeCannon(this.device) !== undefined;
  }

  override kind = () => (this.#isOfCannon ? this.#ofCannon : outputAction);
  override start = (isClosed = true) => isClosed;

  override sides = () => ({
    label: texts.smokeCannon.output,
    left: { label: texts.open, icon: "icon-ic_contact_open" as const },
    right: { label: texts.close, icon: "icon-ic_contact_closed" as const },
    isFixed: this.#isOfCannon,
  });
}
