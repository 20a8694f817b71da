/*
 * Collects a name, checks it and turns it into a new rule, whose editor opens next. Each input is
 * kept in the view and redraws the form, so that the start button shows only while there is more
 * than blanks.
 */
import { html } from "lit-html";
import { type Markup, View } from "@/base/view";
import { button, field } from "@/common/templates";
import { texts } from "@/i18n/manager";
import { showMessage } from "@/lib/messages";
import { navigationState } from "@/services/navigation/navigation_state";
import { Rule } from "@/services/rules/rule";
import { rules } from "@/services/rules/rules";
import { maxNameLength } from "./smart_rules_details";

/** Asks for the name of a new rule, and creates the rule. */
export default class NewRuleName extends View {
  #name = "";

  override onShow(): void {
    navigationState.guardScreen(this, {
      popup: "exitRuleConfig",
      // Blanks alone don't count as input, so they can be left without the popup.
      isNeeded: () => this.#name.trim() !== "",
    });
  }

  override template(): Markup {
    const { name: hint, smartRuleName, start } = texts.rules.newRule;
    return html`<form class="stack" novalidate @submit=${this.#create}>
      ${field({
        name: "rule-name",
        label: smartRuleName,
        placeholder: smartRuleName,
        hint,
        value: this.#name,
        maxLength: maxNameLength,
        enterKey: "done",
        onInput: (name) => {
          this.#name = name;
          this.render();
        },
      })}
      <div class="btn-container-bottom" ?hidden=${!this.#name.trim()}>
        ${button(start, { submit: true })}
      </div>
    </form>`;
  }

  #create = (event: Event): void => {
    // Otherwise the browser would send the form itself and load the page anew.
    event.preventDefault();
    const name = this.#name.trim();
    const problem = rules.validateName(name);
    if (problem) {
      showMessage(texts.rules.popups[problem]);
      return;
    }
    const rule = new Rule({ name, uiState: "new" });
    // The next address names the rule by its `cid`, so the rule joins the collection before the
    // address changes.
    rules.add(rule);
    location.hash = `rules/${rule.cid}`;
  };
}
