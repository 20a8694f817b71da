import { expect, test } from "vitest";
import { type Effects, followServiceMode, type ServiceRequest } from "./follow";

const off = { isServiceMode: false, serviceModeEndTime: null };
const till = (hour: number) => ({
  isServiceMode: true,
  serviceModeEndTime: `2026-05-04T${hour}:00:00Z`,
});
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
  ["the first poll shows no toast", undefined, till(10), ["Start"], "home", {}],
  [
    "a toast announces the start that the user requested",
    off,
    till(10),
    ["Start"],
    "home",
    started,
  ],
  ["no toast announces a start by somebody else", off, till(10), [], "home", {}],
  ["a poll without changes shows no toast", till(10), till(10), ["Extend"], "shown", {}],
  [
    "a toast announces the extension that the user requested",
    till(10),
    till(12),
    ["Extend"],
    "shown",
    extended,
  ],
  ["no toast announces an extension by somebody else", till(10), till(12), [], "shown", {}],
  [
    "a requested start is announced as a start even if the mode was on already",
    till(10),
    till(12),
    ["Start"],
    "shown",
    started,
  ],
  ["a toast announces the end that the user requested", till(10), off, ["End"], "home", ended],
  ["a toast announces that arming has ended the mode", till(10), off, [], "armed", ended],
  [
    "the page of the mode leads to the home screen when the mode's time is up",
    till(10),
    off,
    [],
    "shown",
    { goTo: "#dashboard" },
  ],
  ["any other page stays when the mode's time is up", till(10), off, [], "home", {}],
])("%s", (_title, held, news, asked, place, effects) => {
  const situation = { isDisarmedOnline: place !== "armed", isShown: place === "shown" };
  expect(followServiceMode({ held, news, asked: new Set(asked), ...situation })).toEqual(effects);
});
