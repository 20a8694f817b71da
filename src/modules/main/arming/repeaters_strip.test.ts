/*
 * Renders the strip for small sets of extenders and compares the first name in the list with the
 * expected one. No extender has a `dashboardPosition`, so they all compete for the left side. Each
 * row puts the wanted one where a plain choice of the last would miss it, or where no stronger
 * reason exists.
 */
import { render } from "lit-html";
import { expect, test } from "vitest";
import type { RepeaterData } from "@/services/hub/synchronization/repeaters";
import type { SystemState } from "@/wire/hubs";
import { repeatersStrip } from "./repeaters_strip";

const away = { ArmType: 0, Partition: 0 };
const night = { ArmType: 0, Partition: 2 };
const disarmed = { ArmType: 3, Partition: 0 };
const lost = { IsPanelOffline: true } as const;
/**
 * Keeps the armed `ArmType`, which the strip must not compare with while the hub is offline.
 */
const hubLost = { ...away, IsPanelOffline: true };

test.each<[string, Partial<SystemState>, RepeaterData[], shown: number]>([
  ["the disarmed one if the house is armed", away, [disarmed, lost, away], 0],
  ["the one that is armed in another mode than the house", away, [night, lost, away], 0],
  ["the armed one if the house is disarmed", disarmed, [away, disarmed, lost], 0],
  ["the offline one if the others are armed like the house", away, [lost, away, away], 0],
  ["the offline one if the other hasn't reported its arm state", disarmed, [lost, {}], 0],
  ["the last one if all are disarmed and the house is armed", away, [disarmed, disarmed], 1],
  [
    "the disarmed one if another is armed and the hub is offline",
    hubLost,
    [disarmed, night, lost],
    0,
  ],
  [
    "the offline one if the others are disarmed and the hub is offline",
    hubLost,
    [disarmed, lost, disarmed],
    1,
  ],
])(
  "of the extenders on the left, the home screen shows only %s",
  (_which, system, repeaters, shown) => {
    const named = repeaters.map((repeater, index) => ({ ...repeater, Name: `No. ${index}` }));
    const page = document.createElement("div");
    // `Object.values` in the strip returns these keys, 0, 1, 2, in ascending order, so "last"
    // means last in the row.
    render(repeatersStrip(Object.fromEntries(named.entries()), system), page);
    expect(page.querySelector("li span")?.textContent).toBe(`No. ${shown}`);
  },
);
