import { openPopup, type PopupHandle } from "@/lib/popups";
import { untilNextRoute } from "@/lib/screen_router";
import { whileSessionLasts } from "@/services/session/lifetime";

interface WaitOptions {
  /**
   * For work that must not be left half done: the spinner covers the header and the footer, too,
   * and the back key does nothing.
   */
  mustStay?: boolean;
}

/** What the spinner covers: the element of a screen, or the whole app. */
type Cover = Element | "app" | undefined;

const waits = new Set<WaitOptions>();
let cover: Cover;
let spinner: PopupHandle | undefined;
let isForbidden = () => false;

/** Sets the function that says when no spinner may cover the screen, such as during an alarm. */
export function forbidWaits(when: () => boolean): void {
  isForbidden = when;
}

/**
 * Covers the present screen with the spinner. If several waits overlap, the spinner stays until the
 * last of them has ended. It also closes when the user leaves the screen. Returns a function that
 * ends this wait.
 */
export function beginWait(options: WaitOptions = {}): () => void {
  const wait = { ...options };
  const leave = () => {
    // Runs a little later: if the next screen begins to wait at once, its spinner replaces this one
    // without flickering.
    if (waits.delete(wait)) setTimeout(coverScreen);
  };
  waits.add(wait);
  untilNextRoute().addEventListener("abort", leave, { once: true });
  coverScreen();
  return () => {
    if (waits.delete(wait)) coverScreen();
  };
}

/** Covers the screen while a task runs. If the user leaves the screen, the task goes on. */
export async function withSpinner<T>(run: () => Promise<T>, options?: WaitOptions): Promise<T> {
  const end = beginWait(options);
  try {
    return await run();
  } finally {
    end();
  }
}

/**
 * Covers the present screen, and each one that the user goes to, until the signal is aborted or the
 * user leaves the hub.
 */
export function coverUntil(ended: AbortSignal): void {
  if (ended.aborted) return;
  ended.addEventListener("abort", beginWait(), { once: true });
  const coverNext = whileSessionLasts(() => coverUntil(ended));
  untilNextRoute().addEventListener("abort", () => queueMicrotask(coverNext), { once: true });
}

/**
 * Covers the screen until a save has ended that began during an earlier visit. Changes made before
 * its end would get lost or undo it.
 */
export function waitAgain(saving: Promise<unknown> | undefined): void {
  if (saving) void withSpinner(() => Promise.allSettled([saving]));
}

/** Opens, moves or closes the spinner, as the present waits require. */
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
  // A logout closes the spinner even if some waits haven't ended. The next wait has to open it
  // again.
  opened.whenGone(() => {
    if (spinner === opened) cover = undefined;
  });
}

function findCover(): Cover {
  if (waits.size === 0 || isForbidden()) return undefined;
  return [...waits].some(({ mustStay }) => mustStay) ? "app" : findScreen();
}

/**
 * Returns the element that gets the spinner. In `.js-main-container`, the spinner lies between the
 * header and the footer.
 */
const findScreen = () =>
  document.querySelector(".js-main-container") ??
  document.querySelector(".body-container") ??
  "app";
