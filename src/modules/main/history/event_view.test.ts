import { render } from "lit-html";
import { expect, test } from "vitest";
import { codes } from "@/codes";
import { HistoryEvent } from "@/services/history/history_event";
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
  expect(event.get("visible")).toBe(true);
  const place = document.createElement("div");
  render(
    eventView(event, () => {}),
    place,
  );
  expect(place.querySelector(".red_text")?.textContent).toBe(red);
});

test("the device that told it stands at the corner of the sign, or alone in its place", () => {
  const signsOf = (familyStatusFont: string, familyFont: string) => {
    const place = document.createElement("div");
    const event = new HistoryEvent({ familyStatusFont, familyFont } as never);
    render(
      eventView(event, () => {}),
      place,
    );
    const names = (selector: string) =>
      [...place.querySelectorAll<HTMLElement>(selector)].map(({ dataset }) => dataset.icon);
    return [names(".event-sign > .icon"), names(".event-corner > .icon")];
  };
  expect(signsOf("icon-ic_add green_icon", "icon-ic_hub")).toEqual([
    ["icon-ic_add"],
    ["icon-ic_hub"],
  ]);
  expect(signsOf("", "icon-ic_hub")).toEqual([["icon-ic_hub"], []]);
});
