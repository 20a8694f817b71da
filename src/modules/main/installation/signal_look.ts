import { type Content, classIcon } from "@/common/templates";
import { texts } from "@/i18n/manager";

/** The level that the hub reports for a device that is too close to it. */
export const saturated = 6;

const looks: Readonly<Record<number, string>> = {
  0: "icon-ic_RF_mobile_01 red_icon",
  2: "icon-ic_RF_mobile_02 orange_icon",
  3: "icon-ic_RF_mobile_03 orange_icon",
  4: "icon-ic_RF_mobile_04 green_icon",
  5: "icon-ic_RF_mobile_05 green_icon",
  [saturated]: "icon-ic_RF_satured red_icon",
};

/** Returns the icon of a signal level for an installer. The device list uses other icons. */
export function signalLook(level: number | null | undefined): Content {
  const look = looks[level ?? -1] ?? "icon-ic_RF_mobile_05 light_grey_icon";
  return classIcon(look, `${texts.installationTool.signalStrength} ${level ?? ""}`.trim());
}
