export interface PanelBattery {
  IsMainPowerConnected?: boolean;
  /** A code of `panelBatteryLevelCodes`. */
  PanelBatteryLevel?: number;
}

/** Classes of a battery icon's three parts: outer frame, fill, empty frame. */
type BatteryClasses = readonly [outer: string, inner: string, empty: string];

const unchanged: BatteryClasses = ["", "", ""];

const dead: BatteryClasses = [
  "ico-battery_percent75",
  "battery-hub-dead icon-battery_hub_dead_line red_icon",
  "icon-battery_hub_dead_frame",
];

/** Ordered by the codes of the battery levels, from empty to full. */
const panelLevels: readonly BatteryClasses[] = [
  dead,
  ["ico-battery_percent75", "", "icon-empty_hub"],
  ["ico-battery_percent50", "icon-percent red_icon", "icon-empty_hub"],
  ["ico-battery_percent75", "icon-percent2 green_icon", "icon-empty_hub"],
  ["ico-battery_full", "icon-full green_icon fullBattery", "icon-empty_hub"],
];

function findPanelClasses(state: PanelBattery): BatteryClasses {
  const level = state.PanelBatteryLevel ?? 0;
  if (state.IsMainPowerConnected) return level === 0 ? dead : unchanged;
  return panelLevels[Math.max(level, 0)] ?? unchanged;
}

/**
 * Returns the classes of a hub's battery icon, or of a repeater's with its index as suffix. An
 * element whose class is empty here keeps its present class.
 */
export function panelBatteryCSSProperties(state: PanelBattery, suffix?: number | string) {
  const [outer, inner, empty] = findPanelClasses(state);
  const mark = (prefix: string, name: string) =>
    name && suffix !== undefined ? `${prefix}-${suffix} ${name}` : name;
  return {
    outerBatteryCssClass: mark("js-battery", outer),
    innerBatteryCssClass: mark("battery-status", inner),
    emptyBatteryCssClass: mark("empty-icon", empty),
  };
}

interface DeviceBatteryClasses {
  emptyBatteryIcon: string;
  cssColor: string;
  level: string;
}

const withoutBattery = 101;

const deviceLevels = [
  { upTo: 10, cssColor: "ico-device-battery_25", level: "icon-ic_25" },
  { upTo: 25, cssColor: "ico-device-battery_50", level: "icon-ic_50" },
  { upTo: 50, cssColor: "ico-device-battery_75 ", level: "icon-ic_75" },
  { upTo: Number.POSITIVE_INFINITY, cssColor: "ico-device-battery_full", level: "icon-ic_full" },
];

/** Returns the classes of a device's battery icon, or nothing for a device without a battery. */
export function deviceBatteryCSSProperties(
  percent?: number | null,
  isLow = false,
): DeviceBatteryClasses | undefined {
  const emptyBatteryIcon = "icon-ic_empty";
  if (isLow) return { emptyBatteryIcon, cssColor: "ico-low_battery", level: "" };
  if (percent === undefined || percent === null) {
    return { emptyBatteryIcon: "", cssColor: "", level: "" };
  }
  if (percent === withoutBattery) return undefined;
  const step = percent < 0 ? deviceLevels[1] : deviceLevels.find(({ upTo }) => percent <= upTo);
  return step && { emptyBatteryIcon, cssColor: step.cssColor, level: step.level };
}
