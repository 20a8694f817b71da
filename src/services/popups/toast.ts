import { whenHubEnds } from "@/services/session/lifetime";

declare module "@/base/bus" {
  interface Topics {
    openToast: Toast;
  }
}

type Toast =
  | string
  | {
      message: string;
      /** In milliseconds. */
      duration?: number;
    };

const shownFor = 4000;
const fadesFor = 1000;

let timer: ReturnType<typeof setTimeout> | undefined;
let stopFollowing = () => {};

/** Shows a line of text for a moment. A new toast replaces the present one at once. */
export function showToast(toast: Toast): void {
  const el = document.querySelector<HTMLElement>(".general-toast-element");
  if (!el) return;
  const { message, duration = shownFor } = typeof toast === "string" ? { message: toast } : toast;
  clearTimeout(timer);
  stopFollowing();
  el.classList.remove("is-hidden", "is-leaving");
  el.textContent = message;
  follow(el);
  timer = setTimeout(() => {
    el.classList.add("is-leaving");
    timer = setTimeout(() => hide(el), fadesFor);
  }, duration);
}

/**
 * Keeps the toast off the buttons as long as it is shown: the screen may change, and the phone may
 * be turned.
 */
function follow(el: HTMLElement): void {
  const place = () => keepOffButtons(el);
  place();
  const watch = setInterval(place, 200);
  window.addEventListener("resize", place);
  stopFollowing = () => {
    clearInterval(watch);
    window.removeEventListener("resize", place);
  };
}

function hide(el: Element | null): void {
  clearTimeout(timer);
  stopFollowing();
  el?.classList.add("is-hidden");
}

// Otherwise "Front door locked" would seem to be about the next house.
whenHubEnds(() => hide(document.querySelector(".general-toast-element")));

/**
 * The buttons that a toast must not cover. Rows of lists aren't among them, since they fill whole
 * screens.
 */
const buttons = ".button, .arm-control, .either-side, .pin-key, .tab, .player-bar .icon-button";
const gap = 12;

/** Moves the toast up until it covers none of the buttons, if there is room. */
function keepOffButtons(el: HTMLElement): void {
  const { offsetTop: place, offsetLeft: left, offsetWidth, offsetHeight: height } = el;
  const below = [...document.querySelectorAll(buttons)]
    .map((button) => button.getBoundingClientRect())
    .filter((rect) => rect.width > 0 && rect.left < left + offsetWidth && rect.right > left)
    .sort((one, other) => other.bottom - one.bottom);
  let top = place;
  for (const rect of below) {
    if (rect.top < top + height && rect.bottom > top) top = rect.top - gap - height;
  }
  const edge = Number.parseFloat(getComputedStyle(el).getPropertyValue("--safe-top")) || 0;
  el.style.setProperty("--lift", `${top > edge ? top - place : 0}px`);
}
