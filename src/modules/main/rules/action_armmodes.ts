/*
 * Draws a row for each arm mode that is possible for the rule. A tap adds the matching action to
 * the rule before it returns to the editor, while a tap on the "Alarm" row does nothing.
 */
import { html } from "lit-html";
import type { Markup } from "@/base/view";
import { list, listRow } from "@/common/templates";
import { texts } from "@/i18n/manager";
import { addOnlyAction, getPossibleActions } from "@/services/rules/actions_manager";
import { armModeAction } from "@/services/rules/kinds/without_device";
import { goToEditor } from "./leaving";
import { RuleStep } from "./rule_step";

/** Lets the user choose the arm mode that the rule sets. */
export default class ActionArmModes extends RuleStep {
  override template(): Markup {
    // The arm modes can be absent, and the default then gives an empty list instead of an error in
    // the mapping below.
    const { armModes = [] } = getPossibleActions(this.rule);
    return html`${list(
      armModes.map(({ icon, systemState }) =>
        listRow({
          icon,
          title: texts.rules.armModes[systemState],
          onTap: () => {
            if (systemState === "Alarm") return;
            addOnlyAction(this.rule, armModeAction(systemState));
            goToEditor(this.rule);
          },
        }),
      ),
    )}`;
  }
}
