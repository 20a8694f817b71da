/*
 * Puts the current hub and its repeaters into one list of the same shape, with the hub first, so
 * that a screen can offer them side by side. The list is built anew at each call, so a caller that
 * shows it must call again after a change.
 */
import { deviceFace } from "@/common/device_face";
import type { Choice } from "@/common/forms/choice_screen";
import { icon } from "@/common/templates";
import { devicesManager } from "@/services/devices/devices_manager";
import { panelSettings } from "@/services/hub/panel_settings";
import { hubState } from "@/services/hub/panel_state";
import { currentHub } from "@/services/session/data_model";
import type { PanelState } from "@/wire/hubs";

export interface Panel extends Choice<string> {
  /** Undefined for a repeater that hasn't reported its state. */
  state: Partial<PanelState> | undefined;
  isOffline: boolean;
}

/** Returns the hub and its repeaters as choices. */
export function listPanels(): Panel[] {
  const hub = {
    value: String(currentHub()),
    label: panelSettings.getCurrentPanelName(),
    picture: icon("icon-ic_hub"),
    state: hubState.attributes,
    isOffline: hubState.isKnownToBeOffline(),
  };
  // The value is the repeater's panel id, not its id as a device, to match the hub's. Without a
  // reported state it is an empty string.
  const repeaters = devicesManager.getRepeaters().map((repeater) => ({
    value: String(repeater.get("panelState")?.PanelId ?? ""),
    label: repeater.get("Name"),
    picture: deviceFace(repeater).icon,
    state: repeater.get("panelState"),
    isOffline: repeater.hasSupervisionFault(),
  }));
  return [hub, ...repeaters];
}
