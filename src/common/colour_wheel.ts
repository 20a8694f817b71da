/*
 * Wraps the iro colour picker as a lit-html directive. The first drawing creates the picker in the
 * element, and later ones only pass it the current colour and callback.
 */
import iro from "@jaames/iro";
import { noChange } from "lit-html";
import { AsyncDirective, directive } from "lit-html/async-directive.js";
import type { ElementPart } from "lit-html/directive.js";
import type { RgbColor } from "./swatch";

const size = 220;

/** Turns an element into a colour wheel: `<div ${colourWheel(color, onPick)}></div>`. */
class ColourWheel extends AsyncDirective {
  #picker: iro.ColorPicker | undefined;
  #onPick: (color: RgbColor) => void = () => {};

  render(_color: RgbColor | undefined, _onPick: (color: RgbColor) => void) {
    return noChange;
  }

  override update(part: ElementPart, [color, onPick]: Parameters<this["render"]>) {
    // Replaced at each drawing, because the picker's listener is attached once and has to reach
    // the latest callback.
    this.#onPick = onPick;
    this.#picker ??= this.#make(part.element as HTMLElement);
    const [r, g, b] = color ?? [255, 255, 255];
    const shown = this.#picker.color.rgb;
    // A colour the user has just picked comes back through the next drawing. If it equals the one
    // shown, the wheel is left alone.
    if (shown.r !== r || shown.g !== g || shown.b !== b) {
      this.#picker.color.rgb = { r, g, b };
      // The wheel only has colours at full brightness.
      this.#picker.color.value = 100;
    }
    return noChange;
  }

  #make(element: HTMLElement): iro.ColorPicker {
    const picker = iro.ColorPicker(element, {
      width: size,
      layout: [{ component: iro.ui.Wheel, options: {} }],
    });
    // This event fires only for the user's input, so setting the colour in `update` doesn't call
    // `#onPick`.
    picker.on("input:change", ({ rgb }: iro.Color) => this.#onPick([rgb.r, rgb.g, rgb.b]));
    return picker;
  }
}

export const colourWheel = directive(ColourWheel);
