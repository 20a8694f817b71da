import { nothing } from "lit-html";
import { classIcon } from "@/common/templates";
import { getText } from "@/i18n/manager";
import { type PanelBattery, panelBatteryCSSProperties } from "@/lib/ui_util";
import { hubState } from "@/services/hub/panel_state";

/** Texts by the battery's level, from a battery that needs to be replaced up to a full one. */
const words = [
  "batteryCritical",
  "batteryEmpty",
  "batteryLow",
  "batteryLevel",
  "batteryLevel",
] as const;

export const hubBattery = () =>
  hubState.isPanelOffline() ? nothing : battery(hubState.attributes);

/**
 * The battery sign of a hub or repeater. It is shown only while mains power is missing, or when the
 * battery needs to be replaced.
 */
export function battery(state: PanelBattery) {
  const { IsMainPowerConnected, PanelBatteryLevel } = state;
  const isKnown = (IsMainPowerConnected ?? PanelBatteryLevel) != null;
  if (!isKnown || (IsMainPowerConnected && PanelBatteryLevel)) return nothing;
  const { innerBatteryCssClass, emptyBatteryCssClass } = panelBatteryCSSProperties(state);
  return classIcon(
    innerBatteryCssClass || emptyBatteryCssClass,
    getText(words[PanelBatteryLevel ?? 0] ?? "batteryLevel"),
  );
}
