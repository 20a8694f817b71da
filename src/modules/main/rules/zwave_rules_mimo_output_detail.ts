/*
 * Offers "open" and "close" for an output, with true for closed. If the device belongs to a smoke
 * cannon, the sides are fixed, and both the shown state and the stored action are worked out from
 * the rule instead of the user's choice.
 */
import { texts } from "@/i18n/manager";
import type { Device } from "@/services/devices/device";
import { outputAction } from "@/services/rules/kinds/modules";
import {
  closesCannonOutput,
  getSmokeCannon,
  smokeCannonAction,
} from "@/services/rules/smoke_cannon";
import { TwoSidedDetail } from "./two_sided_detail";

/**
 * Lets the user choose whether an output closes or opens its contact. For a smoke cannon, the
 * rule's trigger decides.
 */
export default class OutputAction extends TwoSidedDetail {
  get #isOfCannon(): boolean {
    return getSmokeCannon(this.device) !== undefined;
  }

  /**
   * For a cannon, only make is replaced; it ignores the choice.
   */
  override kind = () =>
    this.#isOfCannon
      ? { ...outputAction, make: (device: Device) => smokeCannonAction(device, this.rule) }
      : outputAction;

  override start = (isClosed = true) =>
    this.#isOfCannon ? closesCannonOutput(this.device, this.rule) : isClosed;

  override sides = () => ({
    label: texts.smokeCannon.output,
    left: { label: texts.open, icon: "icon-ic_contact_open" as const },
    right: { label: texts.close, icon: "icon-ic_contact_closed" as const },
    isFixed: this.#isOfCannon,
  });
}
