import { html, nothing } from "lit-html";
import { type Content, classes, fitTo, fittedAlike, type IconName, icon } from "@/common/templates";

interface Side {
  label: string;
  icon?: IconName;
}

export interface EitherOptions {
  /** What the choice is about, for screen readers. */
  label: string;
  left: Side;
  right: Side;
  /** Undefined while neither is chosen. */
  isRight: boolean | undefined;
  /** Whether the user can't change the choice. */
  isFixed?: boolean;
  onChoose: (isRight: boolean) => void;
}

/** Two options side by side, of which the user chooses one. */
export function either(options: EitherOptions): Content {
  const { label, left, right, isRight, isFixed = false, onChoose } = options;
  const side = (option: Side, isOption: boolean) => html`<button
    type="button"
    role="radio"
    class=${classes("either-side", { "is-chosen": isRight === isOption })}
    aria-checked=${isRight === isOption}
    ?disabled=${isFixed}
    @click=${() => onChoose(isOption)}
  >${option.icon ? icon(option.icon) : nothing}${fittedAlike(option.label)}</button>`;
  return html`<div
    class="either"
    role="radiogroup"
    aria-label=${label}
    .style=${fitTo(left.label, right.label)}
  >
    ${side(left, false)}${side(right, true)}
  </div>`;
}
