/*
 * Checks which icon classes are chosen for the batteries of hubs, extenders and devices. Both
 * tables hold a title, the arguments and the expected result. A hub's level is a code from 0 to 4,
 * while a device's is a percentage.
 */
import { expect, test } from "vitest";
import { deviceBatteryCSSProperties, panelBatteryCSSProperties } from "./ui_util";

/**
 * The expected outer, inner and empty classes of a dead battery. Level 0 leads to them with or
 * without mains power, and a negative level counts as 0 without mains power.
 */
const dead = ["ico-battery_percent75", /red_icon$/, /dead_frame$/];

test.each([
  [
    "while a hub has mains power, the level of its battery doesn't change the battery icon",
    true,
    4,
    undefined,
    ["", "", ""],
  ],
  ["a hub with mains power but without a battery shows a dead battery", true, 0, undefined, dead],
  [
    "a hub without mains power and with an unknown battery level shows a dead battery",
    false,
    -1,
    undefined,
    dead,
  ],
  [
    "the icon for an extender's critical battery has classes that contain the extender's index",
    false,
    1,
    2,
    ["js-battery-2 ico-battery_percent75", "", "empty-icon-2 icon-empty_hub"],
  ],
  [
    "the icon for an extender's low battery has classes that contain the extender's index",
    false,
    2,
    2,
    ["js-battery-2 ico-battery_percent50", /^battery-status-2 icon-percent /, /_hub$/],
  ],
  [
    "a hub without mains power shows its full battery",
    false,
    4,
    undefined,
    ["ico-battery_full", /fullBattery$/, "icon-empty_hub"],
  ],
])("%s", (_title, mains, level, suffix, expected) => {
  const classes = panelBatteryCSSProperties(
    { IsMainPowerConnected: mains, PanelBatteryLevel: level },
    suffix,
  );
  // The order of the values is that of the returned object: outer, inner, empty. Strings must
  // match exactly, regular expressions only in part.
  expect(Object.values(classes)).toEqual(
    expected.map((text) => (text instanceof RegExp ? expect.stringMatching(text) : text)),
  );
});

// The upper limits are inclusive: 10 still belongs to the first step, while 11 falls into the one
// up to 25.
test.each([
  ["a device's battery at 10 percent is shown a quarter full", 10, false, "icon-ic_25"],
  ["a device's battery at 11 percent is shown half full", 11, false, "icon-ic_50"],
  ["a device's battery at 50 percent is shown three quarters full", 50, false, "icon-ic_75"],
  ["a device's battery at 100 percent is shown full", 100, false, "icon-ic_full"],
  ["a device that hasn't reported its battery level shows no level", undefined, false, ""],
  ["a device without a battery has no battery icon", 101, false, undefined],
  ["a device's battery that is reported as low is shown empty, whatever its level", 90, true, ""],
])("%s", (_title, percent, isLow, level) => {
  // No result at all (`undefined`, for 101) must stay distinct from a result whose level is an
  // empty class.
  expect(deviceBatteryCSSProperties(percent, isLow)?.level).toBe(level);
});
