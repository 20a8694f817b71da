import { html, noChange, nothing, type TemplateResult } from "lit-html";
import { live } from "lit-html/directives/live.js";
import { icon } from "@/common/icons";
import { type Content, classes } from "./content";

export interface FieldOptions {
  /** Names the field in its form; also its id. */
  name: string;
  label: Content;
  value?: string;
  type?: "text" | "email" | "password" | "tel" | "number" | "search" | "date" | "time";
  placeholder?: string;
  error?: Content;
  /** The error changes with the keys typed: a screen reader lets the user finish before it reads it. */
  isCheckedWhileTyping?: boolean;
  /** Marks it as wrong; the reason stands elsewhere. */
  isMarked?: boolean;
  hint?: Content;
  disabled?: boolean;
  /** Only shows its value, which nothing on the page can change: it looks like text. */
  fixed?: boolean;
  required?: boolean;
  maxLength?: number;
  autocomplete?: AutoFill;
  inputMode?: "text" | "numeric" | "decimal" | "email" | "tel";
  /** As it is printed on a device: capitals, which no dictionary knows. */
  isSerial?: boolean;
  /** What is typed takes the place of what the field comes with. So do codes and amounts. */
  isProposal?: boolean;
  /** The word on the keyboard's key where it submits. It says "next" by itself while a field is empty. */
  enterKey?: "done" | "go" | "search" | "send";
  /** A button at the end of the field. */
  action?: Content;
  class?: string;
  onInput?: (value: string) => void;
}

export function field(options: FieldOptions): TemplateResult {
  const { name, type = "text", isSerial, inputMode = "" } = options;
  const isReplaced = options.isProposal || /numeric|decimal/.test(inputMode);
  return frame(
    options,
    html`<input
        id=${name}
        name=${name}
        type=${type}
        .value=${options.value === undefined ? noChange : live(options.value)}
        placeholder=${options.placeholder ?? (options.fixed ? "–" : nothing)}
        maxlength=${options.maxLength ?? nothing}
        autocomplete=${options.autocomplete ?? "off"}
        autocapitalize=${isSerial ? "characters" : type === "text" ? nothing : "none"}
        autocorrect=${isSerial ? "off" : nothing}
        spellcheck=${isSerial ? "false" : nothing}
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

/** Fields that have the focus, and no tap since. */
const entered = new WeakSet<EventTarget>();

function enter({ currentTarget }: Event): void {
  const input = currentTarget as HTMLInputElement;
  entered.add(input);
  input.select();
}

/** The tap that brings the focus also sets the cursor, and the next one shall. */
function selectOnce({ currentTarget }: Event): void {
  const input = currentTarget as HTMLInputElement;
  if (entered.delete(input)) input.select();
}

export interface SelectOptions extends FieldOptions {
  choices: readonly { value: string; label: string }[];
}

/** One of many, by the phone's own list. Nothing is chosen where the value isn't among them. */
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
  // A "status" has to be there before its text is, or it isn't read out.
  if (options.isCheckedWhileTyping) {
    return html`<span class="field-note" id=${id} role="status">${note}</span>`;
  }
  // Takes the hint's place as a new element: only that is read out for sure.
  if (options.error) return html`<span class="field-note" id=${id} role="alert">${note}</span>`;
  return note ? html`<span class="field-note" id=${id}>${note}</span>` : nothing;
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
