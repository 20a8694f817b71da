import { html, noChange, nothing, type TemplateResult } from "lit-html";
import { live } from "lit-html/directives/live.js";
import { icon } from "@/common/icons";
import { type Content, classes } from "./content";
import { renewed } from "./fitted";

export interface FieldOptions {
  /** The field's name in its form, and its id. */
  name: string;
  label: Content;
  value?: string;
  type?: "text" | "email" | "password" | "tel" | "number" | "search" | "date" | "time";
  placeholder?: string;
  error?: Content;
  /**
   * The error may change with every key. Screen readers read it out only when the user stops
   * typing.
   */
  isCheckedWhileTyping?: boolean;
  /** Marks the field as wrong. The reason is shown elsewhere. */
  isMarked?: boolean;
  hint?: Content;
  disabled?: boolean;
  /** The field looks like text and can't be edited. */
  fixed?: boolean;
  required?: boolean;
  maxLength?: number;
  autocomplete?: AutoFill;
  inputMode?: "text" | "numeric" | "decimal" | "email" | "tel";
  /** For a serial number: the keyboard types capitals and corrects no spelling. */
  isSerial?: boolean;
  /** For a technical name: the keyboard neither capitalises nor corrects it. */
  isExact?: boolean;
  /**
   * Selects the value when the user enters the field, so that typing replaces it. Fields with a
   * number keyboard always do so.
   */
  isProposal?: boolean;
  /**
   * The word on the keyboard's Enter key when it submits the form. While a later field is empty,
   * the key says "next" instead.
   */
  enterKey?: "done" | "go" | "search" | "send";
  /** A button at the end of the field. */
  action?: Content;
  class?: string;
  onInput?: (value: string) => void;
}

export function field(options: FieldOptions): TemplateResult {
  const { name, type = "text", isSerial, inputMode = "" } = options;
  const isReplaced = options.isProposal || /numeric|decimal/.test(inputMode);
  // A password can be shown, and an iPhone would then correct it like any other text.
  const isExact = options.isExact || isSerial || type === "password";
  // Browsers ignore "off" for passwords and fill in the user's own login.
  const autocomplete = options.autocomplete ?? (type === "password" ? "one-time-code" : "off");
  return frame(
    options,
    html`<input
        id=${name}
        name=${name}
        type=${type}
        .value=${options.value === undefined ? noChange : live(options.value)}
        placeholder=${options.placeholder ?? (options.fixed ? "–" : nothing)}
        maxlength=${options.maxLength ?? nothing}
        autocomplete=${autocomplete}
        autocapitalize=${isSerial ? "characters" : isExact || type !== "text" ? "none" : nothing}
        autocorrect=${isExact ? "off" : nothing}
        spellcheck=${isExact ? "false" : nothing}
        inputmode=${inputMode || nothing}
        enterkeyhint=${options.enterKey ?? nothing}
        aria-invalid=${isInvalid(options) ? "true" : nothing}
        aria-describedby=${noteOf(options) ? `${name}-note` : nothing}
        ?required=${options.required}
        ?disabled=${options.disabled || options.fixed}
        @focus=${isReplaced ? enter : nothing}
        @click=${isReplaced ? selectOnce : nothing}
        @input=${(event: Event) => options.onInput?.((event.target as HTMLInputElement).value)}
      />
      ${options.action ?? nothing}`,
  );
}

/** Fields that have got the focus, and no tap since then. */
const entered = new WeakSet<EventTarget>();

function enter({ currentTarget }: Event): void {
  const input = currentTarget as HTMLInputElement;
  entered.add(input);
  input.select();
}

/**
 * The tap that enters the field also moves the cursor, so the value has to be selected again. The
 * next tap may move the cursor.
 */
function selectOnce({ currentTarget }: Event): void {
  const input = currentTarget as HTMLInputElement;
  if (entered.delete(input)) input.select();
}

export interface SelectOptions extends FieldOptions {
  choices: readonly { value: string; label: string }[];
}

/**
 * One of many choices, in the phone's own list. Nothing is chosen if the value isn't among them.
 */
export function selectField(options: SelectOptions): TemplateResult {
  const { name, choices, value } = options;
  const mark = (isChosen: boolean) => (value === undefined ? noChange : isChosen);
  return frame(
    options,
    html`<select
      id=${name}
      name=${name}
      autocomplete=${options.autocomplete ?? "off"}
      aria-invalid=${isInvalid(options) ? "true" : nothing}
      aria-describedby=${noteOf(options) ? `${name}-note` : nothing}
      ?disabled=${options.disabled}
      @input=${(event: Event) => options.onInput?.((event.target as HTMLSelectElement).value)}
    >
      <option value="" .selected=${mark(!choices.some((choice) => choice.value === value))}></option>
      ${choices.map(
        (choice) =>
          html`<option value=${choice.value} .selected=${mark(choice.value === value)}>
            ${choice.label}
          </option>`,
      )}
    </select>`,
  );
}

const noteOf = ({ error, hint }: FieldOptions) => error || hint;
const isInvalid = ({ error, isMarked }: FieldOptions) => Boolean(error || isMarked);

function frame(options: FieldOptions, control: Content): TemplateResult {
  const { name } = options;
  return html`<div
    class=${classes(`field ${options.class ?? ""}`.trim(), {
      "is-invalid": isInvalid(options),
      "is-fixed": options.fixed,
    })}
  >
    <label for=${name}>${options.label}</label>
    <div class="field-box">${control}</div>
    ${drawNote(options)}
  </div>`;
}

function drawNote(options: FieldOptions): Content {
  const id = `${options.name}-note`;
  const note = noteOf(options);
  // Screen readers read out a "status" only if the element was there before its text.
  if (options.isCheckedWhileTyping) {
    return html`<span class="field-note" id=${id} role="status">${renewed(note)}</span>`;
  }
  // This is a new element in place of the hint. Screen readers may not read out an "alert" if only
  // its text changes.
  if (options.error)
    return html`<span class="field-note" id=${id} role="alert">${renewed(note)}</span>`;
  return note ? html`<span class="field-note" id=${id}>${renewed(note)}</span>` : nothing;
}

export type PasswordOptions = Omit<FieldOptions, "type"> & { showLabel?: string };

/** A password with a button that shows it. */
export function passwordField(options: PasswordOptions): TemplateResult {
  return field({
    ...options,
    type: "password",
    action: html`${options.action ?? nothing}<button
      type="button"
      class="icon-button password-eye"
      aria-label=${options.showLabel ?? "Show password"}
      aria-pressed="false"
      @click=${togglePassword}
    >${icon("eye")}${icon("eye-off")}</button>`,
  });
}

function togglePassword(event: Event): void {
  const eye = event.currentTarget as HTMLElement;
  const input = eye.parentElement?.querySelector("input");
  if (!input) return;
  const isShown = input.type === "password";
  input.type = isShown ? "text" : "password";
  eye.setAttribute("aria-pressed", String(isShown));
}
