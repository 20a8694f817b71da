import type { AnyView } from "@/base/view";
import type { ScreenOptions } from "@/lib/screen_router";
import type { EventList } from "@/services/history/event_list";
import type { Id } from "@/wire/reply";

export interface ClipListOptions extends ScreenOptions {
  /** The user comes back from a clip. */
  isReturn: boolean;
}

export const isReturn = (cameFrom = "") => cameFrom.startsWith("video/");

/** Returns how far below the screen's top edge a row begins. */
const topOf = (row: Element, { el }: AnyView) =>
  row.getBoundingClientRect().top - el.getBoundingClientRect().top;

const rowsOf = ({ el }: AnyView) => [...el.querySelectorAll("li")];

/** Returns the first row that the user sees, unless it is the first of the list. */
function firstInView(screen: AnyView): HTMLElement | undefined {
  const rows = rowsOf(screen);
  const top = screen.el.getBoundingClientRect().top;
  const row = rows.find((other) => other.getBoundingClientRect().bottom > top);
  return row === rows[0] ? undefined : row;
}

const rowOfClip = (screen: AnyView, id: Id | null | undefined) =>
  rowsOf(screen).find((row) => row.dataset.clip === String(id));

/** Opens a clip from a list, and notes the list's scroll position and where the clip's row is. */
export function openClip(screen: AnyView, source: EventList, id: Id | null | undefined): void {
  const row = firstInView(screen) && rowOfClip(screen, id);
  source.lastScrollTopPosition = screen.el.scrollTop;
  source.lastClip = row && { id, top: topOf(row, screen) };
  location.hash = `#video/${id}`;
}

/**
 * Restores the scroll position after a clip was watched. If there are new events above the clip,
 * its row stays in place.
 */
export function returnToPlace(screen: AnyView, source: EventList): void {
  const { isReturn } = screen.options as ClipListOptions;
  const { lastClip } = source;
  if (isReturn) {
    screen.el.scrollTop = source.lastScrollTopPosition;
    const row = lastClip && rowOfClip(screen, lastClip.id);
    if (row) screen.el.scrollTop += topOf(row, screen) - lastClip.top;
  }
  source.lastScrollTopPosition = 0;
  source.lastClip = undefined;
}

/**
 * Redraws a list. The rows that the user is looking at stay in place, even if there are new ones
 * above. If the first row is among them, the new ones come into view.
 */
export function redrawInPlace(screen: AnyView, redraw: () => void): void {
  const row = firstInView(screen);
  const before = row ? topOf(row, screen) : 0;
  redraw();
  if (row?.isConnected) screen.el.scrollTop += topOf(row, screen) - before;
}
