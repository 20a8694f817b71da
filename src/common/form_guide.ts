import { isComposed } from "@/lib/composition";

const fields =
  "textarea, select, input:not([type=checkbox], [type=radio], [type=range], [type=hidden])";

/** The word on the keyboard's Enter key when the field submits its form. */
const ownWords = new WeakMap<HTMLInputElement, string>();

/**
 * Guides the user through every form. The keyboard's Enter key goes to the next empty field, or
 * submits the form if there is none. The word on the key says which. A field with the focus isn't
 * hidden behind the buttons at the end of a screen.
 */
export function guideThroughForms(): void {
  window.addEventListener("keydown", goOn);
  // Some phones read the word on the key before the field gets the focus.
  window.addEventListener("pointerdown", ({ target }) => nameKey(target), { capture: true });
  window.addEventListener("focusin", ({ target }) => {
    nameKey(target);
    // Only after the tap that gives the focus. If the page scrolled before, the tap would miss.
    requestAnimationFrame(() => liftAboveButtons(document.activeElement));
  });
  // The keyboard opens after the field got the focus, and pushes the buttons up.
  window.addEventListener("resize", () => liftAboveButtons(document.activeElement));
}

/** Scrolls to the first field that is marked as wrong. Call it once the marks are drawn. */
export function showRefused(form: Element): void {
  const field = form.querySelector("[aria-invalid=true]");
  (field?.closest(".field") ?? field)?.scrollIntoView({ block: "center" });
}

function goOn(event: KeyboardEvent): void {
  const { target, key, defaultPrevented } = event;
  if (key !== "Enter" || isComposed(event) || defaultPrevented || !isEntry(target)) return;
  const next = findNextEmpty(target);
  if (!next) return;
  event.preventDefault();
  nameKey(next);
  next.focus();
}

function nameKey(target: EventTarget | null): void {
  if (!isEntry(target) || !target.form) return;
  const own = ownWords.get(target) ?? (target.getAttribute("enterkeyhint") || "go");
  ownWords.set(target, own);
  target.setAttribute("enterkeyhint", findNextEmpty(target) ? "next" : own);
}

const isEntry = (target: EventTarget | null): target is HTMLInputElement =>
  target instanceof HTMLInputElement && target.matches(fields);

function findNextEmpty(input: HTMLInputElement): HTMLInputElement | undefined {
  const all = Array.from(input.form?.querySelectorAll<HTMLInputElement>(fields) ?? []);
  return all
    .slice(all.indexOf(input) + 1)
    .find(({ value, disabled, readOnly }) => !value && !disabled && !readOnly);
}

/**
 * Scrolls an element with the focus out from behind the buttons at the end of the screen. The
 * browser doesn't do that: the buttons stay in place, so it considers what is behind them visible.
 */
function liftAboveButtons(focused: EventTarget | null): void {
  if (!(focused instanceof HTMLElement) || !focused.matches(":focus-visible")) return;
  const bar = focused
    .closest(":has(> .btn-container-bottom)")
    ?.querySelector(":scope > .btn-container-bottom");
  if (!bar || bar.contains(focused)) return;
  const shown = focused.closest<HTMLElement>(".field, .row") ?? focused;
  if (shown.getBoundingClientRect().bottom <= bar.getBoundingClientRect().top) return;
  shown.style.scrollMarginBlockEnd = `${bar.clientHeight}px`;
  shown.scrollIntoView({ block: "nearest" });
}
