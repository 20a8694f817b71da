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
  ["a disarmed one in an armed house", away, [disarmed, lost, away], 0],
  ["one in another mode", away, [night, lost, away], 0],
  ["an armed one in a disarmed house", disarmed, [away, disarmed, lost], 0],
  ["a lost one before those that are as the ring says", away, [lost, away, away], 0],
  ["a lost one before one that hasn't told", disarmed, [lost, {}], 0],
  ["the later one of equals", away, [disarmed, disarmed], 1],
  ["a disarmed one beside an armed one, without the hub", hubLost, [disarmed, night, lost], 0],
  ["a lost one where none is armed, without the hub", hubLost, [disarmed, lost, disarmed], 1],
])("of repeaters that share a place it shows %s", (_which, system, repeaters, shown) => {
  const named = repeaters.map((repeater, index) => ({ ...repeater, Name: `No. ${index}` }));
  const page = document.createElement("div");
  render(repeatersStrip(Object.fromEntries(named.entries()), system), page);
  expect(page.querySelector("li span")?.textContent).toBe(`No. ${shown}`);
});
