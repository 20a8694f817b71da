/*
 * Fills the shared clip list with five events and checks which of them `listClips` lets through.
 * Each case sets the plan's restricted actions and the current user first, since `listClips` reads
 * both anew with each call. The device label serves as the name of a clip, so the expected arrays
 * also fix the order.
 */
import { expect, test, vi } from "vitest";
import { HistoryEvent } from "@/services/history/history_event";
import { panelServicePackage } from "@/services/plan/panel_service_package";
import { userManager } from "@/services/users/user_manager";
import type { EventRecord } from "@/wire/events";
import type { UserRecord } from "@/wire/users";
import { eventsVideoManager } from "./events_video_manager";
import { listClips } from "./gallery_clips";

const clip = (name: string, EventCodeId: number, UserId: number, UserName = "") =>
  HistoryEvent.read({
    EventCodeId,
    UserId,
    UserName,
    ImageGroupId: 1,
    AdditionalData: null,
    Header: { DeviceLabel: name, DeviceType: 38, LocalTime: "2026-05-02T23:30:00Z" },
  } as EventRecord);

test.each<[string, Record<string, string>, { id: number } | undefined, string[]]>([
  [
    "all clips except those of deleted users",
    {},
    { id: 1 },
    ["own", "alarm", "other's", "by rule"],
  ],
  [
    "only alarms if the plan doesn't include other videos",
    { ComfortVideo: "" },
    { id: 1 },
    ["alarm"],
  ],
  [
    "only alarms and the user's own clips if the plan doesn't include clips of other users",
    { ViewAnyVideo: "" },
    { id: 1 },
    ["own", "alarm"],
  ],
  [
    "only alarms until a poll has returned the logged-in user's record",
    { ViewAnyVideo: "" },
    undefined,
    ["alarm"],
  ],
])("the gallery shows %s", (_title, userRestrictedActions, user, names) => {
  panelServicePackage.set({ userRestrictedActions });
  vi.spyOn(userManager, "getCurrentUser").mockReturnValue(user as UserRecord | undefined);
  // The clips of user 0 belong to nobody who can log in here: "by rule" is missing when
  // `ViewAnyVideo` is restricted, even while the current user is undefined. The last clip is
  // expected in no case, because its `UserName` marks a deleted user.
  eventsVideoManager.reset([
    clip("own", 411, 1),
    clip("alarm", 412, 0),
    clip("other's", 411, 2),
    clip("by rule", 418, 0),
    clip("of a deleted user", 411, 3, "{deleted_user}3"),
  ]);
  expect(listClips().map((event) => event.get("Header")?.DeviceLabel)).toEqual(names);
});
