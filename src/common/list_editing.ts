import { html, nothing } from "lit-html";
import type { AnyView } from "@/base/view";
import { getText, texts } from "@/i18n/manager";
import { sameId } from "@/lib/ids";
import type { Id } from "@/wire/reply";
import { HeaderButton } from "./header_button";
import { Sorter } from "./sorter";
import { icon, type RowOptions } from "./templates";

/** Milliseconds after which a screen has usually moved in and loaded its data. */
const settled = 500;

interface Options {
  /** The icon of the button that begins the editing, if it doesn't say "EDIT". */
  icon?: string;
  whenBegun?(): void;
  /** False keeps the list in its edit state. */
  mayEnd?(): boolean;
  whenDone?(): void;
  /** Lets rows be dragged. Called with the old and the new place. */
  move?(from: number, to: number): void;
}

interface EditedRow {
  key: Id;
  name: string;
  /** Left out for rows that can't be deleted. */
  remove?(): void;
  /** Returning false keeps the "Delete" button from being shown. */
  mayRemove?(): boolean;
  /** `remove` asks the user itself, so the mark calls it at once, without a "Delete" button. */
  isAsked?: boolean;
}

/**
 * The edit state of a screen's list: "EDIT" and "Done" in the header, a delete mark in each row that
 * opens its "Delete" button, one at a time, and handles to drag. Call `follow` with every drawing.
 */
export class ListEditing {
  isOn = false;
  /**
   * The row whose "Delete" button is shown. Another row may be in its place at the next drawing.
   */
  #open: Pick<EditedRow, "key" | "name"> | undefined;
  readonly #screen: AnyView;
  readonly #options: Options;
  readonly #button: HeaderButton;
  readonly #sorter: Sorter | undefined;
  #isPrefetched = false;

  constructor(screen: AnyView, options: Options = {}) {
    this.#screen = screen;
    this.#options = options;
    this.#button = new HeaderButton(screen);
    if (options.move) {
      this.#sorter = new Sorter(options.move);
      screen.whenRemoved(() => this.#sorter?.detach());
    }
  }

  /** `canEdit` is false while there is nothing that could be changed. */
  follow(canEdit: boolean): void {
    if (!canEdit && !this.isOn) this.#button.hide();
    else if (this.isOn) this.#button.show({ text: texts.headerDone }, () => this.#finish());
    else {
      const look = this.#options.icon ? { icon: this.#options.icon } : { text: texts.headerEdit };
      this.#button.show(look, () => this.begin());
    }
    if (this.isOn) this.#sorter?.attach(this.#screen.find(".list"));
    else this.#sorter?.detach();
    if (canEdit) this.#prefetch();
  }

  /**
   * Loads the code for dragging in advance, so that the user can drag right after tapping "EDIT".
   */
  #prefetch(): void {
    if (this.#isPrefetched || !this.#sorter) return;
    this.#isPrefetched = true;
    this.#screen.after(settled, Sorter.prefetch);
  }

  begin(): void {
    this.isOn = true;
    this.#options.whenBegun?.();
    this.#screen.render();
  }

  #finish(): void {
    if (this.#options.mayEnd?.() !== false) this.end();
  }

  end(): void {
    this.isOn = false;
    this.#open = undefined;
    this.#screen.render();
    this.#options.whenDone?.();
  }

  /** Shows the "Delete" button of a row. Without a row it hides the one that is shown. */
  #openDelete(row?: EditedRow): void {
    this.#open = row;
    this.#screen.render();
  }

  /**
   * Returns what is shown before and after a row's text: the mark, the "Delete" button and the
   * handle.
   */
  slots(row: EditedRow): Pick<RowOptions, "before" | "after"> {
    const { key, name, remove, mayRemove, isAsked } = row;
    if (!this.isOn) return {};
    const isOpen =
      remove !== undefined && sameId(this.#open?.key, key) && this.#open?.name === name;
    const label = getText(["rules", "delete"]);
    const toggle = () => {
      if (isOpen) this.#openDelete();
      else if (mayRemove?.() !== false) this.#openDelete(row);
    };
    // Hides the "Delete" button first. Otherwise it would still be shown if the row isn't deleted,
    // or if the next row gets its key and name.
    const answer = () => {
      this.#openDelete();
      remove?.();
    };
    return {
      before: remove
        ? html`<button
            type="button"
            class="row-mark"
            aria-label="${label} ${name}"
            aria-expanded=${isAsked ? nothing : isOpen}
            @click=${isAsked ? remove : toggle}
          >${icon("icon-ic_delete")}</button>`
        : html`<span class="row-mark"></span>`,
      after: html`${
        remove && isOpen
          ? html`<button type="button" class="row-delete" @click=${answer}>${label}</button>`
          : nothing
      }${
        this.#sorter && !isOpen
          ? html`<button type="button" class="row-drag" aria-label="Drag ${name}">
              ${icon("drag")}
            </button>`
          : nothing
      }`,
    };
  }
}
