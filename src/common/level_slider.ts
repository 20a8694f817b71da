import { html } from "lit-html";
import { type Content, card, renewed, type SliderOptions, slider } from "./templates";

/** The highest level of a device, which stands for 100%. */
const fullLevel = 99;

export const levelText = (level: number): string => `${Math.floor((100 * level) / fullLevel)}%`;

export function levelSlider(
  label: string,
  level: number,
  onSlide: (level: number) => void,
  more: Pick<SliderOptions, "onChange" | "onCancel" | "pending"> = {},
): Content {
  // Screen readers read the level from the slider, so the text beside it isn't announced as well.
  return card(html`<div class="level-head"><span>${label}</span><output aria-live="off">${renewed(levelText(level))}</output></div>
    ${slider({ ...more, label, value: level, max: fullLevel, valueText: levelText(level), onSlide })}`);
}
