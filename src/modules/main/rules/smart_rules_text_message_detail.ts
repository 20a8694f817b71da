/*
 * Lets the user write the message that a rule sends. The text starts with that of an earlier
 * message action, if there is one, and stays in the view until it is accepted, so cancelling
 * leaves the rule as it was. While the screen is open, it also hides and shows the app's footer
 * along with the keyboard.
 */
import { html } from "lit-html";
import { live } from "lit-html/directives/live.js";
import type { Markup } from "@/base/view";
import { acceptButtons, icon } from "@/common/templates";
import { getText, texts } from "@/i18n/manager";
import { showMessage } from "@/lib/messages";
import { onKeyboardChange } from "@/platform/keyboard";
import { addOnlyAction } from "@/services/rules/actions_manager";
import { messageAction } from "@/services/rules/kinds/without_device";
import { getActionCode } from "@/services/rules/rule_codes";
import { goToEditor } from "./leaving";
import { RuleStep, type StepOptions } from "./rule_step";

/**
 * The field's `maxlength` and the counter below it both count UTF-16 units, so they agree, but
 * many emoji take up two.
 */
const maxLength = 120;

/** The footer is hidden while the keyboard is open, since there is no room for both. */
const showFooter = (isShown: boolean) =>
  document.getElementById("main-footer")?.toggleAttribute("hidden", !isShown);

/** Asks for the text of a message to the phones of the house. */
export default class MessageAction extends RuleStep {
  #text: string;

  constructor(options: StepOptions) {
    super(options);
    const earlier = this.rule
      .getActions()
      .find((action) => getActionCode(action) === messageAction.code);
    this.#text = earlier ? messageAction.read(earlier) : "";
    const keyboard = onKeyboardChange((isShown) => showFooter(!isShown));
    // The footer lies outside this view and would stay hidden if the screen were left with the
    // keyboard open. The listener goes first, so that it can't hide the footer again.
    this.whenRemoved(() => {
      keyboard.remove();
      showFooter(true);
    });
  }

  override template(): Markup {
    return html`<div class="stack">
      <div class="field">
        <label class="message-label" for="message">
          ${icon("icon-ic_send_message")} ${texts.ruleTextMsgTitle}
        </label>
        <div class="field-box">
          <textarea
            id="message"
            rows="6"
            maxlength=${maxLength}
            placeholder=${texts.ruleTextMsgContent}
            .value=${live(this.#text)}
            @input=${this.#type}
          ></textarea>
        </div>
        <span class="field-note">${this.#text.length}/${maxLength}</span>
      </div>
      ${acceptButtons(getText("globalBtnAccept"), {
        cancel: () => goToEditor(this.rule),
        accept: () => this.#accept(),
      })}
    </div>`;
  }

  protected override pending(): string {
    return this.#text;
  }

  /**
   * Each input redraws the view for the counter. `live` compares the text with what the field
   * really holds, so the redraw doesn't write the same value again.
   */
  #type = ({ target }: Event): void => {
    this.#text = (target as HTMLTextAreaElement).value;
    this.render();
  };

  #accept(): void {
    if (!this.#text) {
      showMessage({ title: texts.statusPwrwarning, message: texts.sendMessageCannotBeEmpty });
      return;
    }
    addOnlyAction(this.rule, messageAction.make(this.#text));
    goToEditor(this.rule);
  }
}
