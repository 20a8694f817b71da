import { html } from "lit-html";
import { button, dialog, field } from "@/common/templates";
import { Popup, type PopupViewOptions } from "./popup";

declare module "@/base/bus" {
  interface Topics {
    /** A style class for the text field, such as the one that marks a wrong entry. */
    AddDialogPopupInputStyle: string;
    RemoveDialogPopupInputStyle: string;
  }
}

declare module "@/lib/popups" {
  interface PopupAnswers {
    dialogWithInputPopup: { accept: string };
  }
}

/**
 * Asks for a line of text. "OK" doesn't close the popup: the caller does, once the text is valid.
 */
export default class DialogPopupWithInput extends Popup {
  constructor(options: PopupViewOptions) {
    super(options);
    this.subscribe("AddDialogPopupInputStyle", (style) => this.#input?.classList.add(style));
    this.subscribe("RemoveDialogPopupInputStyle", (style) => this.#input?.classList.remove(style));
  }

  override onShow(): void {
    this.#input?.focus();
  }

  override events() {
    return { ...super.events(), submit: this.accept };
  }

  override template() {
    const { title, message, inputType, inputValue, placeHolderValue, buttonCancel, buttonOk } =
      this.viewModel.attributes;
    return html`<form novalidate>${dialog({
      title,
      content: field({
        name: "dialog-input",
        label: message,
        type: inputType,
        value: inputValue,
        placeholder: placeHolderValue,
        maxLength: 51,
      }),
      buttons: [
        button(buttonCancel, { class: "js-cancel", kind: "secondary" }),
        button(buttonOk, { submit: true }),
      ],
    })}</form>`;
  }

  override accept(event: Event): void {
    event.preventDefault();
    this.triggerMethod("popup:acceptWithInput", this.#input?.value.trim());
  }

  get #input(): HTMLInputElement | null {
    return this.find("input");
  }
}
