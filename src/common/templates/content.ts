import type { nothing, TemplateResult } from "lit-html";
import type { DirectiveResult } from "lit-html/directive.js";

/** What a template may contain. Texts are escaped. */
export type Content =
  | string
  | number
  | TemplateResult
  | DirectiveResult
  | typeof nothing
  | undefined
  | readonly Content[];

/** Two ways to handle taps: the view finds the element by its class, or passes `onTap`. */
export interface Tappable {
  class?: string;
  onTap?: (event: Event) => void;
}

/** Joins the fixed classes with those whose condition holds. */
export function classes(
  fixed: string | undefined,
  conditions: Record<string, unknown> = {},
): string {
  const active = Object.keys(conditions).filter((name) => conditions[name]);
  return [fixed, ...active].filter(Boolean).join(" ");
}
