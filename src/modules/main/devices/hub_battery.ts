import { nothing } from "lit-html";
import { classIcon } from "@/common/templates";
import { getText } from "@/i18n/manager";
import { type PanelBattery, panelBatteryCSSProperties } from "@/lib/ui_util";
import { hubState } from "@/services/hub/panel_state";

/** From a battery that needs to be replaced up to a full one. */
const words = [
  "batteryCritical",
  "batteryEmpty",
  "batteryLow",
  "batteryLevel",
  "batteryLevel",
] as const;

export const hubBattery = () =>
  hubState.isPanelOffline() ? nothing : battery(hubState.attributes);

/** The battery of a hub or repeater, while that runs on it or it is broken. */
export function battery(state: PanelBattery) {
  const { IsMainPowerConnected, PanelBatteryLevel = 0 } = state;
  if (IsMainPowerConnected && PanelBatteryLevel) return nothing;
  const { innerBatteryCssClass, emptyBatteryCssClass } = panelBatteryCSSProperties(state);
  return classIcon(
    innerBatteryCssClass || emptyBatteryCssClass,
    getText(words[PanelBatteryLevel] ?? "batteryLevel"),
  );
}
