import { html, nothing, type TemplateResult } from "lit-html";
import { type IconName, icon } from "@/common/icons";
import { getText } from "@/i18n/first_texts";
import { type Content, classes, type Tappable } from "./content";
import { badge, spinner } from "./feedback";
import { fitted, renewed } from "./fitted";

export interface ButtonOptions extends Tappable {
  kind?: "primary" | "secondary" | "quiet" | "caution" | "danger";
  icon?: IconName;
  /** Shows a spinner and takes no taps. */
  busy?: boolean;
  /** Shows a spinner and takes taps all the same. */
  underWay?: boolean;
  disabled?: boolean;
  wide?: boolean;
  submit?: boolean;
  /** The id of an element whose text tells apart buttons of the same name. */
  describedBy?: string;
  /** Makes it a link. */
  href?: string;
}

export function button(label: Content, options: ButtonOptions = {}): TemplateResult {
  const { kind = "primary", busy = false, underWay = busy, disabled = false } = options;
  const className = classes(`button is-${kind} ${options.class ?? ""}`, {
    "is-wide": options.wide,
  });
  const mark = underWay ? spinner() : options.icon ? icon(options.icon) : nothing;
  const words = fitted(label);
  if (options.href !== undefined) {
    return html`<a class=${className} href=${options.href} @click=${options.onTap}>${mark}${words}</a>`;
  }
  return html`<button
    type=${options.submit ? "submit" : "button"}
    class=${className}
    ?disabled=${disabled || busy}
    aria-busy=${underWay ? "true" : nothing}
    aria-describedby=${options.describedBy ?? nothing}
    @click=${options.onTap}
  >${mark}${words}</button>`;
}

export interface IconButtonOptions extends Tappable {
  disabled?: boolean;
  /** A number on the corner; nothing is shown for 0. */
  count?: number;
  /** For a button that switches something on or off, which its label names. */
  isPressed?: boolean;
  /**
   * Identifies the button if its label changes with every tap, or if another one with this label may
   * move into its place.
   */
  key?: string;
}

/** A button that shows only an icon. Screen readers read out its label. */
export function iconButton(
  name: IconName,
  label: string,
  options: IconButtonOptions = {},
): TemplateResult {
  return html`<button
    type="button"
    class=${classes("icon-button", { [options.class ?? ""]: true })}
    title=${label}
    data-key=${options.key ?? nothing}
    aria-pressed=${options.isPressed ?? nothing}
    ?disabled=${options.disabled}
    @click=${options.onTap}
  ><span class="visually-hidden">${renewed(label)}</span>${icon(name)}${options.count ? badge(options.count, "alarm") : nothing}</button>`;
}

/** The buttons at the end of a screen whose changes are applied only with "OK". */
export function acceptButtons(
  label: string,
  options: Record<"cancel" | "accept", () => void> & {
    isDisabled?: boolean;
    /** Nothing has been changed, so the button to accept stands out less. It still works. */
    isQuiet?: boolean;
  },
): TemplateResult {
  const { cancel, accept, isDisabled, isQuiet } = options;
  const kind = isQuiet ? "secondary" : "primary";
  return html`<div class="btn-container-bottom">
    ${button(getText("globalBtnCancel"), { kind: "secondary", onTap: cancel })}
    ${button(label, { kind, disabled: isDisabled, onTap: accept })}
  </div>`;
}
