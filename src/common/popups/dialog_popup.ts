import { html } from "lit-html";
import { type ButtonOptions, button, type Content, dialog, parted } from "@/common/templates";
import { getText } from "@/i18n/manager";
import { messageMarkup } from "@/i18n/markup";
import type { PlainTextKey } from "@/i18n/text_types";
import { Popup, type PopupViewOptions } from "./popup";

/** The key of a text, or a function that makes the text from the popup's parameters. */
export type DialogText = PlainTextKey | ((popup: DialogPopup) => unknown);

export interface DialogButton {
  /** What the button does, whatever its label says. */
  does: "accept" | "cancel";
  label: DialogText;
  kind?: ButtonOptions["kind"];
}

/** The parts of a dialog. Many dialogs differ in nothing else. */
export interface DialogRow {
  title: DialogText;
  /** May contain markup from the translations. Titles and labels may not. */
  message: DialogText;
  content?: (popup: DialogPopup) => Content;
  /** From left to right. */
  buttons: readonly DialogButton[];
  /** What the Escape key does. The default is "cancel". */
  escape?: DialogButton["does"];
}

export class DialogPopup extends Popup {
  readonly #row: DialogRow;

  constructor(row: DialogRow, options: PopupViewOptions) {
    super(options);
    this.#row = row;
  }

  override template() {
    const { title, message, content, buttons } = this.#row;
    const text = this.#read(message);
    return dialog({
      id: this.cid,
      title: String(this.#read(title) ?? ""),
      message: text ? html`${parted(messageMarkup(text) as Content)}` : undefined,
      content: content?.(this),
      buttons: buttons.map(({ does, label, kind }) =>
        button(this.#read(label) as Content, {
          class: `js-${does}`,
          kind: kind ?? (does === "accept" || buttons.length === 1 ? "primary" : "secondary"),
        }),
      ),
    });
  }

  override wayOut(): HTMLElement | null {
    return this.find(`.js-${this.#row.escape ?? "cancel"}`);
  }

  #read(text: DialogText): unknown {
    return typeof text === "function" ? text(this) : getText(text);
  }
}
