import type { Rule } from "@/services/rules/rule";

let savedName: string | undefined;

/**
 * Called before the list opens, which scrolls to the saved rule. Keeps the name, since a poll may
 * have replaced the rule's model by then.
 */
export function noteSaved(rule: Rule): void {
  savedName = rule.get("name");
}

export function takeSavedName(): string | undefined {
  const name = savedName;
  savedName = undefined;
  return name;
}
