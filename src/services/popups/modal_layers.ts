/**
 * The containers of popups, the topmost first. In each of them, the topmost popup is the first
 * child.
 */
const popupLayers = [
  ".blocking-layer-popups-container",
  ".alarm-container",
  ".popups-container",
] as const;
const screens = ".body-container";

/**
 * The parts of a screen that take no taps while its spinner is shown. The rest of the header and
 * the footer still do, so that the user can leave.
 */
const ownParts = ".js-content, .header-end, .screen";

/**
 * Options of a popup that announces the end of the session. It opens above a PIN prompt, which goes
 * on hiding the house, and only its own buttons close it.
 */
export function lastPopup() {
  return { preventClose: true, container: document.querySelector(popupLayers[0]) ?? undefined };
}

interface Layer {
  el: HTMLElement;
  /** The element that had the focus before the layer opened, and gets it back afterwards. */
  opener: Element | null;
}

const layers = new Set<Layer>();

/** The element that got the focus last. It may have lost it since. */
let focusedLast: Element | null = null;

/** Notes which element gets the focus. Call it once, when the app starts. */
export function followFocus(): void {
  document.addEventListener("focusin", ({ target }) => {
    focusedLast = target as Element;
  });
}

/**
 * Returns the element that has the focus, or the one that has lost it by being disabled, such as a
 * busy button. A button may also have lost it to a spinner that covers it. A covered text field
 * leaves it to the button of its form: with the focus, the field would open the phone's keyboard
 * again.
 */
function findFocused(): Element | null {
  const { activeElement } = document;
  if (!isNowhere(activeElement)) return activeElement;
  if (focusedLast?.matches(":disabled, [inert] button")) return focusedLast;
  const submit = focusedLast?.closest("[inert] form")?.querySelector("[type=submit]");
  return submit ?? activeElement;
}

/**
 * Puts an element above everything in its container, or right below `top`, and keeps the keyboard
 * and screen readers out of what is covered. Returns a function that removes the element again.
 */
export function openLayer(el: HTMLElement, container: Element, top?: Element): () => void {
  const layer: Layer = { el, opener: findFocused() };
  // Without this, the browser would search the whole page for a place to show a caret that is
  // covered. A text field keeps its caret, since the user may go on typing: not every layer takes
  // the focus.
  if (!layer.opener?.matches("input, textarea")) getSelection()?.removeAllRanges();
  layers.add(layer);
  if (top) top.after(el);
  else container.prepend(el);
  disableCovered();
  return () => {
    if (!layers.delete(layer)) return;
    const hadFocus = el.contains(document.activeElement) || isNowhere(document.activeElement);
    for (const other of layers) {
      if (el.contains(other.opener)) other.opener = layer.opener;
    }
    el.remove();
    disableCovered();
    if (hadFocus) giveFocusBack(layer.opener);
  };
}

/** Puts a layer above the others again, or right below `top`. */
export function raiseLayer(el: HTMLElement, top?: Element): void {
  if (top) top.after(el);
  else el.parentElement?.prepend(el);
  disableCovered();
  focusLayer(el);
}

/** Moves the focus into a layer. Call it once the layer's content has been rendered. */
export function focusLayer(el: Element): void {
  if (el.closest("[inert]")) return;
  el.querySelector<HTMLElement>("[autofocus], [tabindex='-1']")?.focus();
}

function giveFocusBack(opener: Element | null): void {
  // A busy button can't take the focus yet. The next layer may give it back.
  focusedLast = opener;
  // The page must not scroll back to the opener: what the popup was about may have been scrolled
  // into view.
  if (opener instanceof HTMLElement && !opener.closest("[inert]")) {
    opener.focus({ preventScroll: true });
  }
  if (!isNowhere(document.activeElement)) return;
  const top = document.querySelector(popupLayers.map((layer) => `${layer} > *`).join());
  if (top) focusLayer(top);
}

function isNowhere(focused: Element | null): boolean {
  return !focused || focused === document.body;
}

function disableCovered(): void {
  let isCovered = false;
  for (const popup of popupLayers.flatMap((layer) => [
    ...document.querySelectorAll(`${layer} > *`),
  ])) {
    popup.toggleAttribute("inert", isCovered);
    isCovered = true;
  }
  document.querySelector(screens)?.toggleAttribute("inert", isCovered);
  const isWaiting = document.querySelector(`${screens} .wait`) !== null;
  for (const part of document.querySelectorAll(ownParts)) part.toggleAttribute("inert", isWaiting);
}
