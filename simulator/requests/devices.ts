/*
 * Renames, changes, adds and removes the devices of a hub. Most changes go through `save` and
 * removals through `remove`, which return a refusal code or, on success, nothing. Adding takes
 * time: the request answers at once with a command id, and a timer later puts a message with the
 * same id into `hub.messages`, from where a poll takes it. `hub.learning` holds an addition that
 * waits for its device, and the timer named "learning" limits that wait.
 */
import type {
  DeviceRecord,
  ModifyDeviceParameters,
  ZwaveDeviceParameters,
} from "../../src/wire/devices";
import {
  bool,
  type Check,
  either,
  id,
  int,
  json,
  just,
  nullable,
  optional,
  record,
  text,
} from "../checks";
import type { Cloud } from "../cloud";
import { deviceTypes, refuse } from "../codes";
import { account, emailHubAccount, hubAccount, operation, request } from "../endpoint";
import type { Hub } from "../hub";
import { connectRepeater } from "../repeaters";
import { setParameters } from "../zwave_nodes";

/**
 * In the same unit as `hub.stepTime`, since both are passed to `hub.after`.
 */
const learningTime = 180;
/**
 * The command code that reports that no device was added in time. A repeater that did connect is
 * reported with 0.
 */
const learnTimeout = 17;

/**
 * `deviceType` tells the shapes apart, and `ZolDevices/ModifyDevice` branches on it. A new shape
 * here therefore needs a branch there.
 */
const modifyParameters: Check<ModifyDeviceParameters> = either(
  record({
    deviceType: just("PirMotionDetector", "PhotoPir"),
    deviceName: text,
    securityMode: int,
    chime: bool,
    bypass: just(0),
    petImmune: nullable(bool),
    partition: int,
  }),
  record<ZwaveDeviceParameters>({
    deviceType: just("ZWaveController"),
    zwaveDeviceType: text,
    deviceName: text,
    glassBreakBrokenState: optional(just(false)),
    lockedPosition: optional(just("Horizontal", "Vertical")),
    reportingInterval: optional(int),
    ledIndication: optional(id),
  }),
  record({ deviceType: just(208), deviceName: text }),
);

/** Saves fields of a device unless another one already has the new name. */
function save(hub: Hub, device: DeviceRecord | undefined, fields: Partial<DeviceRecord>) {
  // Lets callers pass the result of a search without checking it first.
  if (!device) return refuse.NoRecordFound;
  // The device itself is left out, so it can keep its name while other fields change. Without a
  // `Name` in `fields`, devices that have names can't clash.
  const isTaken = hub.devices.some((each) => each !== device && each.Name === fields.Name);
  if (isTaken) return refuse.DuplicateDeviceName;
  // Changes the record in place. It has to stay the same object, since `cloud.usedRepeaters` has
  // repeaters' records as keys.
  Object.assign(device, fields);
}

/** 6 day and night, 2 day, 4 night, 0 neither. */
function partitions(partition: number) {
  // Each partition is one bit, so both can be set: 6 & 2 is 2 and 6 & 4 is 4, which gives true
  // twice. For 4, the first is 0, so only the night partition is set.
  return { dayPartition: (partition & 2) > 0, nightPartition: (partition & 4) > 0 };
}

function remove(cloud: Cloud, hub: Hub, device: DeviceRecord | undefined) {
  if (!device) return refuse.NoRecordFound;
  // 3 is the disarmed state. In any other one, devices can be neither removed nor added.
  if (hub.state.ArmType !== 3) return refuse.PanelArmed;
  // Frees the serial number of a repeater at once, even though its record stays until the timer
  // ends. For other devices there is no such key and nothing happens.
  cloud.usedRepeaters.delete(device);
  // Only a repeater has a panel state of its own, so this is undefined for other devices.
  const ownHub = device.panelState?.PanelId;
  const removeAll = () => {
    // For a repeater this also drops the devices that are connected to it. The filter runs when
    // the timer ends, so it covers devices that were added in the meantime.
    hub.devices = hub.devices.filter((each) => each !== device && each.PanelId !== ownHub);
  };
  // Removing a repeater takes a while, since it first removes its own devices.
  if (ownHub) hub.after(`removal of ${ownHub}`, 3 * hub.stepTime, removeAll);
  else removeAll();
}

/**
 * Here `deviceId` is a number that needs the panel and the device type to be unique, so these
 * requests use `findNumbered`. Others pass an id that `findDevice` resolves by itself.
 */
const named = { ...emailHubAccount, deviceId: int, deviceType: int };
const reader = {
  ...emailHubAccount,
  deviceId: int,
  newName: text,
  isBeepEnable: nullable(bool),
  activateDoorlock: optional(nullable(bool)),
  fullExitBeepsEnabled: nullable(bool),
  isOutdoorMode: nullable(bool),
  doorBellEnabled: nullable(bool),
  loudSosEnabled: optional(nullable(bool)),
  doorlockId: optional(int),
};

