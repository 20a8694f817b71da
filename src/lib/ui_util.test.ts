import { expect, test } from "vitest";
import { deviceBatteryCSSProperties, panelBatteryCSSProperties } from "./ui_util";

test.each([
  [true, 4, undefined, ["", "", ""]],
  [true, 0, undefined, ["ico-battery_percent75", /red_icon$/, /dead_frame$/]],
  [false, -1, undefined, ["ico-battery_percent75", /red_icon$/, /dead_frame$/]],
  [false, 1, 2, ["js-battery-2 ico-battery_percent75", "", "empty-icon-2 icon-empty_hub"]],
  [false, 2, 2, ["js-battery-2 ico-battery_percent50", /^battery-status-2 icon-percent /, /_hub$/]],
  [false, 4, undefined, ["ico-battery_full", /fullBattery$/, "icon-empty_hub"]],
])("hub battery: mains %s, level %s, suffix %s", (mains, level, suffix, expected) => {
  const classes = panelBatteryCSSProperties(
    { IsMainPowerConnected: mains, PanelBatteryLevel: level },
    suffix,
  );
  expect(Object.values(classes)).toEqual(
    expected.map((text) => (text instanceof RegExp ? expect.stringMatching(text) : text)),
  );
});

test.each([
  [10, false, "icon-ic_25"],
  [11, false, "icon-ic_50"],
  [50, false, "icon-ic_75"],
  [100, false, "icon-ic_full"],
  [undefined, false, ""],
  [101, false, undefined],
  [90, true, ""],
])("device battery at %s %%, low %s, shows %j", (percent, isLow, level) => {
  expect(deviceBatteryCSSProperties(percent, isLow)?.level).toBe(level);
});
