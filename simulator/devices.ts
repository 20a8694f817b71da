/*
 * Creates device records and puts them into a hub. The functions that begin with `new` only return
 * a record, while those that begin with `add` also append it to `hub.devices`. All of them end in
 * `newDevice`, which fills in the fields and picks the ids. It derives `Id` from the devices
 * already in the hub, so add one device before creating the next of its type, or both get the same
 * `Id`.
 */
import type { DeviceRecord } from "../src/wire/devices";
import { deviceTypes } from "./codes";
import { type Hub, newPanelState } from "./hub";

/**
 * Shared by all hubs and never reset, so `PkId` is unique across them. Parts of a device refer to
 * their parent by it.
 */
let lastKey = 10_000;

type Kind = keyof typeof deviceTypes;

/**
 * What a kind changes in the common fields of `newDevice`. The caller's `more` is applied later
 * and wins.
 */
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

/** Returns a new device without any troubles. `more` sets or replaces fields. */
export function newDevice(
  hub: Hub,
  kind: Kind,
  Name: string,
  more: Partial<DeviceRecord> = {},
): DeviceRecord {
  lastKey += 1;
  const Type = deviceTypes[kind];
  // A device may belong to another panel than the hub's own, such as a repeater. Ids are counted
  // separately for each panel and type.
  const PanelId = more.PanelId ?? hub.id;
  const ofItsKind = hub.devices.filter((each) => each.Type === Type && each.PanelId === PanelId);
  // The order of the spreads matters: common fields, then those of the kind, then `more`. `Id` is
  // one above the highest in use: after 1, 2 and 5 comes 6, and the first device gets 1. The
  // serial number is derived from the key: 10,001 gives "70002711".
  return {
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
}

/**
 * Returns the very object that is now in the hub, so later changes to it show up there.
 */
function add(hub: Hub, device: DeviceRecord) {
  hub.devices.push(device);
  return device;
}

/**
 * Takes the same arguments as `newDevice`, the first of which is the hub.
 */
export function addDevice(...device: Parameters<typeof newDevice>) {
  return add(device[0], newDevice(...device));
}

/** Returns a new repeater: a small hub with devices of its own. */
export function newRepeater(hub: Hub, Name: string, panelId: number) {
  // The settings are a copy, so changing those of the repeater leaves the hub's alone. `panelId`
  // goes into the panel state, by which `Cloud.findHub` finds the hub of a repeater.
  return newDevice(hub, "repeater", Name, {
    serialNumber: String(panelId),
    panelState: newPanelState(panelId),
    panelSettings: structuredClone(hub.settings),
    panelInstallationInfo: null,
    additionalData: JSON.stringify({ dashboardPosition: 0, inRSU: false }),
  });
}

export function addRepeater(...repeater: Parameters<typeof newRepeater>) {
  return add(repeater[0], newRepeater(...repeater));
}

/**
 * Returns a new Z-Wave node. `classes` are the names of its command classes without their common
 * beginning, and `values` its other attributes.
 */
export function newZwave(
  hub: Hub,
  Name: string,
  subType: number,
  classes: string,
  values: Record<string, string>,
  more: Partial<DeviceRecord> = {},
) {
  // "BASIC BATTERY" becomes "COMMAND_CLASS_BASIC,COMMAND_CLASS_BATTERY". Separate the names by
  // exactly one space, or an empty name yields a bare prefix.
  const SUPPORTED_CLASS = classes
    .split(" ")
    .map((name) => `COMMAND_CLASS_${name}`)
    .join(",");
  const attributes = Object.entries({ SUPPORTED_CLASS, ...values });
  // `more` comes last, so an `attributes` field in it would replace the whole list instead of
  // adding to it.
  return newDevice(hub, "zwave", Name, {
    subType,
    attributes: attributes.map(([name, value]) => ({ name, value })),
    ...more,
  });
}

export function addZwave(...node: Parameters<typeof newZwave>) {
  return add(node[0], newZwave(...node));
}

/** Adds the dongle that makes the hub the controller of a Z-Wave network. */
export function addZwaveController(hub: Hub) {
  // The explicit `Id` of 0 replaces the counted one. Nodes added afterwards still start at 1.
  return addZwave(
    hub,
    "Z-Wave controller",
    2,
    "BASIC",
    {
      GENERIC_DEVICE_TYPE: "GENERIC_TYPE_STATIC_CONTROLLER",
      CONTROLLER_IS_REAL_PRIMARY: "True",
      CONTROLLER_IS_SECONDARY: "False",
      CONTROLLER_IS_SUC: "True",
      CONTROLLER_NODE_ID_SERVER_PRESENT: "True",
      CONTROLLER_ON_OTHER_NETWORK: "False",
      SERIES: "500",
    },
    { Id: 0 },
  );
}

/**
 * Factory settings of both inputs: they trigger between the thresholds, which are at about 1 and 4.
 */
const inputSettings = [3, 9].flatMap((start) =>
  [[192], [5, 160], [3, 224], [15, 255], [15, 255]].map((configurationValue, offset) => ({
    parameterNumber: start + offset,
    properties1: { size: configurationValue.length, reserved: 0 },
    configurationValue,
  })),
);

/** Adds a Z-Wave module with two inputs and two relay outputs, each a device of its own. */
export function addModule(hub: Hub, Name: string) {
  // The report covers the parameters 3 to 7 for one input and 9 to 13 for the other. Each `size`
  // is the length of its value list.
  const values = {
    RecognizedDeviceType: "Mimo",
    GENERIC_DEVICE_TYPE: "GENERIC_TYPE_SWITCH_BINARY",
    "COMMAND_CLASS_CONFIGURATION.CONFIGURATION_REPORT": JSON.stringify(inputSettings),
  };
  // The module has to be added first, because its channels need its `PkId` as their parent.
  const module = addZwave(hub, Name, 258, "BASIC MULTI_CHANNEL CONFIGURATION", values, {
    additionalData: JSON.stringify({ isFirstTimeSetOutputConfigurationsValues: true }),
  });
  // The ids are fixed channel numbers, so they repeat in every module and can equal the id of a
  // node. Only `PkId` identifies a channel by itself. Channels count as Z-Wave devices too: in a
  // hub without other nodes, the module gets 1, its channels 1 to 4, and the next node 5.
  for (const Id of [1, 2, 3, 4]) {
    const channel = { Id, ParentDeviceId: module.PkId };
    // Channels 1 and 2 are the inputs, 3 and 4 the relays.
    if (Id <= 2) {
      const input = { GENERIC_DEVICE_TYPE: "GENERIC_TYPE_SENSOR_MULTILEVEL" };
      addZwave(hub, `${Name}-${Id}`, 259, "SENSOR_MULTILEVEL", input, channel);
    } else {
      const output = {
        GENERIC_DEVICE_TYPE: "GENERIC_TYPE_SWITCH_BINARY",
        SWITCH_BINARY_Value: "0",
      };
      addZwave(hub, `${Name}-${Id}`, 260, "SWITCH_BINARY", output, channel);
    }
  }
}

/** Adds a Z-Wave power strip with two outlets, each a device of its own. */
export function addPowerStrip(hub: Hub, Name: string) {
  // The strip and its outlets start from the same values, but each gets its own copy, so they can
  // be switched separately.
  const outlet = {
    GENERIC_DEVICE_TYPE: "GENERIC_TYPE_SWITCH_BINARY",
    SWITCH_BINARY_Value: "0",
  };
  const additionalData = JSON.stringify({ isPowerStrip: true });
  const classes = "BASIC SWITCH_BINARY";
  const strip = addZwave(hub, Name, 16, `${classes} MULTI_CHANNEL`, outlet, { additionalData });
  for (const Id of [1, 2]) {
    // Outlets have the same `subType` as the strip and also carry its flag. What sets them apart
    // is the parent's key, so the strip has to be added before them.
    const channel = { Id, ParentDeviceId: strip.PkId, additionalData };
    addZwave(hub, `${Name}-${Id}`, 16, classes, outlet, channel);
  }
}
