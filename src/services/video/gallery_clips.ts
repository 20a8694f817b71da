/*
 * Narrows the shared list of camera clips to those that may be shown. Playable alarm clips pass
 * whatever the plan restricts, while other clips depend on the plan's actions and on whose they
 * are.
 */
import { codes } from "@/codes";
import { sameId } from "@/lib/ids";
import type { HistoryEvent } from "@/services/history/history_event";
import { panelServicePackage } from "@/services/plan/panel_service_package";
import { userManager } from "@/services/users/user_manager";
import { eventsVideoManager } from "./events_video_manager";

export const isSecurityClip = (event: HistoryEvent) =>
  event.get("EventCodeId") === codes.historyEvents.VideoClipMessageEnded;

/** Returns the clips that the service plan and the user's rights allow the user to see. */
export function listClips(): HistoryEvent[] {
  const user = userManager.getCurrentUser();
  const isOwn = (event: HistoryEvent) => sameId(event.get("UserId"), user?.id);
  const seesAll = panelServicePackage.isActionAllowed("ViewAnyVideo");
  const seesComfort = panelServicePackage.isActionAllowed("ComfortVideo");
  // With user 1 logged in, a clip of user 2 that isn't an alarm passes only if both actions are
  // allowed. Without `ViewAnyVideo` the owner decides.
  return eventsVideoManager.filter(
    (event) =>
      event.get("isPlayable") === true &&
      (isSecurityClip(event) || (seesAll ? seesComfort : isOwn(event))),
  );
}
