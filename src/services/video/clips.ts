import { sameId } from "@/lib/ids";
import { eventsManager } from "@/services/history/events_manager";
import type { HistoryEvent } from "@/services/history/history_event";
import type { Id } from "@/wire/reply";
import { eventsVideoManager } from "./events_video_manager";

/** The event that a recorded clip belongs to, from the lists that lead to it. */
export function findClip(id: Id | undefined): HistoryEvent | undefined {
  return [...eventsVideoManager.models, ...eventsManager.models].find((event) =>
    sameId(event.get("ImageGroupId"), id),
  );
}

/** After a reload of the page nothing has led to the clip: the lists have yet to come. */
export async function recoverClip(id: Id | undefined): Promise<void> {
  if (findClip(id)) return;
  eventsVideoManager.setPkId(0);
  await eventsVideoManager.recoverData({ spinner: true });
}
