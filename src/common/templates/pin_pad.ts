import { html, nothing, type TemplateResult } from "lit-html";
import { keyed } from "lit-html/directives/keyed.js";
import { button } from "./buttons";
import { type Content, classes, type Tappable } from "./content";
import { spinner } from "./feedback";
import { fitted, renewed } from "./fitted";

interface PinButton extends Tappable {
  label: string;
}

export interface PinPadOptions {
  title: string;
  /** How many digits have been entered. */
  count: number;
  length?: number;
  error?: boolean;
  /** Shows a spinner in place of the dots. The text is for screen readers. */
  waiting?: string;
  /** The buttons beside the 0. */
  start?: PinButton;
  end?: PinButton;
  onDigit?: (digit: string) => void;
}

const digits = ["1", "2", "3", "4", "5", "6", "7", "8", "9"];

export function pinPad(options: PinPadOptions): TemplateResult {
  const { count, length = 4, onDigit } = options;
  const key = (digit: string) =>
    html`<button type="button" class="pin-key" data-digit=${digit} @click=${() => onDigit?.(digit)}
      >${digit}</button
    >`;
  return html`<div class="pin-pad">
    <div role="status"><h2>${fitted(options.title)}</h2></div>
    <div class=${classes("pin-dots", { "is-invalid": options.error })}>
      ${
        options.waiting
          ? spinner(options.waiting)
          : Array.from(
              { length },
              (_, index) => html`<span class=${index < count ? "is-filled" : ""}></span>`,
            )
      }
    </div>
    <p class="visually-hidden" role="status">${renewed(`${count} / ${length}`)}</p>
    <div class="pin-keys">
      ${digits.map(key)}${pinButton(options.start)}${key("0")}${pinButton(options.end)}
    </div>
  </div>`;
}

/**
 * Each label gets a new button element. Otherwise the tap on "Delete" that removes the last digit
 * would also count for "Cancel", which takes its place.
 */
function pinButton(options: PinButton | undefined): Content {
  return options
    ? keyed(options.label, button(options.label, { ...options, kind: "quiet" }))
    : html`<span>${nothing}</span>`;
}
