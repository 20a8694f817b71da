import { expect, test, vi } from "vitest";
import { eventsManager } from "@/services/history/events_manager";
import { HistoryEvent } from "@/services/history/history_event";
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
