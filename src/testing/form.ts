/*
 * Fills in and submits a view's form through the DOM, as a user would.
 */
import type { AnyView } from "@/base/view";

/** Types a text into the field of this name. */
export function type({ el }: AnyView, name: string, text: string): void {
  const input = el.querySelector<HTMLInputElement>(`[name=${name}]`);
  if (!input) throw new Error(`There is no field "${name}"`);
  input.value = text;
  // Setting `value` from code fires no event, so listeners learn of the text from this one.
  input.dispatchEvent(new Event("input", { bubbles: true }));
}

export function submit({ el }: AnyView): void {
  const form = el.querySelector("form");
  form?.dispatchEvent(new Event("submit", { bubbles: true, cancelable: true }));
}
