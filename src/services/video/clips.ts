import { sameId } from "@/lib/ids";
import { eventsManager } from "@/services/history/events_manager";
import type { HistoryEvent } from "@/services/history/history_event";
import type { Id } from "@/wire/reply";
import { eventsVideoManager } from "./events_video_manager";

/** Finds the event of a recorded clip in the lists from which it can be opened. */
export function findClip(id: Id | undefined): HistoryEvent | undefined {
  return [...eventsVideoManager.models, ...eventsManager.models].find((event) =>
    sameId(event.get("ImageGroupId"), id),
  );
}

/** Loads the list of clips if this one is in no list yet, as after a reload of the page. */
export async function recoverClip(id: Id | undefined): Promise<void> {
  if (findClip(id)) return;
  eventsVideoManager.setPkId(0);
  await eventsVideoManager.recoverData({ spinner: true });
}
