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
 * Asks before the user leaves a rule with unsaved changes. There is no question while a save is
 * under way, but a user who comes back has to wait for its end. `isInside` is for the screens that
 * the rule's editor opens. Their way back stays within the rule, so it only asks if `pending`
 * differs from `before`: then the screen has input that isn't in the rule yet. `isFormEdited`
 * returns whether the screen before this one has such input.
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
