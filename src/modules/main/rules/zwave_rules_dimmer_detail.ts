import { html } from "lit-html";
import { levelSlider } from "@/common/level_slider";
import { field } from "@/common/templates";
import { getText, texts } from "@/i18n/manager";
import { showMessage } from "@/lib/messages";
import { dimmerAction } from "@/services/rules/kinds/dimmers";
import type { Holder } from "@/services/rules/kinds/kind";
import { DetailScreen } from "./detail_screen";

interface Choice {
  level: number;
  /** As it is typed. */
  seconds: string;
}

const usual: Choice = { level: 50, seconds: "10" };
const longest = 600;
/** The longest time that can be sent to a dimmer. */
const longestSent = 255;

const toSeconds = ({ seconds }: Choice) => Number.parseInt(seconds, 10);

/**
 * Whether the value is a number. 0 is a valid choice, too: the light goes off, or changes at once.
 */
const isReadable = (value: number) => !Number.isNaN(value);

const kind: Holder<Choice> = {
  make: (device, choice) =>
    dimmerAction.make(device, {
      level: choice.level,
      dimming: Math.min(toSeconds(choice), longestSent),
    }),
  read: (action) => {
    const { level, dimming } = dimmerAction.read(action);
    return {
      level: isReadable(level) ? level : usual.level,
      seconds: isReadable(dimming) ? String(dimming) : usual.seconds,
    };
  },
};

/** Lets the user choose the brightness of a light, and how long the change takes. */
export default class DimmerAction extends DetailScreen<Choice> {
  override kind = () => kind;
  override acceptLabel = () => getText("apply");

  override start(earlier = usual): Choice {
    return earlier;
  }

  override check(choice: Choice): boolean {
    const seconds = toSeconds(choice);
    const isValid = seconds >= 0 && seconds <= longest;
    if (!isValid) showMessage(texts.popupDuration);
    return isValid;
  }

  override controls({ level, seconds }: Choice) {
    return html`${levelSlider(texts.brightness, level, (changed) =>
      this.choose({ ...this.choice, level: changed }),
    )}
    ${field({
      name: "seconds",
      label: texts.dimmerDuration,
      inputMode: "numeric",
      maxLength: 3,
      value: seconds,
      action: html`<span class="field-unit">${texts.sec}</span>`,
      onInput: (changed) => this.choose({ ...this.choice, seconds: changed }),
    })}`;
  }
}
