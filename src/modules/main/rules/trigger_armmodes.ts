/*
 * Draws a row for each arm mode and marks the one that the rule's trigger already names. A tap
 * passes a new trigger for that mode to chooseArmMode and then leaves for the editor, in that
 * order, so this step has no accept button and keeps no draft.
 */
import { html } from "lit-html";
import type { Markup } from "@/base/view";
import { list, listRow } from "@/common/templates";
import { texts } from "@/i18n/manager";
import { armModes, getArmMode } from "@/services/rules/arm_modes";
import { armModeTrigger } from "@/services/rules/kinds/without_device";
import { chooseArmMode } from "@/services/rules/smoke_cannon";
import { goToEditor } from "./leaving";
import { RuleStep } from "./rule_step";

/** Lets the user choose the arm mode that starts the rule, or an alarm. */
export default class TriggerArmModes extends RuleStep {
  override template(): Markup {
    const current = getArmMode(this.rule.get("triggerArmMode"));
    return html`${list(
      armModes.map((mode) =>
        listRow({
          icon: mode.icon,
          title: texts.rules.armModes[mode.systemState],
          current: mode === current,
          onTap: () => {
            chooseArmMode(this.rule, armModeTrigger(mode.systemState));
            goToEditor(this.rule);
          },
        }),
      ),
    )}`;
  }
}
