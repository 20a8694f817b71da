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

export interface FormField<Name extends string> extends FieldOptions {
  name: Name;
  /** A password is hidden; one that is to be chosen also shows whether it will do. */
  secret?: "known" | "new";
  /** What a new password has to be besides. */
  isAllowed?: (text: string) => boolean;
  /** Makes it a list to choose from. */
  choices?: SelectOptions["choices"];
  /** What stands between it and the field before. */
  above?: Content;
}

export type Entries<Name extends string> = Record<Name, string>;

interface State<Name extends string> {
  marked: readonly Name[];
  isBusy: boolean;
}

/**
 * A form: fields as data, checks in their order, marks on what is wrong until something is typed. While
 * it saves, its button shows that and takes no second tap. Whoever leaves it is asked about what he has
 * typed, unless its entries reach something that has a guard of its own, such as a `Draft`.
 */
export abstract class FormScreen<
  Name extends string,
  Options extends ScreenOptions = ScreenOptions,
> extends View<Options> {
  override viewModel = new Backbone.Model<State<Name>>({ marked: [], isBusy: false });
  readonly #typed = new Set<string>();
  /** What nobody has typed over since it was drawn, or saved. */
  #kept: Partial<Entries<Name>> = {};

  constructor(options?: Options) {
    super(options);
    navigationState.guardEdits(this, () => this.hasOwnEdits());
  }

  abstract fields(): readonly FormField<Name>[];

  /** Says what is wrong and gives the fields to mark: none when all is well. */
  abstract check(entries: Entries<Name>): readonly Name[];

  /** Gives the fields to mark when the server finds fault with them. */
  abstract save(entries: Entries<Name>): Promise<readonly Name[] | undefined>;

  submitLabel(): string {
    return getText("globalBtnAccept");
  }

  /** Without it the form only shows something. */
  canSave(): boolean {
    return true;
  }

  /** Shows a button beside it. */
  cancel?(): void;

  /** What stands between the fields and the buttons. */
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
    return html`<div class="btn-container-bottom">
      ${this.cancel ? button(getText("globalBtnCancel"), { kind: "secondary", onTap }) : nothing}
      ${button(this.submitLabel(), { submit: true, busy: this.#state.isBusy })}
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

  /** Something would be lost with the screen. */
  protected hasOwnEdits = () => !this.#state.isBusy && this.isEdited();

  /** Something differs from what the user found, or saved last. */
  protected isEdited(): boolean {
    const entries = Object.entries(this.entries) as [Name, string][];
    return entries.some(([name, value]) => value !== this.#kept[name]);
  }

  /** For a form that stays after it has saved. */
  protected keepEntries(): void {
    this.#typed.clear();
    this.#kept = this.entries;
  }

  /** Whoever types already, while the form was still on its way, stays where he is. */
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
    // Without a listener a value is only what the field begins with.
    const isTyped = !options.onInput && !options.fixed && this.find(`#${options.name}`) !== null;
    const value = isTyped ? undefined : options.value;
    return html`${above}${drawField({ ...options, value, isMarked })}`;
  }

  /** Before the field's own listener, which may draw the form again. */
  readonly #noteTyping = {
    capture: true,
    handleEvent: ({ target }: Event): void => {
      this.#typed.add((target as HTMLInputElement).name);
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
