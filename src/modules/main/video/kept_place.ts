import type { AnyView } from "@/base/view";
import type { EventList } from "@/services/events/event_list";
import { appState } from "@/services/navigation/app_state";

/** Opens a clip from a list, which notes where it stood. */
export function openClip(screen: AnyView, source: EventList, id: unknown): void {
  source.lastScrollTopPosition = screen.el.scrollTop;
  location.hash = `#video/${id}`;
}

export const comesFromClip = () => appState.getLastPage()?.startsWith("video/") ?? false;

/** Who comes back from a clip finds the list where he left it. */
export function returnToPlace(screen: AnyView, source: EventList): void {
  if (comesFromClip()) screen.el.scrollTop = source.lastScrollTopPosition;
  source.lastScrollTopPosition = 0;
}
