import { html, nothing, type TemplateResult } from "lit-html";
import { AsyncDirective, directive } from "lit-html/async-directive.js";
import { repeat } from "lit-html/directives/repeat.js";
import type { Content } from "./content";

/** More than a tall screen shows. */
const firstPortion = 40;
const portion = 200;

type Key = string | number;

/** Draws what can be seen at once, and the rest behind it in portions. */
class Portions<Item> extends AsyncDirective {
  #shown = firstPortion;
  #next: ReturnType<typeof setTimeout> | undefined;

  render(items: readonly Item[], keyOf: (item: Item) => Key, row: (item: Item) => Content) {
    clearTimeout(this.#next);
    if (this.#shown < items.length) {
      this.#next = setTimeout(() => {
        this.#shown += portion;
        if (this.isConnected) this.setValue(this.render(items, keyOf, row));
      });
    }
    return repeat(items.slice(0, this.#shown), keyOf, (item) => html`<li>${row(item)}</li>`);
  }

  protected override disconnected(): void {
    clearTimeout(this.#next);
  }
}

const portions = directive(Portions);

/**
 * A list of records that come, go and change while somebody looks: each row keeps its record, its
 * focus and a tap under way. For rows that are fixed, `list` is enough.
 */
export function recordList<Item>(
  items: readonly Item[],
  keyOf: (item: Item) => Key,
  row: (item: Item) => Content,
  label?: string,
): TemplateResult {
  return html`<ul class="list" role="list" aria-label=${label || nothing}>
    ${portions(items as readonly unknown[], keyOf as (item: unknown) => Key, row as (item: unknown) => Content)}
  </ul>`;
}