/**
 * Both methods take the same fields and differ only in the type of device that they look for.
 */
const readers = (["ModifyTagReader", "ModifyTagReaderKeypad"] as const).map((method) =>
  operation("Devices/InvokeApi", method, "command", reader, (body, { hub }) => {
    const type = method === "ModifyTagReader" ? deviceTypes.tagReader : deviceTypes.keypad;
    const { isBeepEnable, fullExitBeepsEnabled, isOutdoorMode, doorBellEnabled } = body;
    return save(hub, hub.findNumbered(body.panelId, type, body.deviceId), {
      Name: body.newName,
      isBeepEnable,
      fullExitBeepsEnabled,
      isOutdoorMode,
      doorBellEnabled,
    });
  }),
);

/** Adds a repeater by its serial number. It connects by itself: nobody has to switch it on. */
function callRepeater(cloud: Cloud, hub: Hub, serial: string) {
  // Includes the serial numbers of hubs that aren't registered yet, so these are refused as hubs
  // and not as unknown numbers.
  const isHub = [...cloud.freeSerials, ...cloud.hubs.map((each) => each.serialNumber)];
  if (isHub.includes(serial)) return refuse.RepeaterCapabilityNotOnPanel;
  // This check must come before the next one: a repeater in use stays in `freeRepeaters`, as
  // connecting it doesn't take it off that list.
  if ([...cloud.usedRepeaters.values()].includes(serial)) return refuse.PanelAlreadyRegistered;
  if (!cloud.freeRepeaters.includes(serial)) return refuse.PanelNotExist;
  const commandId = hub.newCommandId();
  // Uses the same timer name as other additions, so `AbortAddDevice` can cancel this one, too.
  hub.after("learning", hub.stepTime, () => {
    hub.messages.push({ commandId, commandCode: 0 });
    // The repeater's record is the key, by which `remove` finds the serial number again.
    cloud.usedRepeaters.set(connectRepeater(hub), serial);
  });
  return { Value: commandId };
}

