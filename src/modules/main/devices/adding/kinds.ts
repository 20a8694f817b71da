import { codes } from "@/codes";
import { getDeviceTypeCode } from "@/codes/lookups/devices";
import { findText, texts } from "@/i18n/manager";
import { getDeviceIcon } from "@/services/devices/device_icon";
import { devicesManager } from "@/services/devices/devices_manager";
import { externalPartyAccountsService } from "@/services/hub/external_party_accounts_service";
import { panelCapabilitiesService } from "@/services/hub/panel_capabilities_service";
import { hubState } from "@/services/hub/panel_state";
import { installationToolService } from "@/services/installation/installation_tool_service";
import { runtimeService } from "@/services/phone/runtime_service";
import { panelServicePackage } from "@/services/plan/panel_service_package";
import { isZwaveKind } from "./kind_groups";

/** All that can be added, in the order of the list. */
export const kinds = [
  "PirMotionDetector",
  "MagneticContact",
  "PhotoPir",
  "ProvisionCamera",
  "CameramanagerCamera",
  "nestAccount",
  "KeyFob",
  "SmokeDetector",
  "Siren",
  "WaterLeakageDetector",
  "UniversalTransmitter",
  "TagReader",
  "TagReaderKeypad",
  "Tag",
  "SmartRepeater",
  "ZWaveDoorLock",
  "ZWaveDimmer",
  "ZWaveThermostat",
  "ZWaveSwitch",
  "ZWaveLockSensor",
  "ZWaveGlassBreakDetector",
  "ZWaveGarageDoorController",
  "ZWaveSecondaryController",
  "ZWaveMultiChannel",
  "ZWavePowerStrip",
  "ZWaveLEDBulb",
  "ZWaveMIMO",
] as const;

export type Kind = (typeof kinds)[number];

const { deviceTypes } = codes;
const isManageable = (type: number) => panelServicePackage.isManageDeviceAllowedByDeviceType(type);

export function typeOf(kind: string): number {
  if (isZwaveKind(kind)) return deviceTypes.ZWave;
  return kind === "nestAccount" ? deviceTypes.NestThermostat : (getDeviceTypeCode(kind) ?? 0);
}

export function labelOf(kind: Kind): string {
  if (kind === "nestAccount") return texts.nestAccount.title;
  return findText(kind === "ZWaveDoorLock" ? "DoorLock" : kind) ?? "";
}

/** Style classes that name its icon. */
export const iconOf = (kind: string): string =>
  kind === "nestAccount" ? "icon-sts_home" : getDeviceIcon(typeOf(kind), kind);

/** Whether the hub, its plan and its devices let the user add one now. */
export function canAdd(kind: Kind): boolean {
  if (installationToolService.isInInstallationMode()) {
    const allowed: readonly string[] = installationToolService.getInstallationEnableDevices();
    return allowed.includes(kind);
  }
  if (isZwaveKind(kind)) return !hubState.get("IsPanelOffline") && isManageable(deviceTypes.ZWave);
  return (needs[kind]?.() ?? true) && isManageable(typeOf(kind));
}

const needs: { [K in Kind]?: () => boolean } = {
  Tag: () => devicesManager.qb7Exist() || devicesManager.kpdExist(),
  ProvisionCamera: () => runtimeService.get("provisionAccountEnabled") === true,
  CameramanagerCamera: () => runtimeService.get("cameramanagerAccountEnabled") === true,
  SmartRepeater: () => panelCapabilitiesService.isPanelVersion4_7FeaturesSupported(),
  TagReaderKeypad: () => panelCapabilitiesService.isPanelVersion5_2FeaturesSupported(),
  nestAccount: () =>
    runtimeService.get("nestAccountEnabled") === true &&
    !externalPartyAccountsService.getExternalParties()?.Nest?.Home,
};
