import Backbone from "backbone";
import { html, nothing } from "lit-html";
import { type Markup, View } from "@/base/view";
import { showRefused } from "@/common/form_guide";
import {
  button,
  type Content,
  type FieldOptions,
  field,
  passwordField,
  type SelectOptions,
  selectField,
} from "@/common/templates";
import { getText } from "@/i18n/manager";
import type { ScreenOptions } from "@/lib/screen_router";
import { navigationState } from "@/services/navigation/navigation_state";
import { newPasswordField } from "./new_password";
import { cleanFilledNumber } from "./phone_number";

export interface FormField<Name extends string> extends FieldOptions {
  name: Name;
  /**
   * Hides what is typed. "new" is for a password that the user chooses: the field also shows
   * whether it is allowed.
   */
  secret?: "known" | "new";
  /** A condition for a new password, besides the password rules. */
  isAllowed?: (text: string) => boolean;
  /** Makes the field a list to choose from. */
  choices?: SelectOptions["choices"];
  /** Shown between the previous field and this one. */
  above?: Content;
}

export type Entries<Name extends string> = Record<Name, string>;

interface State<Name extends string> {
  marked: readonly Name[];
  isBusy: boolean;
}

/**
 * A form. Its fields are data, and its entries are checked in order. Wrong fields are marked until
 * the user types something. While the form is being saved, its button shows that, and another tap
 * does nothing. The user is asked before leaving unsaved entries, unless the screen sets a guard of
 * its own, as with a `Draft`.
 */
export abstract class FormScreen<
  Name extends string,
  Options extends ScreenOptions = ScreenOptions,
> extends View<Options> {
  override viewModel = new Backbone.Model<State<Name>>({ marked: [], isBusy: false });
  readonly #typed = new Set<string>();
  /**
   * The fields' values when they were drawn or last saved, without what the user has typed since.
   */
  #kept: Partial<Entries<Name>> = {};

  constructor(options?: Options) {
    super(options);
    navigationState.guardEdits(this, () => this.hasOwnEdits());
  }

  abstract fields(): readonly FormField<Name>[];

  /** Checks the entries, and tells the user what is wrong. Returns the fields to mark. */
  abstract check(entries: Entries<Name>): readonly Name[];

  /** Saves the entries. Returns the fields to mark if the server refuses them. */
  abstract save(entries: Entries<Name>): Promise<readonly Name[] | undefined>;

  submitLabel(): string {
    return getText("globalBtnAccept");
  }

  /** Whether the form has buttons to save or cancel. Without them it only shows something. */
  canSave(): boolean {
    return true;
  }

  /** If it is defined, the form has a "Cancel" button, which calls it. */
  cancel?(): void;

  /** Shown between the fields and the buttons. */
  rest(): Content {
    return nothing;
  }

  override template(): Markup {
    return this.form();
  }

  protected form(): Markup {
    return html`<form class="stack" novalidate @submit=${this.#submit} @input=${this.#noteTyping}>
      ${this.fields().map((options) => this.#field(options))} ${this.rest()}
      ${this.canSave() ? this.#buttons() : nothing}
    </form>`;
  }

  #buttons(): Markup {
    const onTap = () => this.cancel?.();
    // A disabled button would lose the focus, so this one stays enabled while it is busy.
    return html`<div class="btn-container-bottom">
      ${this.cancel ? button(getText("globalBtnCancel"), { kind: "secondary", onTap }) : nothing}
      ${button(this.submitLabel(), { submit: true, underWay: this.#state.isBusy })}
    </div>`;
  }

  get entries(): Entries<Name> {
    const inputs = this.el.querySelectorAll<HTMLInputElement>("input[name], select[name]");
    return Object.fromEntries(
      Array.from(inputs, ({ name, value }) => [name, value]),
    ) as Entries<Name>;
  }

  override render(): this {
    super.render();
    for (const [name, value] of Object.entries(this.entries) as [Name, string][]) {
      if (!this.#typed.has(name)) this.#kept[name] = value;
    }
    return this;
  }

  /** Whether entries would be lost if the user left the screen now. */
  protected hasOwnEdits = () => !this.#state.isBusy && this.isEdited();

  /** Whether any entry differs from what the form showed at first, or from what was last saved. */
  protected isEdited(): boolean {
    const entries = Object.entries(this.entries) as [Name, string][];
    return entries.some(([name, value]) => value !== this.#kept[name]);
  }

  /** Counts the present entries as saved, for a form that stays open afterwards. */
  protected keepEntries(): void {
    this.#typed.clear();
    this.#kept = this.entries;
  }

  /** Moves the cursor to a field, unless the user already types in another one. */
  protected takeCursor(field: string): void {
    if (!this.el.contains(document.activeElement)) this.find(field)?.focus();
  }

  mark(fields: readonly Name[]): void {
    this.viewModel.set({ marked: fields });
    if (!fields.length || this.isRemoved) return;
    this.render();
    showRefused(this.el);
  }

  get #state(): State<Name> {
    return this.viewModel.attributes as State<Name>;
  }

  #field({ above = nothing, ...options }: FormField<Name>): Content {
    const isMarked = options.isMarked || this.#state.marked.includes(options.name);
    // Without `onInput`, `value` is only the first value, so it must not replace what was typed.
    const isTyped = !options.onInput && !options.fixed && this.find(`#${options.name}`) !== null;
    const value = isTyped ? undefined : options.value;
    return html`${above}${drawField({ ...options, value, isMarked })}`;
  }

  /** Runs before the field's own listener, which may draw the form again. */
  readonly #noteTyping = {
    capture: true,
    handleEvent: (event: Event): void => {
      cleanFilledNumber(event);
      this.#typed.add((event.target as HTMLInputElement).name);
      if (this.#state.marked.length) this.mark([]);
    },
  };

  #submit = async (event: Event): Promise<void> => {
    event.preventDefault();
    if (this.#state.isBusy) return;
    const { entries } = this;
    const faults = this.check(entries);
    this.mark(faults);
    if (faults.length) return;
    this.viewModel.set({ isBusy: true });
    try {
      this.mark((await this.save(entries)) ?? []);
    } finally {
      this.viewModel.set({ isBusy: false });
    }
  };
}

function drawField<Name extends string>(options: Omit<FormField<Name>, "above">): Content {
  const { secret, isAllowed, choices, ...all } = options;
  if (choices) return selectField({ ...all, choices });
  if (secret === "new") return newPasswordField({ ...all, isAllowed });
  return secret ? passwordField(all) : field(all);
}
