import { isEqual } from "underscore";
import type { AnyView } from "@/base/view";
import { navigationState } from "@/services/navigation/navigation_state";
import { waitAgain } from "@/services/requests/waits";
import type { Rule } from "@/services/rules/rule";
import { findSave } from "@/services/rules/rule_commands";

interface RuleStepGuard {
  isInside: boolean;
  before: unknown;
  pending(): unknown;
  isFormEdited(): boolean;
}

/**
 * Asks before the user leaves a rule with changes that are neither saved nor on their way, for which
 * who comes back waits. `isInside`, back leads to its editor, and asks when `pending`, which the screen
 * has yet to give to the rule, isn't as it was `before`. `isFormEdited` tells of the step in between.
 */
export function guardRule(
  screen: AnyView,
  rule: Rule,
  {
    isInside = false,
    before,
    pending = () => before,
    isFormEdited = () => false,
  }: Partial<RuleStepGuard> = {},
): void {
  navigationState.guardScreen(screen, {
    isInside,
    hasOwnEdits: () => !isEqual(pending(), before),
    isNeeded: () => isFormEdited() || (rule.isUnsaved() && !findSave(rule)),
    ...(rule.isNew() && { popup: "exitRuleConfig" }),
  });
  waitAgain(findSave(rule));
}

export const goToEditor = (rule: Rule): void => navigationState.goUp(`rules/${rule.cid}`);
