import { render } from "lit-html";
import { expect, test } from "vitest";
import type { RepeaterData } from "@/services/hub/synchronization/repeaters";
import type { SystemState } from "@/wire/hubs";
import { repeatersStrip } from "./repeaters_strip";

const away = { ArmType: 0, Partition: 0 };
const night = { ArmType: 0, Partition: 2 };
const disarmed = { ArmType: 3, Partition: 0 };
const lost = { IsPanelOffline: true } as const;
const hubLost = { ...away, IsPanelOffline: true };

test.each<[string, Partial<SystemState>, RepeaterData[], shown: number]>([
  ["a disarmed one if the house is armed", away, [disarmed, lost, away], 0],
  ["one that is armed in another mode than the house", away, [night, lost, away], 0],
  ["an armed one if the house is disarmed", disarmed, [away, disarmed, lost], 0],
  ["an offline one rather than one that agrees with the house", away, [lost, away, away], 0],
  ["an offline one rather than one that hasn't reported its arm state", disarmed, [lost, {}], 0],
  ["the last one if their arm states are the same", away, [disarmed, disarmed], 1],
  ["a disarmed one if another is armed and the hub offline", hubLost, [disarmed, night, lost], 0],
  ["an offline one if none is armed and the hub offline", hubLost, [disarmed, lost, disarmed], 1],
])("of several extenders on the left, the user sees %s", (_which, system, repeaters, shown) => {
  const named = repeaters.map((repeater, index) => ({ ...repeater, Name: `No. ${index}` }));
  const page = document.createElement("div");
  render(repeatersStrip(Object.fromEntries(named.entries()), system), page);
  expect(page.querySelector("li span")?.textContent).toBe(`No. ${shown}`);
});
