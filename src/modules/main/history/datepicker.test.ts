import { expect, onTestFinished, test, vi } from "vitest";
import { filtersService } from "@/services/history/filters_service";
import { panelSettings } from "@/services/hub/panel_settings";
import { takePhoneTo } from "@/testing/phone_zone";
import { visitAddress } from "@/testing/visit_address";

test.each([
  ["the date picker for clips", "datepicker/0"],
  ["the filter of the history", "history/filters"],
])(
  "%s suggests the last month by the hub's clock, even if that clock was unknown at first",
  async (_screen, address) => {
    takePhoneTo("Pacific/Auckland");
    vi.useFakeTimers({ now: new Date("2026-05-04T20:30Z") });
    onTestFinished(() => {
      vi.useRealTimers();
      panelSettings.clear();
    });
    for (const name of ["history", "videos"] as const) filtersService.get(name).clearFilter();
    panelSettings.set({ Value: { OffsetFromUtcInMinutes: 0 } as never });
    const { Screen, options } = (await visitAddress(address)) ?? {};
    // biome-ignore lint/suspicious/noExplicitAny: each address has a screen of its own
    const screen = new (Screen as any)({ ...options?.({}), params: {} });
    const { dates } = filtersService.getActiveFilter();
    expect(dates.attributes).toEqual({ fromDate: "2026-04-04", toDate: "2026-05-04" });
    screen.remove();
    vi.runAllTimers();
  },
);
