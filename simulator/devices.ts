import type { DeviceRecord } from "../src/wire/devices";
import { deviceTypes } from "./codes";
import { type Hub, newPanelState } from "./hub";

let lastKey = 50_000;

type Kind = keyof typeof deviceTypes;

const defaults: { [K in Kind]?: Partial<DeviceRecord> } = {
  motion: { petImmune: false, securityMode: 8, isOpen: false },
  camera: { petImmune: false, securityMode: 8, isOpen: false },
  contact: { securityMode: 8, isOpen: false, nightPartition: true },
  securityTransmitter: { securityMode: 8, isOpen: false },
  keypad: { isLocked: false, isLockout: false, isBeepEnable: true, fullExitBeepsEnabled: true },
  tagReader: { isLocked: false, isOutdoorMode: false, doorBellEnabled: false, isBeepEnable: true },
  smoke: { securityMode: 2 },
  water: { securityMode: 2 },
  tag: { rfLevel: null, batteryLevel: null, temperatureLevel: null },
  keyFob: { rfLevel: null, batteryLevel: null, temperatureLevel: null },
  transmitter: { temperatureLevel: null },
  nest: { rfLevel: null, batteryLevel: null, temperatureLevel: null, IsOnline: true },
  zwave: { temperatureLevel: null, batteryLevel: 255 },
};

/** Adds a device in good order to the hub; `more` says what is special about it. */
export function addDevice(hub: Hub, kind: Kind, Name: string, more: Partial<DeviceRecord> = {}) {
  lastKey += 1;
  const Type = deviceTypes[kind];
  const PanelId = more.PanelId ?? hub.id;
  const ofItsKind = hub.devices.filter((each) => each.Type === Type && each.PanelId === PanelId);
  const device: DeviceRecord = {
    PkId: lastKey,
    Id: Math.max(0, ...ofItsKind.map((each) => each.Id)) + 1,
    Type,
    subType: null,
    Name,
    PanelId,
    ParentDeviceId: null,
    serialNumber: (0x70000000 + lastKey).toString(16).toUpperCase().padStart(8, "0"),
    isOpen: null,
    isTampered: false,
    hasLowBattery: false,
    hasSupervisionFault: false,
    isLocked: null,
    isLockout: null,
    rfLevel: 5,
    batteryLevel: 90,
    temperatureLevel: 21,
    securityMode: null,
    dayPartition: kind === "contact",
    nightPartition: false,
    chime: false,
    additionalData: null,
    attributes: null,
    addedOrResetTime: hub.clock.time(),
    updateTime: hub.clock.time(),
    ...defaults[kind],
    ...more,
  };
  hub.devices.push(device);
  return device;
}

/** Adds a repeater, a small hub with devices of its own. */
export function addRepeater(hub: Hub, Name: string, panelId: number) {
  return addDevice(hub, "repeater", Name, {
    serialNumber: String(panelId),
    panelState: newPanelState(panelId),
    panelSettings: structuredClone(hub.settings),
    panelInstallationInfo: null,
    additionalData: JSON.stringify({ dashboardPosition: 0, inRSU: false }),
  });
}

/** Adds a Z-Wave node with its command classes and attributes. */
export function addZwave(
  hub: Hub,
  Name: string,
  subType: number,
  classes: string,
  values: Record<string, string>,
  more: Partial<DeviceRecord> = {},
) {
  const SUPPORTED_CLASS = classes
    .split(" ")
    .map((name) => `COMMAND_CLASS_${name}`)
    .join(",");
  const attributes = Object.entries({ SUPPORTED_CLASS, ...values });
  return addDevice(hub, "zwave", Name, {
    subType,
    attributes: attributes.map(([name, value]) => ({ name, value })),
    ...more,
  });
}
