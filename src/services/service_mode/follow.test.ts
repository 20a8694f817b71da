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
  ["the first news say nothing, whatever was asked", undefined, till(10), ["Start"], "home", {}],
  ["a start that was asked for", off, till(10), ["Start"], "home", started],
  ["somebody else's start", off, till(10), [], "home", {}],
  ["the same news again", till(10), till(10), ["Extend"], "shown", {}],
  ["an extension that was asked for", till(10), till(12), ["Extend"], "shown", extended],
  ["somebody else's extension", till(10), till(12), [], "shown", {}],
  ["an extension that became a start", till(10), till(12), ["Start"], "shown", started],
  ["an end that was asked for", till(10), off, ["End"], "home", ended],
  ["an end by arming", till(10), off, [], "armed", ended],
  ["its own end on its page", till(10), off, [], "shown", { goTo: "#dashboard" }],
  ["its own end elsewhere", till(10), off, [], "home", {}],
])("%s", (_case, held, news, asked, place, effects) => {
  const situation = { isDisarmedOnline: place !== "armed", isShown: place === "shown" };
  expect(followServiceMode({ held, news, asked: new Set(asked), ...situation })).toEqual(effects);
});
