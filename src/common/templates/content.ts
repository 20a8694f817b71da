import type { nothing, TemplateResult } from "lit-html";
import type { DirectiveResult } from "lit-html/directive.js";

/** What may stand inside a part. Texts are escaped. */
export type Content =
  | string
  | number
  | TemplateResult
  | DirectiveResult
  | typeof nothing
  | undefined
  | readonly Content[];

/** How a part is found and heard: a view may use its own events by class, or hand over `onTap`. */
export interface Tappable {
  class?: string;
  onTap?: (event: Event) => void;
}

/** The style classes whose condition holds, after the fixed ones. */
export function classes(
  fixed: string | undefined,
  conditions: Record<string, unknown> = {},
): string {
  const active = Object.keys(conditions).filter((name) => conditions[name]);
  return [fixed, ...active].filter(Boolean).join(" ");
}
