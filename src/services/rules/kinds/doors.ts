import { codes } from "@/codes";
import type { Device } from "@/services/devices/device";
import * as zwave from "@/services/rules/zwave_texts";
import {
  type ActionKind,
  always,
  commandsTo,
  type PlainTrigger,
  readNumber,
  readParameters,
  reportsOf,
  type TriggerKind,
  zwaveAction,
  zwaveTrigger,
} from "./kind";

const { ZWaveDoorLock, ZWaveGarageDoorController, ZWaveGlassBreakDetector, ZWaveLockSensor } =
  codes.subdeviceTypes;

const locked = 255;

/** The choice is true for "locked" and false for "unlocked". */
export const lockTrigger = {
  code: "b8",
  name: "Open",
  icon: "icon-ic_door_lock",
  cause: "door",
  ...reportsOf(ZWaveDoorLock),
  make: (device, isLocked) => zwaveTrigger(device, zwave.lockReport(isLocked)),
  read: (trigger) => readNumber(trigger) === locked,
} satisfies TriggerKind<boolean>;

export const lockAction = {
  code: "c5",
  name: "z-lock",
  icon: "icon-ic_door_lock",
  follows: always,
  ...commandsTo(ZWaveDoorLock),
  make: (device, isLocked) => zwaveAction(device, zwave.lockCommand(isLocked)),
  read: (action) => readNumber(action) === locked,
} satisfies ActionKind<boolean>;

/** The choice is true for "open" and false for "closed". A missing state is taken for "open". */
export const garageTrigger = {
  code: "b16",
  name: "z-wave_garageDoorController",
  icon: "icon-ic_garage_door",
  cause: "garage",
  ...reportsOf(ZWaveGarageDoorController),
  make: (device, isOpen) => zwaveTrigger(device, zwave.garageReport(isOpen)),
  read: (trigger) => (readParameters(trigger).state ?? 255) === 255,
} satisfies TriggerKind<boolean>;

export const garageAction = {
  code: "c21",
  name: "z-GARAGEDoor",
  icon: "icon-ic_garage_door",
  follows: always.filter((cause) => cause !== "garage"),
  ...commandsTo(ZWaveGarageDoorController),
  make: (device, isOpen) => zwaveAction(device, zwave.garageCommand(isOpen)),
  read: (action) => (readParameters(action).targetValue ?? 255) === 255,
} satisfies ActionKind<boolean>;

/**
 * Returns the event that a lock sensor sends when the door is locked or unlocked. It depends on the
 * key position that the user has set as "locked".
 */
export const getLockEvent = (device: Device, isLocked: boolean): number =>
  isLocked === (device.get("lockedPosition") === "Vertical") ? 2 : 0;

/** The choice is the sensor's event itself, so that an event with another meaning is kept. */
export const lockSensorTrigger = {
  code: "b17",
  name: "z-wave_lockSensor",
  icon: "icon-lock_sensor",
  cause: "door",
  ...reportsOf(ZWaveLockSensor),
  make: (device, event) => zwaveTrigger(device, zwave.lockSensorReport(event)),
  read: (trigger) => readParameters(trigger).mevent,
} satisfies TriggerKind<number>;

export const glassBreakTrigger = {
  code: "b15",
  name: "z-wave_glassBreakDetector",
  icon: "icon-ic_break_sensor",
  cause: "danger",
  ...reportsOf(ZWaveGlassBreakDetector),
  make: (device) => zwaveTrigger(device, zwave.glassBreakReport(device.get("Id"))),
} satisfies PlainTrigger;
