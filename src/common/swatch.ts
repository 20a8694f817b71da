import { html } from "lit-html";
import type { BulbColor } from "@/services/rules/zwave_texts";
import type { Content } from "./templates";

/** Red, green and blue, 0 to 255 each. */
export type RgbColor = [red: number, green: number, blue: number];

export const coldWhite: BulbColor = [0, 255, 0, 0, 0];

export const rgbOf = ([warm, cold, red, green, blue]: BulbColor): RgbColor => {
  if (cold) return [255, 255, 255];
  return warm ? [255, 255, 0] : [red, green, blue];
};

/** How a bulb's colour looks on the screen. */
export const toCssColour = (color: BulbColor): string => `rgb(${rgbOf(color).join()})`;

/** A circle in a bulb's colour. It is empty if no colour is chosen. */
export const swatch = (color?: BulbColor): Content =>
  html`<svg class="swatch" viewBox="0 0 32 32" aria-hidden="true">
    <circle
      cx="16"
      cy="16"
      r="15"
      fill=${color ? toCssColour(color) : "none"}
      stroke-dasharray=${color ? "none" : "3 3"}
    />
  </svg>`;
