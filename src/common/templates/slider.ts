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

export function slider(options: SliderOptions): TemplateResult {
  const { value, min = 0, max = 100, step = 1, onSlide, onChange } = options;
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
    @input=${({ target }: Event) => {
      const input = target as HTMLInputElement;
      paint(input);
      onSlide?.(input.valueAsNumber);
    }}
    @change=${({ target }: Event) => onChange?.((target as HTMLInputElement).valueAsNumber)}
    ${position(value)}
  />`;
}
