/*
 * Draws a form for a numeric code and checks it twice: while the user types, to show an error, and
 * again on submit, before the code is passed on. Both checks go through `#findFault`, which reads
 * the input itself and not the view model. If the configured length is zero or missing, a notice
 * with a cancel button takes the form's place.
 */
import { html } from "lit-html";
import type { Markup } from "@/base/view";
import { button, dialog, field } from "@/common/templates";
import { getText, texts } from "@/i18n/manager";
import { panelConfigurationsService } from "@/services/hub/panel_configurations_service";
import { Popup } from "./popup";

declare module "@/lib/popups" {
  interface PopupAnswers {
    setAccessCodePopup: { accept: string };
  }
}

/** Asks for a tag's access code, which has as many digits as the hub's settings say. */
export default class SetAccessCodePopup extends Popup {
  /**
   * Read once for each popup, so the instructions, the field's limit and the check agree while it
   * is open.
   */
  readonly #length = panelConfigurationsService.getAccessCodeLength();

  override events() {
    // Listens to the form's submit event, so the Enter key and the button take the same path.
    return { ...super.events(), submit: this.accept };
  }

  override template(): Markup {
    const { title, instructions1, instructions2, instructions3, done } =
      texts.settings.popups.enterQB7AccessCode;
    const length = this.#length;
    if (!length) return this.#tellOfNoCodes();
    const instructions = [instructions1, length, instructions2, length, instructions3];
    return html`<form>${dialog({
      id: this.cid,
      title,
      message: instructions.map((piece) => String(piece).trim()).join(" "),
      content: field({
        name: "accessCode",
        label: title,
        inputMode: "numeric",
        maxLength: length,
        error: this.viewModel.get("error"),
        isCheckedWhileTyping: true,
        onInput: () => this.viewModel.set({ error: this.#findFault() }),
      }),
      buttons: [button(done, { submit: true })],
    })}</form>`;
  }

  /** Access codes are switched off, so there is nothing to enter. */
  #tellOfNoCodes(): Markup {
    const { popups, qb7AccessCode, disableNot } = texts.settings;
    const { title, cancel } = popups.enterQB7AccessCode;
    return dialog({
      id: this.cid,
      title,
      message: `${qb7AccessCode}: ${disableNot}`,
      buttons: [button(cancel, { class: "js-cancel" })],
    });
  }

  getCode(): string {
    // Falls back to an empty string when there is no input, as in the notice without a form.
    return this.find<HTMLInputElement>("input")?.value.trim() ?? "";
  }

  override accept(event: Event): void {
    // Otherwise the browser would submit the form itself and load the page again.
    event.preventDefault();
    const code = this.getCode();
    // An empty code has no fault to show, so it has to be ruled out separately. The popup then
    // stays open without an error.
    if (code && !this.#findFault()) this.triggerMethod("popup:acceptChangeQB7AccessCode", code);
  }

  /**
   * Returns the error to show, or undefined. With a length of 4, "12a" is told to use digits,
   * "123" gets the length error, and "1234" or an empty field gets none.
   */
  #findFault(): string | undefined {
    const code = this.getCode();
    if (/\D/.test(code)) return texts.settings.popups.enterQB7AccessCode.onlyNumbersError;
    if (!code || code.length === this.#length) return undefined;
    return getText(["settings", "popups", "enterQB7AccessCode", "tooShortError"], {
      length: this.#length ?? "",
    });
  }
}
