/*
 * Edits a single duration, kept as the texts of its fields. The holder turns the texts into
 * minutes for the action and back, so the screen itself never handles the number.
 */
import { getText } from "@/i18n/manager";
import type { Holder } from "@/services/rules/kinds/kind";
import { switchOnAction } from "@/services/rules/kinds/switches";
import { DetailScreen } from "./detail_screen";
import {
  checkDuration,
  type DurationTexts,
  durationFields,
  toMinutes,
  writeDuration,
} from "./duration";

const kind: Holder<DurationTexts> = {
  make: (device, duration) => switchOnAction.make(device, toMinutes(duration)),
  read: (action) => writeDuration(switchOnAction.read(action)),
};

/** Lets the user choose for how long something is switched on. */
export default class SwitchDurationAction extends DetailScreen<DurationTexts> {
  override kind = () => kind;
  override acceptLabel = () => getText("accept");

  override start(duration = writeDuration(0)): DurationTexts {
    return duration;
  }

  override check(duration: DurationTexts): boolean {
    // The choice consists of the duration alone, so the emptied fields can replace it as a whole.
    return checkDuration(duration, (emptied) => this.choose(emptied));
  }

  override controls(duration: DurationTexts) {
    return durationFields(duration, (changed) => this.choose(changed));
  }
}
