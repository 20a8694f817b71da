import { expect, test, vi } from "vitest";
import {
  deviceBatteryCSSProperties,
  panelBatteryCSSProperties,
  setFontSizeToElementSize,
} from "./ui_util";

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

test.each([
  [10, 15.9],
  [30, 10],
])("a text of %s letters gets a font of %s px", (letters, size) => {
  const el = document.createElement("div");
  el.style.maxWidth = "160px";
  el.innerHTML = `<span style="font-size: 24px">${"x".repeat(letters)}</span>`;
  document.body.append(el);
  const span = el.querySelector("span") as HTMLElement;
  vi.spyOn(span, "getBoundingClientRect").mockImplementation(
    () => new DOMRect(0, 0, Number.parseFloat(span.style.fontSize) * letters, 20),
  );
  setFontSizeToElementSize([undefined, { el, childAttr: "span", elType: "width" }]);
  expect(Number.parseFloat(span.style.fontSize)).toBeCloseTo(size, 1);
});