export const devices = [
  ...readers,
  request(
    "Panels/ModifyDevice",
    "command",
    { ...hubAccount, deviceId: int, name: text },
    ({ deviceId, name }, { hub }) => save(hub, hub.findDevice(deviceId), { Name: name }),
  ),
  operation(
    "Devices/InvokeApi",
    "RenameDevice",
    "command",
    { ...named, newName: text },
    ({ panelId, deviceId, deviceType, newName }, { hub }) => {
      // A name that is taken isn't an error for this method but the value false. Other problems
      // are returned as codes, and undefined, which means success, becomes true.
      const problem = save(hub, hub.findNumbered(panelId, deviceType, deviceId), { Name: newName });
      return problem === refuse.DuplicateDeviceName
        ? { Value: false }
        : (problem ?? { Value: true });
    },
  ),
  operation(
    "Devices/InvokeApi",
    "ModifyDevice",
    "command",
    { ...named, newName: text, securityMode: int, chime: bool, bypass: just(0), partition: int },
    ({ panelId, deviceId, deviceType, newName, securityMode, chime, partition }, { hub }) =>
      save(hub, hub.findNumbered(panelId, deviceType, deviceId), {
        Name: newName,
        securityMode,
        chime,
        ...partitions(partition),
      }),
  ),
  operation("Devices/InvokeApi", "AbortAddDevice", "command", emailHubAccount, (_, { hub }) => {
    // Both lines are needed: the first allows a new addition, the second keeps the timer from
    // reporting a timeout for the aborted one.
    hub.learning = undefined;
    hub.cancel("learning");
  }),
  operation("Devices/InvokeApi", "RemoveDevice", "command", named, (body, { cloud, hub }) =>
    remove(cloud, hub, hub.findNumbered(body.panelId, body.deviceType, body.deviceId)),
  ),
  request(
    "Panels/ModifyTag",
    "command",
    { ...hubAccount, deviceId: int, name: text, accessCode: optional(text) },
    ({ panelId, deviceId, name, accessCode }, { hub }) => {
      const tag = hub.findNumbered(panelId, deviceTypes.tag, deviceId);
      // Refuses "0000" but not "0010". An empty or absent code skips this check and the next.
      if (accessCode && /^0+$/.test(accessCode)) return refuse.Qb7AccessCodeOnlyZeros;
      // Without a code in the request, this is also true if another device has none. So the next
      // line asks for a code first.
      const isTaken = hub.devices.some((each) => each !== tag && each.accessCode === accessCode);
      if (accessCode && isTaken) return refuse.AccessCodeExists;
      // An absent code leaves the stored one as it is, whereas an empty one replaces it.
      return save(hub, tag, { Name: name, ...(accessCode !== undefined && { accessCode }) });
    },
  ),
  request(
    "ZolDevices/ModifyDevice",
    "command",
    { ...hubAccount, deviceId: int, modifyDeviceParameters: modifyParameters },
    ({ deviceId, modifyDeviceParameters: changes }, { hub }) => {
      const { deviceName: Name } = changes;
      const device = hub.findDevice(deviceId);
      if (changes.deviceType === 208) return save(hub, device, { Name });
      if (changes.deviceType === "ZWaveController") {
        // Takes the type and the name out of the rest, so that these request fields don't end up
        // in the device's record.
        const { deviceType, zwaveDeviceType, deviceName, ...settings } = changes;
        // A lock sensor stores these two itself. They aren't in its record.
        const { reportingInterval, ledIndication, ...fields } = settings;
        // The sensor gets the interval as its parameter 1 and the LED setting as parameter 2.
        if (device && reportingInterval !== undefined) {
          setParameters(hub, device, { 1: [reportingInterval], 2: [Number(ledIndication)] });
        }
        return save(hub, device, { Name, ...fields });
      }
      // Only the motion detectors are left at this point, so these fields exist.
      const { securityMode, chime, petImmune, partition } = changes;
      return save(hub, device, {
        Name,
        securityMode,
        chime,
        petImmune,
        ...partitions(partition),
      });
    },
  ),
  request(
    "Panels/UpdateDeviceAdditionalData",
    "hub",
    { ...hubAccount, deviceType: int, deviceId: int, devicePkId: int, additionalData: json },
    ({ devicePkId, additionalData }, { hub }) =>
      save(hub, hub.findDevice(devicePkId), { additionalData }),
  ),
  request(
    "panels/SetDeviceLockoutState",
    "command",
    { ...hubAccount, isLockout: just(false), deviceId: int },
    ({ deviceId }, { hub }) => save(hub, hub.findDevice(deviceId), { isLockout: false }),
  ),
  request(
    "Panels/AddDevice",
    "command",
    {
      ...account,
      panelId: id,
      deviceType: int,
      ownerUserId: int,
      partition: int,
      securityMode: int,
      isChime: bool,
      isNormallyOpen: bool,
      isPulseDevice: bool,
      utDeviceType: int,
      accessCode: optional(text),
      addDeviceParameters: optional(record({ deviceType: just(208), serialNumber: text })),
    },
    (body, { hub, cloud }) => {
      // A hub learns one device at a time. The next request has to wait until the addition is
      // finished, aborted or timed out.
      if (hub.learning) return refuse.AddDeviceInProgress;
      if (hub.state.ArmType !== 3) return refuse.PanelArmed;
      const serial = body.addDeviceParameters?.serialNumber;
      // A repeater is known by its serial number and needs no learning, so it leaves here, before
      // `hub.learning` is set.
      if (serial !== undefined) return callRepeater(cloud, hub, serial);
      // The setting's own number of digits is the required length: with 1234, a code must have 4
      // characters and "12345" is refused.
      const length = String(hub.configuration(3)).length;
      if (body.accessCode && body.accessCode.length !== length) {
        return refuse.TagAccessCodeWrongLength;
      }
      const commandId = hub.newCommandId();
      // Keeps the whole request, since the device's record can only be made once the device has
      // reported.
      hub.learning = { request: body, commandId };
      hub.after("learning", learningTime, () => {
        // Has to be cleared here, or each later request would be refused with
        // `AddDeviceInProgress`.
        hub.learning = undefined;
        hub.messages.push({ commandId, commandCode: learnTimeout });
      });
      return { Value: commandId };
    },
  ),
  request(
    "Panels/AbortRepeaterAddition",
    "command",
    { ...hubAccount, repeaterPanelId: text },
    ({ repeaterPanelId }, { cloud, hub }) => {
      hub.learning = undefined;
      // The app sends the number as text, and it is compared with the repeater's serial number,
      // not with the id of its record.
      const repeater = hub.repeaters.find((each) => each.serialNumber === repeaterPanelId);
      // The usual rules for removal apply, so an armed hub refuses. If the repeater hasn't been
      // added yet, the request succeeds without removing anything.
      if (repeater) return remove(cloud, hub, repeater);
    },
  ),
  request(
    "ZolDevices/RemoveDevice",
    "command",
    { ...hubAccount, deviceType: int, deviceId: int, isForced: just(false) },
    ({ deviceId }, { cloud, hub }) => remove(cloud, hub, hub.findDevice(deviceId)),
  ),
];
