/*
 * Checks when a filter's devices and days take effect: choices stay pending until `takeSnapshot`,
 * and `restoreSnapshot` drops them. The filter is shared, so it is cleared before each test, after
 * the clock has been set, because its days depend on today.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { endHub } from "@/services/session/lifetime";
import { filtersService } from "./filters_service";

const filter = filtersService.get("history");
const door = { serialNumber: "A1", id: 1, type: 2, pkId: 57 };
/**
 * Its id is a text and the door's is a number. Both must work.
 */
const window = { serialNumber: "A2", id: 1, type: 1, pkId: "58" };

const days = () => [filter.getDate("fromDate"), filter.getDate("toDate")];

beforeEach(() => {
  vi.useFakeTimers({ now: new Date("2026-03-31T12:00:00") });
  filter.clearFilter();
});
afterEach(() => vi.useRealTimers());

test("a filter is applied only after the user has accepted it, and includes the whole last day", () => {
  filter.toggleFilter(door);
  filter.toggleFilter(window);
  expect(filter.serialize()).toEqual({});
  filter.takeSnapshot();
  filter.setFilterEnabled();
  // The request names the day after the last one, so that 31 March is included whole. `getDate`
  // still gives 31 March.
  expect(filter.serialize()).toEqual({
    deviceNameList: "57,58",
    fromDate: "2026-03-01",
    toDate: "2026-04-01",
  });
  expect(days()).toEqual(["2026-03-01", "2026-03-31"]);
  filter.toggleFilter(door);
  filter.toggleFilter(window);
  filter.setFromDate("2026-03-05");
  expect(filter.serialize()).toMatchObject({ deviceNameList: "57,58", fromDate: "2026-03-01" });
  filter.takeSnapshot();
  // Both devices were toggled back, and now that is accepted too.
  expect(filter.serialize()).not.toHaveProperty("deviceNameList");
});

test("if the user leaves a filter without accepting the changes, the earlier devices and days apply again", () => {
  filter.toggleFilter(door);
  filter.takeSnapshot();
  expect(filter.hasBeenModified()).toBe(true);
  filter.toggleFilter(door);
  filter.toggleFilter(window);
  filter.setFromDate("2026-03-05");
  filter.setToDate(new Date("2026-03-07T23:30:00"));
  expect(days()).toEqual(["2026-03-05", "2026-03-07"]);
  expect(filter.getDate("fromDate", 2)).toBe("03/05/2026");
  filter.restoreSnapshot();
  expect(filter.isFiltered(door)).toBe(true);
  expect(filter.isFiltered(window)).toBe(false);
  expect(days()).toEqual(["2026-03-01", "2026-03-31"]);

  filter.clearFilter();
  expect(filter.hasBeenModified()).toBe(false);
  // A new day alone doesn't count as a change by the user.
  vi.setSystemTime(new Date("2026-04-01T12:00:00"));
  expect(filter.hasBeenModified()).toBe(false);
});

test("a last day that was today goes on with the calendar, and an earlier one stays", () => {
  const accept = () => {
    filter.takeSnapshot();
    filter.setFilterEnabled();
  };
  // This is today, so the last day moves along with the clock, and the first stays 30 days before
  // it.
  filter.setToDate("2026-03-31");
  accept();
  vi.setSystemTime(new Date("2026-04-02T12:00:00"));
  expect(days()).toEqual(["2026-03-03", "2026-04-02"]);
  expect(filter.serialize()).toEqual({ fromDate: "2026-03-03", toDate: "2026-04-03" });

  // This is yesterday by now, so both days stay fixed.
  filter.setToDate("2026-04-01");
  accept();
  vi.setSystemTime(new Date("2026-04-03T12:00:00"));
  expect(filter.serialize()).toEqual({ fromDate: "2026-03-02", toDate: "2026-04-02" });
});

test("a hub switch empties the filter", () => {
  filter.toggleFilter(door);
  endHub();
  expect(filter.entries).toEqual([]);
});
