/*
 * Fills the shared eventsManager with made-up events, renders the list and checks its dates, its
 * clip button and the reuse of its rows. Because the manager is shared, each test removes its
 * screen and then empties the manager for the next one.
 */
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
  // A heading appears only where the date differs from the row above, so three events on two days
  // give two headings.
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
  // Set beforehand, so that a refused tap can be recognised by an address that hasn't changed.
  location.hash = "#history";
  const screen = new EventsList({ isReturn: false }).render();
  const play = screen.find(".play-button");
  // Without the right the button is still drawn and still takes the tap, so the class and the
  // address are checked separately.
  expect(play?.classList.contains("disabled_new")).toBe(!mayWatch);
  play?.click();
  expect(location.hash).toBe(address);
  screen.remove();
  eventsManager.reset([]);
});

test("each row of the history stays with its event when newer ones come above, even if two events are the same", () => {
  const read = (codes: number[]) =>
    codes.map((EventCodeId) =>
      HistoryEvent.read({
        EventCodeId,
        Header: { LocalTime: "2026-05-04T08:00:00Z", DeviceLabel: "Door" },
      } as EventRecord),
    );
  eventsManager.reset(read([510, 511, 511]));
  const screen = new EventsList({ isReturn: false }).render();
  const rows = () => [...screen.el.querySelectorAll("li .row")];
  const before = rows();
  // The last three events repeat the old list, and the two above them are new. As 511 and 510 now
  // both occur more than once with the same time and device, their content alone can't tell the
  // rows apart.
  eventsManager.reset(read([511, 510, 510, 511, 511]));
  screen.render();
  expect(rows()).toHaveLength(5);
  // Compares the elements themselves, not their text: the three old rows must still be in the
  // page, and just two may be new.
  expect(rows().filter((row) => before.includes(row))).toHaveLength(3);
  screen.remove();
  eventsManager.reset([]);
});
