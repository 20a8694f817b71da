/*
 * Renders single rows of the history into a detached element and inspects the result. The first
 * test reads events from records, so that the icons chosen for an event code and the rule for red
 * text are checked together. The second sets the icon attributes directly, to compare an event
 * that has its own icon with one that hasn't.
 */
import { render } from "lit-html";
import { expect, test } from "vitest";
import { codes } from "@/codes";
import { HistoryEvent } from "@/services/history/history_event";
import type { EventRecord } from "@/wire/events";
import { eventView } from "./event_view";

const { historyEvents } = codes;

test.each([
  ["a canceled plan is shown in red", "ServicePackageCancelled", "Service package canceled"],
  ["the end of the service mode is shown in red", "ServiceModeExpired", "Expired"],
  ["a renewed plan isn't shown in red", "ServicePackageRenewed", undefined],
  ["a deleted device isn't shown in red", "SecurityDeviceDeleted", undefined],
] as const)("in the history, %s", (_name, kind, red) => {
  const event = HistoryEvent.read({
    EventCodeId: historyEvents[kind],
    AdditionalData: JSON.stringify({ ServicePackageName: "Basic" }),
    Header: { LocalTime: "2026-05-04T08:00:00Z", DeviceType: 0 },
  } as EventRecord);
  // The list leaves out events that aren't visible, so the colour matters only if this holds.
  expect(event.get("visible")).toBe(true);
  const place = document.createElement("div");
  render(
    eventView(event, () => {}),
    place,
  );
  // Without a red element the optional chaining gives undefined, so the same line also checks that
  // nothing is red.
  expect(place.querySelector(".red_text")?.textContent).toBe(red);
});

test("in the history, a device's icon is at the corner of the event's icon, or alone if the event has no icon", () => {
  const signsOf = (familyStatusFont: string, familyFont: string) => {
    const place = document.createElement("div");
    const event = new HistoryEvent({ familyStatusFont, familyFont } as never);
    render(
      eventView(event, () => {}),
      place,
    );
    // The selectors use direct children, which keeps the icon in the corner from being counted as
    // the main one.
    const names = (selector: string) =>
      [...place.querySelectorAll<HTMLElement>(selector)].map(({ dataset }) => dataset.icon);
    return { main: names(".event-sign > .icon"), corner: names(".event-corner > .icon") };
  };
  expect(signsOf("icon-ic_add green_icon", "icon-ic_hub")).toEqual({
    main: ["icon-ic_add"],
    corner: ["icon-ic_hub"],
  });
  expect(signsOf("", "icon-ic_hub")).toEqual({ main: ["icon-ic_hub"], corner: [] });
});
