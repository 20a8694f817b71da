import { html, noChange, nothing, type TemplateResult } from "lit-html";
import { AsyncDirective, directive } from "lit-html/async-directive.js";
import type { ChildPart, PartInfo } from "lit-html/directive.js";
import { repeat } from "lit-html/directives/repeat.js";
import type { Content } from "./content";

/** In pixels; no row is lower. */
const leastHeight = 60;
/** So many take a slow phone no longer than a tap may wait. */
const portion = 100;

const countInView = () => Math.ceil(innerHeight / leastHeight);

type Key = string | number;

interface Rows<Item> {
  items: readonly Item[];
  keyOf(item: Item): Key;
  row(item: Item): Content;
}

/** Draws the rows in view at once, and all of them in portions behind that. */
class Portions extends AsyncDirective {
  readonly #list: ChildPart;
  #next: ReturnType<typeof setTimeout> | undefined;

  constructor(list: PartInfo) {
    super(list);
    this.#list = list as ChildPart;
  }

  render(rows: Rows<unknown>, inMiddle: Element | undefined) {
    this.#drawBehind(rows, 0);
    return drawSome(rows, this.#around(inMiddle));
  }

  #drawBehind(rows: Rows<unknown>, from: number): void {
    clearTimeout(this.#next);
    if (from >= rows.items.length || rows.items.length <= countInView()) return;
    this.#next = setTimeout(() => {
      if (!this.isConnected) return;
      // Whoever has scrolled far by now doesn't wait for all the rows above.
      const isInView = this.#around(findRowInMiddle());
      const isNext = (index: number) => index >= from && index < from + portion;
      this.setValue(drawSome(rows, (index) => isNext(index) || isInView(index)));
      this.#drawBehind(rows, from + portion);
    });
  }

  /** Tells of each index whether the screen shows it while that row is in its middle. */
  #around(inMiddle: Element | undefined): (index: number) => boolean {
    const places = [...(this.#list.parentNode as Element).children];
    const middle = inMiddle ? places.indexOf(inMiddle) : 0;
    const first = Math.max(0, middle - Math.ceil(countInView() / 2));
    return (index) => index >= first && index < first + countInView();
  }

  protected override disconnected(): void {
    clearTimeout(this.#next);
  }
}

/** Every record gets its place; the rows that aren't meant stay as they are. */
function drawSome({ items, keyOf, row }: Rows<unknown>, isMeant: (index: number) => boolean) {
  return repeat(
    items,
    keyOf,
    (item, index) => html`<li>${isMeant(index) ? row(item) : noChange}</li>`,
  );
}

/** Has to be asked before anything is drawn: then the browser still knows. */
function findRowInMiddle(): Element | undefined {
  const el = document.elementFromPoint(innerWidth / 2, innerHeight / 2);
  return el?.closest(".list > li") ?? undefined;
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
  const rows = { items, keyOf, row } as Rows<unknown>;
  const inMiddle = items.length > countInView() ? findRowInMiddle() : undefined;
  return html`<ul class="list" role="list" aria-label=${label || nothing}>
    ${portions(rows, inMiddle)}
  </ul>`;
}
