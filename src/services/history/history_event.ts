import Backbone from "backbone";
import { codes } from "@/codes";
import { panelServicePackage } from "@/services/plan/panel_service_package";
import { userManager } from "@/services/users/user_manager";
import type { EventRecord } from "@/wire/events";
import { describeEvent, type EventRow } from "./event_row";

interface EventFields extends EventRecord, EventRow {
  /**
   * Whether the plan or the user's rights forbid watching the clip. Then the play button is dimmed.
   */
  isPlayDisabled: boolean;
}

/** An entry of the hub's history with what its row shows. */
export class HistoryEvent extends Backbone.Model<EventFields> {
  static read(record: EventRecord): HistoryEvent {
    const fields = { ...record, ...describeEvent(record) };
    return new HistoryEvent({ ...fields, isPlayDisabled: isPlayDisabled(record) });
  }
}

function isPlayDisabled({ Header }: EventRecord): boolean {
  const isHubCamera = Header?.DeviceType === codes.deviceTypes.PhotoPir;
  return (
    !userManager.canCurrentUserSeeComfortVideo() ||
    (isHubCamera && !panelServicePackage.isActionAllowed("ComfortVideo"))
  );
}
