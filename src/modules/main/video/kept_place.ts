import type { AnyView } from "@/base/view";
import type { ScreenOptions } from "@/lib/screen_router";
import type { EventList } from "@/services/history/event_list";
import type { Id } from "@/wire/reply";

export interface ClipListOptions extends ScreenOptions {
  /** The user comes back from a clip. */
  isReturn: boolean;
}

export const isReturn = (cameFrom = "") => cameFrom.startsWith("video/");

/** Opens a clip from a list, and notes the list's scroll position. */
export function openClip(screen: AnyView, source: EventList, id: Id | null | undefined): void {
  source.lastScrollTopPosition = screen.el.scrollTop;
  location.hash = `#video/${id}`;
}

/** Restores the scroll position after a clip was watched. */
export function returnToPlace(screen: AnyView, source: EventList): void {
  const { isReturn } = screen.options as ClipListOptions;
  if (isReturn) screen.el.scrollTop = source.lastScrollTopPosition;
  source.lastScrollTopPosition = 0;
}

/**
 * Redraws a list. The rows that the user is looking at stay in place, even if there are new ones
 * above. If the first row is among them, the new ones come into view.
 */
export function redrawInPlace({ el }: AnyView, redraw: () => void): void {
  const topOf = (part: Element) => part.getBoundingClientRect().top;
  const rows = [...el.querySelectorAll("li")];
  const row = rows.find((other) => other.getBoundingClientRect().bottom > topOf(el));
  const before = row ? topOf(row) : 0;
  redraw();
  if (row?.isConnected && row !== rows[0]) el.scrollTop += topOf(row) - before;
}
