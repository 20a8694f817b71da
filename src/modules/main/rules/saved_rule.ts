import type { Rule } from "@/services/rules/rule";

let savedName: string | undefined;

/** Called on the way to the list, which shows where the rule is. A poll may have made it anew by then. */
export function noteSaved(rule: Rule): void {
  savedName = rule.get("name");
}

export function takeSavedName(): string | undefined {
  const name = savedName;
  savedName = undefined;
  return name;
}
