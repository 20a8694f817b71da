import { expect, test, vi } from "vitest";
import { codes } from "@/codes";
import { eventsManager } from "@/services/history/events_manager";
import { HistoryEvent } from "@/services/history/history_event";
import { userManager } from "@/services/users/user_manager";
import type { EventRecord } from "@/wire/events";
import EventsList from "./events_list";

test.each([
  ["a single event in the history has its date above it", ["2026-05-04T08:00:00Z"], ["05/04/2026"]],
  [
    "events of the same day share one date above them in the history",
    ["2026-05-04T08:00:00Z", "2026-05-04T07:00:00Z", "2026-05-03T23:00:00Z"],
    ["05/04/2026", "05/03/2026"],
  ],
])("%s", (_name, times, expected) => {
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
  ["a clip in the history opens if the user may watch recorded video", true, "#video/7"],
  [
    "a clip in the history stays closed if the user may not watch recorded video",
    false,
    "#history",
  ],
])("%s", (_name, mayWatch, address) => {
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
