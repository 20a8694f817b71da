/*
 * Turns a device's attributes into a list of icon templates. `findSigns` first handles the states
 * that hide everything else, then takes the supply signs from one of two sources, the device's own
 * attributes or its `panelState`, and adds the lock sign last. The functions that draw one level
 * pick a look by number and give `nothing` where there is none to draw, so callers put their
 * results in a list without filtering.
 */
import { html, nothing } from "lit-html";
import { codes } from "@/codes";
import { type Content, classIcon, icon } from "@/common/templates";
import { getText, texts } from "@/i18n/manager";
import { deviceBatteryCSSProperties } from "@/lib/ui_util";
import { battery } from "@/modules/main/devices/hub_battery";
import type { Device } from "@/services/devices/device";
import type { PanelState } from "@/wire/hubs";
import { outsideAccount } from "./sections";

const { deviceTypes, mainChannel } = codes;
const { CameramanagerCamera, KeyFob, NestThermostat, ProvisionCamera, Siren, SmartRepeater } =
  deviceTypes;

/**
 * These types get no battery sign and, through the spread below, no radio sign either. With
 * `unknown[]`, `includes` accepts a `Type` that is undefined.
 */
const withoutBattery: unknown[] = [NestThermostat, CameramanagerCamera, ProvisionCamera];
const withoutRadio: unknown[] = [
  KeyFob,
  deviceTypes.Tag,
  deviceTypes.ZWave,
  outsideAccount,
  ...withoutBattery,
];

/** The signs at the end of a device's row: a fault, or else its battery and signal strength. */
export function deviceSigns(device: Device): Content {
  return html`<span class="row-signs">${findSigns(device)}</span>`;
}

/**
 * The order of the checks decides which sign wins. A pending device shows nothing even if it has a
 * fault, and a repeater that isn't synchronized shows only that, even if its connection is lost
 * too.
 */
function findSigns(device: Device): readonly Content[] {
  const { AddStatus, Type, panelState } = device.attributes;
  if (AddStatus === codes.deviceAddStatusCodes.Pending) return [];
  if (Type === SmartRepeater && panelState && !panelState.IsSynchronized) {
    return [sign("icon-ic_upgrade red_icon", texts.devicesSection.toastMessages.syncIssues)];
  }
  if (device.hasSupervisionFault()) {
    return [sign("icon-ic_lost_connection red_icon", getText("connectionLost"))];
  }
  // The presence of `panelState` decides here, not the type. A repeater that hasn't reported its
  // state is drawn from its own attributes like other devices.
  const supplies = panelState ? repeaterSupply(panelState) : supply(device);
  return [...supplies, locks(device)];
}

function sign(classes: string, label: string): Content {
  return classIcon(classes, label);
}

function supply(device: Device): readonly Content[] {
  const { Type, isTampered, batteryLevel, hasLowBattery, rfLevel } = device.attributes;
  return [
    isTampered ? sign("icon-ic_tamper red_icon", getText("deviceTamper")) : nothing,
    withoutRadio.includes(Type) ? nothing : radioSign(rfLevel),
    withoutBattery.includes(Type) ? nothing : batterySign(batteryLevel, hasLowBattery === true),
  ];
}

/**
 * A level of 130 reads as "100%", and a missing level as "0%" if there is an icon for it. When
 * `isLow` is set, the label gives the warning instead of the percentage.
 */
export function batterySign(level: number | null | undefined, isLow = false): Content {
  const look = deviceBatteryCSSProperties(level, isLow);
  if (!look?.emptyBatteryIcon) return nothing;
  // Devices on mains power report more than 100 percent.
  const percent = `${Math.min(level ?? 0, 100)}%`;
  const label = isLow ? getText("batteryLow") : `${getText("batteryLevel")} ${percent}`;
  // `||` rather than `??`, so that an empty `level` class also falls back to the empty battery.
  return sign(`${look.level || look.emptyBatteryIcon} ${look.cssColor}`, label);
}

/** Icons by the signal level that the hub measures, from 0 up to a signal that is too strong. */
const radioLooks = [
  "icon-ic_RF_mobile_01 red_icon",
  "icon-ic_RF_mobile_01 red_icon",
  "icon-ic_RF_mobile_02 orange_icon",
  "icon-ic_RF_mobile_04 green_icon",
  "icon-ic_RF_mobile_04 green_icon",
  "icon-ic_RF_mobile_05 green_icon",
  "icon-ic_RF_satured red_icon",
] as const;

/**
 * A missing level becomes -1, which is no index of the array, so it gets the grey icon, as does a
 * level above 6. Level 0 is kept by `??` and is red. The label ends with the number, and `trim`
 * removes the space left when there is none.
 */
export function radioSign(level: number | null | undefined): Content {
  const look = radioLooks[level ?? -1] ?? "icon-ic_RF_mobile_05 light_grey_icon";
  return sign(look, `${texts.installationTool.signalStrength} ${level ?? ""}`.trim());
}

/**
 * Separate from `radioLooks` because the scales differ: level 3 is orange here but green there.
 */
const receptionLooks: Readonly<Record<number, string>> = {
  1: "icon-ic_RF_mobile_01 red_icon",
  2: "icon-ic_RF_mobile_02 orange_icon",
  3: "icon-ic_RF_mobile_03 orange_icon",
  4: "icon-ic_RF_mobile_04 green_icon",
  5: "icon-ic_RF_mobile_05 green_icon",
};

/**
 * Level 0 has no entry, so no sign is drawn, whereas `radioSign` draws a red one.
 */
export function receptionSign(level: number): Content {
  const look = receptionLooks[level];
  return look ? sign(look, texts.installationTool.signalStrength) : nothing;
}

/** The battery of a repeater, and its mobile signal while it uses the mobile network. */
function repeaterSupply(state: Partial<PanelState>): readonly Content[] {
  const { CommunicationLink, IsSimCardReady, ReceptionLevel = 0 } = state;
  const isMobile = CommunicationLink === mainChannel.GSM && IsSimCardReady;
  return [isMobile ? receptionSign(ReceptionLevel) : nothing, battery(state)];
}

/**
 * A locked siren gets no sign: it fails the first check by its type and the second because
 * `isLocked` isn't false. The strict comparison also leaves out devices whose `isLocked` is
 * undefined, even during a lockout.
 */
function locks(device: Device): Content {
  const { Type, isLocked, isLockout } = device.attributes;
  if (isLocked && Type !== Siren) return icon("icon-ic_lock", getText("locked"));
  if (isLocked === false && isLockout) return sign("icon-kpd_locked red_icon", getText("locked"));
  return nothing;
}
