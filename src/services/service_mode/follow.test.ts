/*
 * Puts single polls through `followServiceMode`, which reads no shared state and only returns what
 * should happen. A row gives the mode held before, the mode the poll brings, the open requests,
 * the user's place and the complete result. Because `toEqual` compares whole objects, an
 * unexpected toast or jump fails a row just as a missing one does.
 */
import { expect, test } from "vitest";
import { type Effects, followServiceMode, type ServiceRequest } from "./follow";

const off = { isServiceMode: false, serviceModeEndTime: null };
/**
 * The hour needs two digits to form a valid ISO time, which `followServiceMode` parses to compare
 * two ends.
 */
const till = (hour: number) => ({
  isServiceMode: true,
  serviceModeEndTime: `2026-05-04T${hour}:00:00Z`,
});
/**
 * Names both requests although a row asks for one at most, because a start and an extension clear
 * the same pair.
 */
const started: Effects = {
  toast: "serviceModeStarted",
  goTo: "#serviceMode",
  fulfilled: ["Start", "Extend"],
};
const extended: Effects = { toast: "serviceModeExtended", fulfilled: ["Start", "Extend"] };
const ended: Effects = { toast: "serviceModeEnded", goTo: "#dashboard", fulfilled: ["End"] };

test.each<
  [
    string,
    Parameters<typeof followServiceMode>[0]["held"],
    typeof off | ReturnType<typeof till>,
    ServiceRequest[],
    "home" | "shown" | "armed",
    Effects,
  ]
>([
  [
    "no toast is shown if the first poll finds the hub in service mode",
    undefined,
    till(10),
    ["Start"],
    "home",
    {},
  ],
  [
    "a toast says that the service mode has started if the user requested it",
    off,
    till(10),
    ["Start"],
    "home",
    started,
  ],
  [
    "no toast is shown if somebody else has started the service mode",
    off,
    till(10),
    [],
    "home",
    {},
  ],
  [
    "no toast is shown if the service mode hasn't changed",
    till(10),
    till(10),
    ["Extend"],
    "shown",
    {},
  ],
  [
    "a toast says that the service mode was extended if the user requested it",
    till(10),
    till(12),
    ["Extend"],
    "shown",
    extended,
  ],
  [
    "no toast is shown if somebody else has extended the service mode",
    till(10),
    till(12),
    [],
    "shown",
    {},
  ],
  [
    "if the user starts the service mode while it is on, a toast says that it has started, not that it was extended",
    till(10),
    till(12),
    ["Start"],
    "shown",
    started,
  ],
  [
    "a toast says that the service mode has ended if the user requested it",
    till(10),
    off,
    ["End"],
    "home",
    ended,
  ],
  [
    "a toast says that the service mode has ended if the hub was armed",
    till(10),
    off,
    [],
    "armed",
    ended,
  ],
  [
    "when the time of the service mode is up, the home screen replaces the page about the mode",
    till(10),
    off,
    [],
    "shown",
    { goTo: "#dashboard" },
  ],
  [
    "when the time of the service mode is up, any other page stays open",
    till(10),
    off,
    [],
    "home",
    {},
  ],
])("%s", (_title, held, news, asked, place, effects) => {
  // "armed" makes only `isDisarmedOnline` false, so its row gets the toast with no request open.
  // "home" and "shown" are both disarmed and differ in whether the page about the mode is open.
  const situation = { isDisarmedOnline: place !== "armed", isShown: place === "shown" };
  expect(followServiceMode({ held, news, asked: new Set(asked), ...situation })).toEqual(effects);
});
