/*
 * Filters the held video events down to the playable clips for the current user. Security clips,
 * recognised by their event code, need only be playable; for others the permissions and the clip's
 * owner count. The user and permissions are read once per call, before the filter runs.
 */
import { sameId } from "@/lib/ids";
import { codes } from "@/services/codes";
import { panelServicePackage } from "@/services/panel_service_package";
import { userManager } from "@/services/user_managment/user_manager";
import { eventsVideoManager } from "./events_video_manager";
import type { HistoryEvent } from "./history_event";

export const isSecurityClip = (event: HistoryEvent) =>
  event.get("EventCodeId") === codes.historyEvents.VideoClipMessageEnded;

/** The clips that the plan and the user's rights leave to be seen. */
export function listClips(): HistoryEvent[] {
  const user = userManager.getCurrentUser();
  const isOwn = (event: HistoryEvent) => sameId(event.get("UserId"), user?.id);
  const seesAll = panelServicePackage.isActionAllowed("ViewAnyVideo");
  const seesComfort = panelServicePackage.isActionAllowed("ComfortVideo");
  return eventsVideoManager.filter(
    (event) =>
      event.get("isPlayable") === true &&
      (isSecurityClip(event) || (seesAll ? seesComfort : isOwn(event))),
  );
}
