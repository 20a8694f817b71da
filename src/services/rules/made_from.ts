import { isEqual, pick } from "underscore";
import { sameText } from "@/lib/ids";
import { type RuleContent, writeRule } from "./rule_record";

/**
 * Whether a rule of the hub was made from the content that was sent. The hub may have added fields.
 */
export function isMadeFrom(served: RuleContent, sent: RuleContent): boolean {
  const [rule, wish] = [served, sent].map((content) => writeRule(0, 0, content));
  const holds = (parts: readonly object[] = [], wished: readonly object[] = []) =>
    parts.length === wished.length &&
    wished.every((part, place) => isEqual(pick(parts[place], Object.keys(part)), part));
  return (
    sameText(rule?.Name, wish?.Name) &&
    holds(rule?.Triggers, wish?.Triggers) &&
    holds(rule?.Actions, wish?.Actions)
  );
}
