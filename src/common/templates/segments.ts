import { html, type TemplateResult } from "lit-html";
import { live } from "lit-html/directives/live.js";
import { fitted } from "./fitted";

export interface SegmentsOptions {
  /** The name of the whole control, for screen readers. */
  label: string;
  choices: readonly { value: string; label: string }[];
  chosen: string;
  onChoose: (value: string) => void;
}

/** A control that switches between the sections of a screen. */
export function segments(options: SegmentsOptions): TemplateResult {
  const { label: name, choices, chosen, onChoose } = options;
  return html`<div class="segments" role="radiogroup" aria-label=${name}>
    ${choices.map(
      ({ value, label }) =>
        html`<label class="segment">
          <input
            type="radio"
            name="segments"
            .checked=${live(value === chosen)}
            @change=${() => onChoose(value)}
          />
          ${fitted(label)}
        </label>`,
    )}
  </div>`;
}
