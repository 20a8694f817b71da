import { html } from "lit-html";
import type { BulbColor } from "@/services/rules/zwave_texts";
import { colourWheel } from "./colour_wheel";
import { rgbOf, swatch } from "./swatch";
import { type Content, icon } from "./templates";

/** The colours that are chosen most. The first two use the bulb's own white lights. */
const presets: readonly { name: string; color: BulbColor }[] = [
  { name: "Cold white", color: [0, 255, 0, 0, 0] },
  { name: "Warm white", color: [255, 0, 0, 0, 0] },
  { name: "Green", color: [0, 0, 0, 255, 0] },
  { name: "Red", color: [0, 0, 255, 0, 0] },
  { name: "Blue", color: [0, 0, 0, 0, 255] },
  { name: "Purple", color: [0, 0, 128, 0, 128] },
];

const isSame = (a: BulbColor, b: BulbColor | undefined) => String(a) === String(b);

/** Lets the user choose a bulb's colour: one of six, or any colour on a wheel. */
export function bulbColours(
  chosen: BulbColor | undefined,
  choose: (color: BulbColor) => void,
): Content {
  return html`<div class="bulb-presets" role="radiogroup" aria-label="Color">
      ${presets.map(
        ({ name, color }) => html`<button
          type="button"
          role="radio"
          class="bulb-preset"
          aria-label=${name}
          aria-checked=${isSame(color, chosen)}
          @click=${() => choose(color)}
        >${swatch(color)}${isSame(color, chosen) ? icon("check") : ""}</button>`,
      )}
    </div>
    <div
      class="colour-wheel"
      ${colourWheel(chosen && rgbOf(chosen), (rgb) => choose([0, 0, ...rgb]))}
    ></div>`;
}
