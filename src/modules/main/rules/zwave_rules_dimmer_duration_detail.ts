/*
 * Edits a brightness and a duration that belong to one action. On the screen the duration is text
 * in separate fields, while the action holds a number of minutes; the holder below converts
 * between the two when it makes or reads an action.
 */
import { html } from "lit-html";
import { levelSlider } from "@/common/level_slider";
import { getText, texts } from "@/i18n/manager";
import { dimmerOnAction } from "@/services/rules/kinds/dimmers";
import type { Holder } from "@/services/rules/kinds/kind";
import { DetailScreen } from "./detail_screen";
import {
  checkDuration,
  type DurationTexts,
  durationFields,
  toMinutes,
  writeDuration,
} from "./duration";

interface Choice extends DurationTexts {
  level: number;
}

const kind: Holder<Choice> = {
  make: (device, { level, ...duration }) =>
    dimmerOnAction.make(device, { level, minutes: toMinutes(duration) }),
  read: (action, device) => {
    const { level, minutes } = dimmerOnAction.read(action, device);
    return { level, ...writeDuration(minutes) };
  },
};

/** Lets the user choose how bright a light is and for how long it is on. */
export default class DimmerDurationAction extends DetailScreen<Choice> {
  override kind = () => kind;
  override acceptLabel = () => getText("ok");

  /**
   * Without an earlier action, the light starts at level 50 with the texts for 0 minutes.
   */
  override start(earlier: Choice = { level: 50, ...writeDuration(0) }): Choice {
    return earlier;
  }

  override check(choice: Choice): boolean {
    // The callback lays the emptied fields over the choice, so the level survives when the
    // duration is cleared.
    return checkDuration(choice, (emptied) => this.choose({ ...choice, ...emptied }));
  }

  override controls(choice: Choice) {
    return html`${durationFields(choice, (duration) => this.choose({ ...this.choice, ...duration }))}
    ${levelSlider(texts.brightness, choice.level, (level) => this.choose({ ...this.choice, level }))}`;
  }
}
