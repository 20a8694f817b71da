import { expect, test, vi } from "vitest";
import { codes } from "@/codes";
import { eventsManager } from "@/services/history/events_manager";
import { HistoryEvent } from "@/services/history/history_event";
import { userManager } from "@/services/users/user_manager";
import type { EventRecord } from "@/wire/events";
import EventsList from "./events_list";

test.each([
  [["2026-05-04T08:00:00Z"], ["05/04/2026"]],
  [
    ["2026-05-04T08:00:00Z", "2026-05-04T07:00:00Z", "2026-05-03T23:00:00Z"],
    ["05/04/2026", "05/03/2026"],
  ],
])("a history of %j names each day once", (times, expected) => {
  vi.spyOn(console, "log").mockReturnValue();
  const at = (LocalTime: string) =>
    HistoryEvent.read({
      EventCodeId: 510,
      Header: { LocalTime, DeviceLabel: "Door" },
    } as EventRecord);
  eventsManager.reset(times.map(at));
  const screen = new EventsList({ isReturn: false }).render();
  const days = Array.from(screen.el.querySelectorAll("li h2"), (day) => day.textContent);
  expect(days).toEqual(expected);
  screen.remove();
  eventsManager.reset([]);
});

test.each([
  [true, "#video/7"],
  [false, "#history"],
])("a user whose right to watch recorded video is %s gets to %s", (mayWatch, address) => {
  vi.spyOn(userManager, "canCurrentUserSeeComfortVideo").mockReturnValue(mayWatch);
  const clip = HistoryEvent.read({
    EventCodeId: codes.historyEvents.RuleVideoClipMessageEnded,
    ImageGroupId: 7,
    Header: { LocalTime: "2026-05-04T08:00:00Z" },
  } as EventRecord);
  eventsManager.reset([clip]);
  location.hash = "#history";
  const screen = new EventsList({ isReturn: false }).render();
  const play = screen.find(".play-button");
  expect(play?.classList.contains("disabled_new")).toBe(!mayWatch);
  play?.click();
  expect(location.hash).toBe(address);
  screen.remove();
  eventsManager.reset([]);
});
