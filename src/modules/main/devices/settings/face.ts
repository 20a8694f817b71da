import { html, nothing } from "lit-html";
import { codes } from "@/codes";
import { deviceFace } from "@/common/device_face";
import { type Content, fitted, icon, renewed, spinner } from "@/common/templates";
import { getText, texts } from "@/i18n/manager";
import { battery } from "@/modules/main/devices/hub_battery";
import { managedKindOf } from "@/modules/main/devices/kinds";
import { batterySign, radioSign, receptionSign } from "@/modules/main/devices/list/signs";
import type { Device } from "@/services/devices/device";
import { updateAgent } from "@/services/polling/update_agent";

const { CameramanagerCamera, KeyFob, ProvisionCamera, SmartRepeater, Tag, ZWave } =
  codes.deviceTypes;

const silentTypes: unknown[] = [Tag, KeyFob, CameramanagerCamera, ProvisionCamera, ZWave];

/** The top of a device's page: its kind, its state, its battery and its signal. */
export function deviceState(device: Device): Content {
  const { icon: picture, kind } = deviceFace(device);
  const isOffline = isLost(device);
  const status = describeStatus(device);
  const isWell = !status || status === texts.devicesSection.statusOk;
  return html`<div class="device-state">
    <div class="device-figure">
      <span>${isOffline ? nothing : supply(device)}</span>
      <span class="device-picture">${picture ?? nothing}</span>
      <span>${isOffline ? nothing : reach(device)}</span>
    </div>
    <h2>${device.get("isLockout") ? icon("icon-kpd_locked") : nothing}${fitted(kind)}</h2>
    <p class=${isWell ? "muted" : "is-alarm"}>${isWell ? nothing : icon("alert")}${renewed(status) ?? spinner(getText("loading"))}</p>
  </div>`;
}

/**
 * Whether the connection to the device is lost. A Z-Wave device that has never reported anything
 * doesn't count as lost.
 */
const isLost = (device: Device) =>
  device.hasSupervisionFault() &&
  (device.get("Type") !== ZWave || Boolean(device.get("attributes")?.length));

/** Returns `undefined` after a pause until the next poll, unless the device has a lasting trouble. */
function describeStatus(device: Device): string | undefined {
  const { deviceOpen, criticalBattery, offline, statusOk, tampered } = texts.devicesSection;
  if (isLost(device)) return offline;
  // Devices of these types report no other faults.
  if (silentTypes.includes(device.get("Type"))) return statusOk;
  const isKnown = !updateAgent.isBehind();
  const trouble =
    (isKnown && device.hasOpen() && deviceOpen) || (device.hasLowBattery() && criticalBattery);
  const troubles = [trouble, device.hasTampered() && tampered].filter(Boolean).join(", ");
  return troubles || (isKnown ? statusOk : undefined);
}

function supply(device: Device): Content {
  const { Type, batteryLevel, panelState } = device.attributes;
  if (Type === SmartRepeater) return panelState ? battery(panelState) : nothing;
  const hasBattery = Type === ZWave ? managedKindOf(device)?.hasBattery : Type !== ProvisionCamera;
  return hasBattery ? batterySign(batteryLevel, device.hasLowBattery()) : nothing;
}

function reach(device: Device): Content {
  const { Type, rfLevel, panelState } = device.attributes;
  if (Type === SmartRepeater) {
    const isMobile = panelState?.CommunicationLink === codes.mainChannel.GSM;
    return isMobile && panelState?.IsSimCardReady
      ? receptionSign(panelState.ReceptionLevel ?? 0)
      : nothing;
  }
  if (silentTypes.includes(Type)) return nothing;
  return html`${radioSign(rfLevel)}${rfLevel === 6 ? nothing : renewed(`${getRadioPercentage(rfLevel)}%`)}`;
}

/**
 * Converts a signal level to percent. Level 0 still means that the device is received, so it isn't
 * shown as 0%.
 */
function getRadioPercentage(level: number | null | undefined): number {
  return typeof level === "number" && level >= 0 && level <= 5 ? 20 * Math.max(level, 1) : 0;
}
