import { html, noChange, nothing, type TemplateResult } from "lit-html";
import { AsyncDirective, directive } from "lit-html/async-directive.js";
import type { ChildPart, PartInfo } from "lit-html/directive.js";
import { repeat } from "lit-html/directives/repeat.js";
import type { Content } from "./content";

/** The smallest height of a row, in pixels. */
const leastHeight = 60;
/** How many rows are drawn at a time. Even on a slow phone, that doesn't delay a tap too long. */
const portion = 100;

const countInView = () => Math.ceil(innerHeight / leastHeight);

type Key = string | number;

interface Rows<Item> {
  items: readonly Item[];
  keyOf(item: Item): Key;
  row(item: Item): Content;
}

/** Draws the visible rows at once, and then all rows in portions. */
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
      // The rows that are visible now are drawn with every portion. Otherwise a user who has
      // scrolled far would have to wait for all the rows above.
      const isInView = this.#around(findRowInMiddle());
      const isNext = (index: number) => index >= from && index < from + portion;
      this.setValue(drawSome(rows, (index) => isNext(index) || isInView(index)));
      this.#drawBehind(rows, from + portion);
    });
  }

  /**
   * Returns a function that says whether the row at an index is visible while the given row is in
   * the middle of the screen.
   */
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

/**
 * Creates an element for every record. Only rows for which `isMeant` returns true are drawn, the
 * others stay as they are.
 */
function drawSome({ items, keyOf, row }: Rows<unknown>, isMeant: (index: number) => boolean) {
  return repeat(
    items,
    keyOf,
    (item, index) => html`<li>${isMeant(index) ? row(item) : noChange}</li>`,
  );
}

/**
 * Returns the row in the middle of the screen. Call it before anything is drawn, since the browser
 * would have to compute the layout again afterwards.
 */
function findRowInMiddle(): Element | undefined {
  const el = document.elementFromPoint(innerWidth / 2, innerHeight / 2);
  return el?.closest(".list > li") ?? undefined;
}

const portions = directive(Portions);

/**
 * A list of records that may be added, removed or changed while it is shown. Each row stays with
 * its record, so that it keeps the focus and a tap that has begun. For rows that don't change,
 * `list` is enough.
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
