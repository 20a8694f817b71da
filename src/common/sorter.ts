import type Sortable from "sortablejs";
import { reportError } from "@/base/report_error";

type Move = (from: number, to: number) => void;

const loadLibrary = () => import("sortablejs");

const steps: Readonly<Record<string, number>> = { ArrowUp: -1, ArrowDown: 1 };

/**
 * Lets the rows of a list be dragged by their handles, or moved with the arrow keys. A row is put
 * back after it was dragged: `move` has to change the data and draw the list again.
 */
export class Sorter {
  readonly #move: Move;
  #list: HTMLElement | undefined;
  #sortable: Sortable | undefined;

  constructor(move: Move) {
    this.#move = move;
  }

  /** Loads the library for dragging before it is needed. */
  static prefetch(): void {
    // `attach` loads the library again if this fails, and reports the error.
    loadLibrary().catch(() => {});
  }

  attach(list: HTMLElement | null): void {
    if (!list || list === this.#list) return;
    this.detach();
    this.#list = list;
    list.addEventListener("keydown", this.#moveByKey);
    list.addEventListener("pointerdown", this.#loadAgain);
    this.#load(list).catch(reportError);
  }

  detach(): void {
    this.#list?.removeEventListener("keydown", this.#moveByKey);
    this.#list?.removeEventListener("pointerdown", this.#loadAgain);
    this.#list = undefined;
    this.#sortable?.destroy();
    this.#sortable = undefined;
  }

  /** Loads the library again when the user touches the list, if it couldn't be loaded before. */
  #loadAgain = (): void => {
    if (this.#list && !this.#sortable) this.#load(this.#list).catch(reportError);
  };

  async #load(list: HTMLElement): Promise<void> {
    const { default: Library } = await loadLibrary();
    if (list !== this.#list || this.#sortable) return;
    let place: ChildNode | null = null;
    this.#sortable = new Library(list, {
      handle: ".row-drag",
      draggable: "li",
      ghostClass: "is-dragged",
      animation: 150,
      forceFallback: true,
      onStart: ({ item }) => {
        place = item.nextSibling;
      },
      onEnd: ({ item, oldDraggableIndex = 0, newDraggableIndex = 0 }) => {
        list.insertBefore(item, place);
        if (oldDraggableIndex !== newDraggableIndex) {
          this.#move(oldDraggableIndex, newDraggableIndex);
        }
      },
    });
  }

  #moveByKey = (event: KeyboardEvent): void => {
    const handle = (event.target as Element).closest<HTMLElement>(".row-drag");
    const row = handle?.closest("li");
    const step = steps[event.key];
    if (!row || !step || !this.#list) return;
    event.preventDefault();
    const rows = [...this.#list.querySelectorAll(":scope > li")];
    const from = rows.indexOf(row);
    const to = from + step;
    if (to < 0 || to >= rows.length) return;
    this.#move(from, to);
    handle?.focus();
  };
}
