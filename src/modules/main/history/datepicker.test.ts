/*
 * Opens the screens by their addresses and checks which days the active filter then holds. The
 * clock is faked because today and the month before it derive from it. The filters belong to a
 * shared service, so each case clears them before it opens a screen.
 */
import { expect, onTestFinished, test, vi } from "vitest";
import type { AnyView } from "@/base/view";
import { filtersService } from "@/services/history/filters_service";
import { panelSettings } from "@/services/hub/panel_settings";
import { takePhoneTo } from "@/testing/phone_zone";
import { visitAddress } from "@/testing/visit_address";

/**
 * The options are made before the constructor runs, because making them sets the active filter
 * that the view then reads.
 */
async function open(address: string): Promise<AnyView> {
  const { Screen, options } = (await visitAddress(address)) ?? {};
  // biome-ignore lint/suspicious/noExplicitAny: each address has a screen of its own
  return new (Screen as any)({ ...options?.({}), params: {} });
}

function days() {
  const filter = filtersService.getActiveFilter();
  return [filter.getDate("fromDate"), filter.getDate("toDate")];
}

test.each([
  ["the date picker for clips", "datepicker/0"],
  ["the filter of the history", "history/filters"],
])(
  "%s suggests the last month by the hub's clock, even if that clock was unknown at first",
  async (_screen, address) => {
    takePhoneTo("Pacific/Auckland");
    // In Auckland this is already 08:30 on 5 May, so the phone and a hub at offset 0 disagree
    // about the day.
    vi.useFakeTimers({ now: new Date("2026-05-04T20:30Z") });
    onTestFinished(() => {
      vi.useRealTimers();
      panelSettings.clear();
    });
    for (const name of ["history", "videos"] as const) filtersService.get(name).clearFilter();
    // Set only after the filters were cleared, so the expected days show that the hub's clock
    // counts even when it becomes known late.
    panelSettings.set({ Value: { OffsetFromUtcInMinutes: 0 } as never });
    const screen = await open(address);
    expect(days()).toEqual(["2026-04-04", "2026-05-04"]);
    screen.remove();
    vi.runAllTimers();
  },
);

test.each([
  ["nothing", {}, ["2026-04-05", "2026-05-05"]],
  ["another first day", { start: "2026-05-05" }, ["2026-05-05", "2026-05-05"]],
  ["an earlier last day", { end: "2026-05-03" }, ["2026-04-04", "2026-05-03"]],
])(
  'if midnight passes before "OK" and the user has chosen %s, what was today still means today',
  async (_choice, choice, expected) => {
    vi.useFakeTimers({ now: new Date("2026-05-04T23:50") });
    onTestFinished(() => void vi.useRealTimers());
    filtersService.get("videos").clearFilter();
    const screen = (await open("datepicker/0")).render();
    for (const [field, day] of Object.entries(choice)) {
      const input = screen.find<HTMLInputElement>(`#filter_${field}_date`);
      if (input) input.value = day;
    }
    // Twenty minutes later it is 5 May. An untouched last day moves from 2026-05-04 to 2026-05-05
    // and takes the first day along to 2026-04-05, but a chosen 2026-05-03 stays, as it never
    // meant today.
    vi.setSystemTime(new Date("2026-05-05T00:10"));
    // The template puts the accept button last, after the cancel button.
    [...screen.el.querySelectorAll("button")].at(-1)?.click();
    expect(days()).toEqual(expected);
    expect(filtersService.getActiveFilter().isFilterEnabled()).toBe(true);
    screen.remove();
    vi.runAllTimers();
  },
);
