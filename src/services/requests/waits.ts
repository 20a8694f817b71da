import { openPopup, type PopupHandle } from "@/lib/popups";
import { untilNextRoute } from "@/lib/screen_router";

interface WaitOptions {
  /** For what must not be left half done: covers header and footer, too, and holds the back key. */
  mustStay?: boolean;
}

/** A screen with its frame, or header and footer, too. */
type Cover = Element | "app" | undefined;

const waits = new Set<WaitOptions>();
let cover: Cover;
let spinner: PopupHandle | undefined;
let isForbidden = () => false;

/** Who knows of alarms says when nothing may lie over the screen. */
export function forbidWaits(when: () => boolean): void {
  isForbidden = when;
}

/**
 * Covers the screen on show with the spinner. What runs may overlap: it stays until the last that
 * wants it has ended, and goes with the screen. Gives the way to end it.
 */
export function beginWait(options: WaitOptions = {}): () => void {
  const wait = { ...options };
  const leave = () => {
    // What waits for the next screen takes over: the spinner doesn't blink.
    if (waits.delete(wait)) setTimeout(coverScreen);
  };
  waits.add(wait);
  untilNextRoute().addEventListener("abort", leave, { once: true });
  coverScreen();
  return () => {
    if (waits.delete(wait)) coverScreen();
  };
}

/** Covers the screen while something runs. It runs on when the user leaves. */
export async function withSpinner<T>(run: () => Promise<T>, options?: WaitOptions): Promise<T> {
  const end = beginWait(options);
  try {
    return await run();
  } finally {
    end();
  }
}

/**
 * Covers the screen until a save has ended that an earlier visit began: what is changed meanwhile would
 * get lost, or undo it.
 */
export function waitAgain(saving: Promise<unknown> | undefined): void {
  if (saving) void withSpinner(() => Promise.allSettled([saving]));
}

/** Shows the spinner where it belongs now. */
export function coverScreen(): void {
  const next = findCover();
  if (next === cover) return;
  cover = next;
  spinner?.close();
  spinner = undefined;
  if (!next) return;
  const opened = openPopup("spinner", undefined, undefined, {
    preventClose: true,
    container: next === "app" ? undefined : next,
  });
  spinner = opened;
  // The end of a session takes it away, whoever still waits.
  opened.whenGone(() => {
    if (spinner === opened) cover = undefined;
  });
}

function findCover(): Cover {
  if (waits.size === 0 || isForbidden()) return undefined;
  return [...waits].some(({ mustStay }) => mustStay) ? "app" : findScreen();
}

/** Below the header, where there is one. */
const findScreen = () =>
  document.querySelector(".js-main-container") ??
  document.querySelector(".body-container") ??
  "app";
