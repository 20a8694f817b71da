import { html, nothing, type TemplateResult } from "lit-html";
import { live } from "lit-html/directives/live.js";
import { classes } from "./content";

export interface ControlOptions {
  checked?: boolean;
  disabled?: boolean;
  /** The state was requested, but the hub hasn't reported it yet. */
  pending?: boolean;
  /** Marks the control as wrong. The reason is shown elsewhere. */
  isMarked?: boolean;
  /** For screen readers, if no label surrounds the control. */
  label?: string;
  /** Radio buttons of one question share a name. */
  name?: string;
  onChange?: (checked: boolean) => void;
}

// With `live`, a control always shows the given state, even after a tap whose change was refused.

export function switchControl(options: ControlOptions): TemplateResult {
  return html`<input
    type="checkbox"
    role="switch"
    class=${classes("switch", { "is-pending": options.pending })}
    name=${options.name ?? nothing}
    aria-label=${options.label ?? nothing}
    aria-busy=${options.pending ? "true" : nothing}
    .checked=${live(options.checked ?? false)}
    ?disabled=${options.disabled}
    @change=${changeHandler(options)}
  />`;
}

export function choice(type: "radio" | "checkbox", options: ControlOptions): TemplateResult {
  return html`<input
    type=${type}
    class="choice"
    name=${options.name ?? nothing}
    aria-label=${options.label ?? nothing}
    aria-invalid=${options.isMarked ? "true" : nothing}
    .checked=${live(options.checked ?? false)}
    ?disabled=${options.disabled}
    @change=${changeHandler(options)}
  />`;
}

function changeHandler({ onChange }: ControlOptions) {
  return onChange && ((event: Event) => onChange((event.target as HTMLInputElement).checked));
}
