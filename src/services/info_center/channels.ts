/*
 * Builds rows that tell by which links the hub and each repeater can reach the server.
 * `listChannels` reads the shared models anew at each call and passes each state with its settings
 * to `describeChannels`, which works on its arguments and the texts alone. Nothing is stored, so a
 * caller has to ask again after a change.
 */
import { codes } from "@/codes";
import { texts } from "@/i18n/manager";
import { devicesManager } from "@/services/devices/devices_manager";
import { panelSettings } from "@/services/hub/panel_settings";
import { hubState } from "@/services/hub/panel_state";
import type { PanelSettings, PanelState } from "@/wire/hubs";

interface ChannelRow {
  /** Style classes, separated by spaces. */
  icon: string;
  label: string;
  tagline: string;
  status: string;
}

interface ChannelSection {
  title: string;
  rows: ChannelRow[];
}

const { mainChannel, deviceTypes } = codes;

/**
 * Icons by reception level. A level without an entry, such as 0, falls back to the plain SIM icon.
 */
const signals: Partial<Record<number, string>> = {
  1: "icon-ic_RF_mobile_01 red_icon",
  2: "icon-ic_RF_mobile_02 orange_icon",
  3: "icon-ic_RF_mobile_03 orange_icon",
  4: "icon-ic_RF_mobile_04 green_icon",
  5: "icon-ic_RF_mobile_05 green_icon",
};

/**
 * Returns how the hub and each repeater can reach the server. Empty while the hub is offline. A
 * repeater that is offline has no rows.
 */
export function listChannels(): ChannelSection[] {
  if (hubState.isPanelOffline()) return [];
  const repeaters = devicesManager.getDevicesByTypes([deviceTypes.SmartRepeater]);
  return [
    {
      title: texts.infoCenterMainHub,
      rows: describeChannels(hubState.attributes, panelSettings.get("Value")),
    },
    ...repeaters.map((repeater) => ({
      title: repeater.get("Name") ?? "",
      rows: describeChannels(repeater.get("panelState"), repeater.get("panelSettings")),
    })),
  ];
}

export function describeChannels(
  state?: Partial<PanelState> | null,
  settings?: Partial<PanelSettings> | null,
): ChannelRow[] {
  if (state?.IsPanelOffline) return [];
  const { primaryChannel, ethernetChannel } = texts.devicesSection;
  const taglines = [primaryChannel, texts.backupChannel];
  // The first tagline is for Ethernet and the second for the SIM card, so a primary cellular link
  // swaps them.
  if (settings?.PrimaryLink === mainChannel.GSM) taglines.reverse();
  const [ofEthernet = "", ofSim = ""] = taglines;
  // Tells whether Ethernet is in use, by the link that is active now. An unknown or missing link
  // leaves the status empty.
  const uses: Partial<Record<number, string>> = {
    [mainChannel.Ethernet]: texts.on,
    [mainChannel.GSM]: texts.off,
  };
  const ethernet = {
    icon: "icon-ic_ethernet",
    label: ethernetChannel,
    tagline: ofEthernet,
    status: uses[state?.CommunicationLink ?? 0] ?? "",
  };
  // A missing state ends here too, with the Ethernet row alone.
  if (!state?.IsSimCardReady) return [ethernet];
  const level = state.ReceptionLevel;
  // Level 3 gives "60%". Level 0 or a missing level gives an empty status instead of "0%".
  const sim = {
    icon: signals[level ?? 0] ?? "icon-ic_sim",
    label: texts.apn.sim,
    tagline: ofSim,
    status: level ? `${level * 20}%` : "",
  };
  return [ethernet, sim];
}
