import { html, noChange, nothing, type TemplateResult } from "lit-html";
import { Directive, directive, type ElementPart } from "lit-html/directive.js";
import { classes } from "./content";

export interface SliderOptions {
  label: string;
  value: number;
  min?: number;
  max?: number;
  step?: number;
  disabled?: boolean;
  /** The value was requested, but the hub hasn't reported it yet. */
  pending?: boolean;
  /** What screen readers read out in place of the number. */
  valueText?: string;
  /** Called while the user moves the slider. */
  onSlide?: (value: number) => void;
  /** Called when the user lets go of the slider. */
  onChange?: (value: number) => void;
  /**
   * Called instead of `onChange` if the finger has scrolled the page: takes back what `onSlide` has
   * changed. By default, `onSlide` is called with the value from before.
   */
  onCancel?: () => void;
}

/** Sets the slider to its value, unless the user is holding it. */
class Position extends Directive {
  render(_value: number) {
    return noChange;
  }

  override update(part: ElementPart, [value]: [number]) {
    const input = part.element as HTMLInputElement;
    if (!input.matches(":active")) {
      input.value = String(value);
      paint(input);
    }
    return noChange;
  }
}

const position = directive(Position);

/** Colours the slider's track up to the handle. */
function paint(input: HTMLInputElement): void {
  const [min, max] = [Number(input.min), Number(input.max)];
  input.style.setProperty("--part", String((input.valueAsNumber - min) / (max - min || 1)));
}

/**
 * The last touch of a slider. A slider moves as soon as it is touched, and has to move back if the
 * finger then scrolls the page.
 */
let touch: { id: number; takeBack(): void } | undefined;
/**
 * Set from a scroll until the user moves a slider again. If a poll moves the slider during the
 * scroll, the browser reports that as a change at the end.
 */
let wasScroll = false;

export function slider(options: SliderOptions): TemplateResult {
  const { value, min = 0, max = 100, step = 1, onSlide, onChange, onCancel } = options;
  return html`<input
    type="range"
    class=${classes("slider", { "is-pending": options.pending })}
    min=${min}
    max=${max}
    step=${step}
    aria-label=${options.label}
    aria-valuetext=${options.valueText ?? nothing}
    aria-busy=${options.pending ? "true" : nothing}
    ?disabled=${options.disabled}
    @pointerdown=${({ target, pointerId: id }: PointerEvent) => {
      const input = target as HTMLInputElement;
      const before = input.valueAsNumber;
      const takeBack = () => {
        input.valueAsNumber = before;
        paint(input);
        if (onCancel) onCancel();
        else onSlide?.(before);
      };
      touch = { id, takeBack };
    }}
    @pointercancel=${({ pointerId }: PointerEvent) => {
      if (touch?.id !== pointerId) return;
      wasScroll = true;
      touch.takeBack();
    }}
    @input=${({ target }: Event) => {
      const input = target as HTMLInputElement;
      wasScroll = false;
      paint(input);
      onSlide?.(input.valueAsNumber);
    }}
    @change=${({ target }: Event) => {
      if (!wasScroll) onChange?.((target as HTMLInputElement).valueAsNumber);
    }}
    ${position(value)}
  />`;
}
