/*
 * Builds a dialog with one numeric field and checks the text again at each input. The field's
 * handler puts the result into `error` on the view model, which the template reads back, and
 * accepting runs the same check once more. An accepted code isn't passed on by itself: the trigger
 * hands over the popup, from which `getCode` reads it.
 */
import { Popup } from "@/common/popups/popup";
import { button, dialog, field } from "@/common/templates";
import { getText, texts } from "@/i18n/manager";
import { panelConfigurationsService } from "@/services/hub/panel_configurations_service";

/** Asks for a tag's code, which has as many digits as the hub is set to. */
export default class SetAccessCodePopup extends Popup {
  readonly #length = panelConfigurationsService.getAccessCodeLength();

  override template() {
    const { title, instructions1, instructions2, instructions3, done } =
      texts.settings.popups.enterQB7AccessCode;
    const length = this.#length ?? "";
    return dialog({
      id: this.cid,
      title,
      message: [instructions1, length, instructions2, length, instructions3]
        .map((piece) => String(piece).trim())
        .join(" "),
      content: field({
        name: "accessCode",
        label: title,
        inputMode: "numeric",
        maxLength: this.#length ?? undefined,
        error: this.viewModel.get("error"),
        onInput: () => this.viewModel.set({ error: this.#findError() }),
      }),
      buttons: [button(done, { class: "js-accept" })],
    });
  }

  getCode(): string {
    return this.find<HTMLInputElement>("input")?.value.trim() ?? "";
  }

  override accept(event: Event): void {
    event.preventDefault();
    if (!this.getCode() || this.#findError()) return;
    this.triggerMethod("popup:acceptChangeQB7AccessCode", this);
  }

  #findError(): string | undefined {
    const code = this.getCode();
    // An empty field shows no error, which is why `accept` tests for an empty code separately.
    if (!code) return undefined;
    if (/\D/.test(code)) return texts.settings.popups.enterQB7AccessCode.onlyNumbersError;
    // With a length of 6, "123" goes on to the error below, while "12a" has already been reported
    // for its letter.
    if (code.length === this.#length) return undefined;
    return getText(["settings", "popups", "enterQB7AccessCode", "tooShortError"], {
      length: this.#length ?? "",
    });
  }
}
