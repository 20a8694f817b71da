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

const bottomOf = (part: Element) => part.getBoundingClientRect().bottom;

const rowsOf = ({ el }: AnyView) => [...el.querySelectorAll("li")];

/** Returns the rows from the first one that the user sees. None if that is the first of the list. */
function rowsFromView(screen: AnyView): HTMLElement[] {
  const rows = rowsOf(screen);
  const { top } = screen.el.getBoundingClientRect();
  const index = rows.findIndex((row) => bottomOf(row) > top);
  return index > 0 ? rows.slice(index) : [];
}

const indexOfClip = (rows: readonly HTMLElement[], id: Id | null | undefined) =>
  rows.findIndex((row) => row.dataset.clip === String(id));

/** Opens a clip from a list, and notes the list's scroll position and the clip's place in it. */
export function openClip(screen: AnyView, source: EventList, id: Id | null | undefined): void {
  const isAtTop = rowsFromView(screen).length === 0;
  source.lastScrollTopPosition = screen.el.scrollTop;
  source.lastClip = isAtTop ? undefined : { id, index: indexOfClip(rowsOf(screen), id) };
  location.hash = `#video/${id}`;
}

/**
 * Restores the scroll position after a clip was watched, and adds the height of new rows above the
 * clip. The place of the clip's own row wouldn't do: while the phone still lies on its side, the rows
 * above it are lower than before and after.
 */
export function returnToPlace(screen: AnyView, source: EventList): void {
  const { isReturn } = screen.options as ClipListOptions;
  const { lastClip } = source;
  if (isReturn) {
    screen.el.scrollTop = source.lastScrollTopPosition;
    const rows = rowsOf(screen);
    const added = lastClip ? indexOfClip(rows, lastClip.id) - lastClip.index : 0;
    const [first, last] = [rows[0], rows[added]];
    // Compares their lower edges, since the first row also contains the day.
    if (first && last) screen.el.scrollTop += bottomOf(last) - bottomOf(first);
  }
  source.lastScrollTopPosition = 0;
  source.lastClip = undefined;
}

/**
 * Redraws a list. The rows that the user is looking at stay in place, even if there are new ones
 * above. If the first row is among them, the new ones come into view.
 */
export function redrawInPlace(screen: AnyView, redraw: () => void): void {
  const before = rowsFromView(screen).map((row) => ({ row, top: topOf(row, screen) }));
  redraw();
  // An event that has changed gets a new row.
  const kept = before.find(({ row }) => row.isConnected);
  if (kept) screen.el.scrollTop += topOf(kept.row, screen) - kept.top;
}
