import type { AnyView } from "@/base/view";
import { appState } from "@/services/navigation/app_state";
import type { Rule } from "@/services/rules/rule";

/** Asks before the user leaves a rule with changes that aren't saved. `isInside`, back leads to its editor. */
export function guardRule(screen: AnyView, rule: Rule, { isInside = false } = {}): void {
  appState.blockNavigation({
    key: screen.cid,
    isInside,
    isNeeded: () => rule.isUnsaved(),
    ...(rule.isNew() && { popup: "exitRuleConfig" }),
  });
  screen.whenRemoved(() => appState.removeNavigationBlock(screen.cid));
}

export const goToEditor = (rule: Rule): void => appState.goUp(`rules/${rule.cid}`);
