/*
 * Checks which history events are drawn with red text, and with what words. Each case goes the
 * whole way from a raw record through HistoryEvent to the rendered element.
 */
import { render } from "lit-html";
import { expect, test } from "vitest";
import { codes } from "@/services/codes";
import { HistoryEvent } from "@/services/events/history_event";
import type { EventRecord } from "@/wire/events";
import { eventView } from "./event_view";

const { historyEvents } = codes;

test.each([
  ["ServicePackageCancelled", "Service package canceled"],
  ["ServiceModeExpired", "Expired"],
  ["ServicePackageRenewed", undefined],
  ["SecurityDeviceDeleted", undefined],
] as const)("%s stands out in red: %s", (kind, red) => {
  const event = HistoryEvent.read({
    EventCodeId: historyEvents[kind],
    AdditionalData: JSON.stringify({ ServicePackageName: "Basic" }),
    Header: { LocalTime: "2026-05-04T08:00:00Z", DeviceType: 0 },
  } as EventRecord);
  // Makes sure that a case without red text isn't merely an event that is hidden.
  expect(event.get("visible")).toBe(true);
  const place = document.createElement("div");
  render(
    eventView(event, () => {}),
    place,
  );
  // If there is no red element this yields undefined, which is what two of the cases expect.
  expect(place.querySelector(".red_text")?.textContent).toBe(red);
});
