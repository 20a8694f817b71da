import type { AnyView } from "@/base/view";
import { navigationState } from "@/services/navigation/navigation_state";
import { waitAgain } from "@/services/requests/waits";
import type { Rule } from "@/services/rules/rule";
import { findSave } from "@/services/rules/rule_commands";

/**
 * Asks before the user leaves a rule with changes that are neither saved nor on their way, for which
 * who comes back waits. `isInside`, back leads to its editor.
 */
export function guardRule(screen: AnyView, rule: Rule, { isInside = false } = {}): void {
  navigationState.blockNavigation({
    key: screen.cid,
    isInside,
    isNeeded: () => rule.isUnsaved() && !findSave(rule),
    ...(rule.isNew() && { popup: "exitRuleConfig" }),
  });
  waitAgain(findSave(rule));
  screen.whenRemoved(() => navigationState.removeNavigationBlock(screen.cid));
}

export const goToEditor = (rule: Rule): void => navigationState.goUp(`rules/${rule.cid}`);
