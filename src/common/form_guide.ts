import { isComposed } from "@/lib/composition";

const fields =
  "textarea, select, input:not([type=checkbox], [type=radio], [type=range], [type=hidden])";

/** What a field's key says where it submits. */
const ownWords = new WeakMap<HTMLInputElement, string>();

/**
 * Leads through every form: the keyboard's key goes on to the next empty field, submits where there is
 * none, and says which. What has the focus doesn't lie under the buttons at the end of a screen.
 */
export function guideThroughForms(): void {
  window.addEventListener("keydown", goOn);
  // Some phones read the word on the key before the focus has come.
  window.addEventListener("pointerdown", ({ target }) => nameKey(target), { capture: true });
  window.addEventListener("focusin", ({ target }) => {
    nameKey(target);
    liftAboveButtons(target);
  });
  // The keyboard comes after the focus, and pushes the buttons up.
  window.addEventListener("resize", () => liftAboveButtons(document.activeElement));
}

/** Brings the first field that was refused into view. Call it once the marks are drawn. */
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

/** They stay in place while the rest scrolls, so the browser takes what lies under them for visible. */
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
