/*
 * Checks the address tables behind the login. Samples written by hand pin down which pattern an
 * address finds and which parameters it gives. The remaining tests walk through all tables and
 * through the source text of this folder, so new rows and links are covered without a change here.
 */
import { expect, test } from "vitest";
import type { Params } from "@/lib/screen_router";
import { findPlace, readParams, subjects } from "./addresses";

test.each<[address: string, pattern: string, params?: Params]>([
  ["dashboard", "dashboard"],
  ["settings/pincode?from=menu", "settings/pincode"],
  ["rules/create", "rules/create"],
  ["rules/7", "rules/:id", { id: "7" }],
  ["rules/7/triggers/select", "rules/:id/triggers/select", { id: "7" }],
  [
    "rules/7/triggers/schedule",
    "rules/:id/triggers/:section",
    {
      id: "7",
      section: "schedule",
    },
  ],
  ["rules/7/actions/devices/c12", "rules/:id/actions/devices/c12", { id: "7" }],
  ["rules/7/actions/devices/c3", "rules/:id/actions/devices/:type", { id: "7", type: "c3" }],
  [
    "rules/7/actions/devices/c8/12",
    "rules/:id/actions/devices/c8(/:device)",
    { id: "7", device: "12" },
  ],
  [
    "rules/7/actions/2/devices/c4/40/116",
    "rules/:id/actions(/:at)/devices/:type/:device/:deviceType",
    { id: "7", at: "2", type: "c4", device: "40", deviceType: "116" },
  ],
  [
    "rules/7/actions/devices/c15/40/116/3",
    "rules/:id/actions(/:at)/devices/:type/:device/:deviceType/:bulb",
    { id: "7", at: undefined, type: "c15", device: "40", deviceType: "116", bulb: "3" },
  ],
  ["videos", "videos(/:section)", { section: undefined }],
  ["videos/filters", "videos/filters"],
  ["videos/gallery", "videos(/:section)", { section: "gallery" }],
  ["controls/add&noAnim", "controls/add&:option", { option: "noAnim" }],
  ["controls&noAnim", "controls&:option", { option: "noAnim" }],
  ["tagList&5", "tagList&:userId", { userId: "5" }],
  ["tagList/5", "tagList/:id", { id: "5" }],
])("the address %s matches the pattern %s", (address, pattern, params = {}) => {
  expect(findPlace(address)).toMatchObject({ pattern, params });
});

// The final `%A` of the second id lacks a digit, so `decodeURIComponent` throws and the id is
// handed on as it was written.
test.each([
  ["is decoded", "Front%20door", "Front door"],
  ["stays unchanged if it can't be decoded", "%E0%A4%A", "%E0%A4%A"],
])("an id in an address %s", (_name, written, id) => {
  const place = { pattern: "controls/device/:id", params: { id } };
  expect(findPlace(`controls/device/${written}`)).toMatchObject(place);
});

// The last sample shows that a slash at the end isn't ignored: `dashboard` is an address,
// `dashboard/` is none.
test.each(["", "nowhere/at/all", "settings/of/yesteryear", "dashboard/"])(
  "no screen has the address '%s'",
  (address) => {
    expect(findPlace(address)).toBeUndefined();
  },
);

/**
 * Makes a sample address by dropping the brackets, but not what they hold, and by writing x for
 * each parameter: `rules/:id/actions(/:at)/devices/:type` becomes `rules/x/actions/x/devices/x`.
 * Optional parts are thus tested only as present.
 */
const fill = (pattern: string) => pattern.replace(/[()]/g, "").replace(/:\w+/g, "x");

test("no pattern of addresses is hidden by an earlier pattern, or by one in the table of another folder", () => {
  for (const pattern of subjects.flatMap(Object.keys)) {
    const address = fill(pattern);
    expect(findPlace(address)?.pattern, address).toBe(pattern);
    const isThere = (other: string) => readParams(other, address);
    // Inside one table an earlier row may win over a later one, which the check above covers.
    // Between tables no overlap is accepted at all, since their order isn't meant to matter.
    const found = subjects.filter((subject) => Object.keys(subject).some(isThere));
    expect(found, address).toHaveLength(1);
  }
});

test("every back arrow leads to a screen that exists", () => {
  for (const row of subjects.flatMap(Object.values)) {
    // Rows that are functions have no `back` to look at and are passed over.
    if ("back" in row && row.back) expect(findPlace(fill(row.back)), row.back).toBeDefined();
  }
});

test("every link leads to a screen that exists", () => {
  // The files are read as text and not run. Tests are left out, as they contain addresses that
  // lead nowhere on purpose.
  const files = import.meta.glob<string>(["./**/*.ts", "!./**/*.test.ts"], {
    eager: true,
    query: "?raw",
    import: "default",
  });
  // Finds links with at most one inserted value, at the end. Links with more of them may lead to
  // several screens.
  const link = /(?:href: |hash = |address: |goTo\(|page, )(["`])#([a-z][^$]*?)(\$\{[^$]*?\})?\1/g;
  // A value inserted at the end is replaced by x, so a link to `#controls/armMode/` followed by an
  // id is checked as `controls/armMode/x`.
  const links = Object.values(files).flatMap((text) =>
    Array.from(text.matchAll(link), ([, , address, id]) => address + (id ? "x" : "")),
  );
  const outside = ["about", "ftrStepOne", "login"];
  // Makes sure that the search finds links of both sorts. If it found none, the next check would
  // pass without having tested anything.
  expect(links).toEqual(expect.arrayContaining(["settings/pincode", "controls/armMode/x"]));
  expect(links.filter((link) => !outside.includes(link) && !findPlace(link))).toEqual([]);
});
