const buttons = "a[href], button, label, input, select, textarea, .is-tappable";
const switches = "[type='checkbox'], [type='radio'], [type='range'], [type='submit']";

/** The buttons that could be tapped at one moment, and their places. */
export interface TapScene {
  address: string;
  buttons: readonly { meaning: string; place: DOMRect }[];
}

export function lookAround(): TapScene {
  const inView = findButtons(document.body)
    .map((button) => ({ button, place: button.getBoundingClientRect() }))
    .filter(({ place }) => isInView(place))
    .map(({ button, place }) => ({ meaning: tellMeaning(button), place }));
  return { address: location.hash, buttons: inView };
}

function findButtons(parent: Element): HTMLElement[] {
  const parts = [...parent.children];
  return (parent.matches(".list") ? rowsInView(parts) : parts).flatMap((el) => {
    if (el.hasAttribute("inert")) return [];
    const inside = findButtons(el);
    return el.matches(buttons) ? [el as HTMLElement, ...inside] : inside;
  });
}

/**
 * Returns the rows in view. The browser would have to lay out all others just to return their
 * places. The rows lie below each other, so only a few places are needed to find the first and the
 * last.
 */
function rowsInView(rows: readonly Element[]): readonly Element[] {
  const placeOf = (row: Element) => row.getBoundingClientRect();
  return rows.slice(
    findFirst(rows, (row) => placeOf(row).bottom > 0),
    findFirst(rows, (row) => placeOf(row).top >= innerHeight),
  );
}

/**
 * Returns the index of the first item for which `isSo` is true. It must be true for all later
 * items.
 */
function findFirst<Item>(items: readonly Item[], isSo: (item: Item) => boolean): number {
  let [from, to] = [0, items.length];
  while (from < to) {
    const middle = Math.floor((from + to) / 2);
    if (isSo(items[middle] as Item)) to = middle;
    else from = middle + 1;
  }
  return from;
}

/**
 * Whether a button with the same meaning was there before: under the finger, or for a key anywhere.
 */
export function stoodThere(scene: TapScene, button: HTMLElement, finger?: MouseEvent): boolean {
  const meaning = tellMeaning(button);
  return scene.buttons.some(
    (other) => other.meaning === meaning && (!finger || isWithin(other.place, finger)),
  );
}

/** Returns the button that an element belongs to. A label and the control in it count as one. */
export function findButton(el: Element): HTMLElement | undefined {
  const button = el.closest<HTMLElement>(buttons);
  return button?.closest("label") ?? button ?? undefined;
}

/** Whether a button is a field to be filled in, where a tap alone changes nothing. */
export function isField(button: HTMLElement): boolean {
  const control = controlOf(button);
  return Boolean(control?.matches(`select, textarea, input:not(${switches})`));
}

function isInView({ top, bottom, left, right }: DOMRect): boolean {
  return bottom > 0 && top < innerHeight && right > 0 && left < innerWidth;
}

function isWithin({ top, bottom, left, right }: DOMRect, { clientX, clientY }: MouseEvent) {
  return left <= clientX && clientX <= right && top <= clientY && clientY <= bottom;
}

const controlOf = (button: HTMLElement) =>
  button instanceof HTMLLabelElement ? button.control : button;

/**
 * Describes what a tap on a button would do. Comparing elements isn't enough: the same element may
 * get another meaning, and another element the same meaning.
 */
function tellMeaning(button: HTMLElement): string {
  const dialog = button.closest("[aria-modal]");
  const question = dialog ? [nameOf(dialog), textOf(dialog, "aria-describedby")] : [];
  const link = button.getAttribute("href");
  // The same link leads to the same page from everywhere. "Back" doesn't.
  const action =
    link && link !== "#" ? [link] : [location.hash, nameOf(button), ...stateOf(button)];
  return JSON.stringify([...question, ...action]);
}

/** A row is known by its title: the value beside it may change with every tap. */
function nameOf(el: Element): string {
  return (
    el.getAttribute("data-key") ??
    el.getAttribute("aria-label") ??
    textOf(el, "aria-labelledby") ??
    (el.querySelector(".row-title") ?? el).textContent.trim()
  );
}

/** The states that a second tap would change back. */
function stateOf(button: HTMLElement) {
  const control = controlOf(button);
  const isSwitch = control instanceof HTMLInputElement && control.type === "checkbox";
  return [
    isSwitch ? control.checked : undefined,
    button.getAttribute("aria-pressed"),
    button.getAttribute("aria-expanded"),
  ];
}

function textOf(el: Element, reference: "aria-labelledby" | "aria-describedby") {
  const id = el.getAttribute(reference);
  return id ? document.getElementById(id)?.textContent : undefined;
}
