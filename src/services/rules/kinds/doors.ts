import type { Device } from "@/services/devices/device";
import { getActionCode, getTriggerCode } from "@/services/rules/rule_codes";
import {
  garageCommand,
  garageReport,
  glassBreakReport,
  lockCommand,
  lockReport,
  lockSensorReport,
} from "@/services/rules/zwave_texts";
import {
  type ActionKind,
  readNumber,
  readParameters,
  type TriggerKind,
  zwaveAction,
  zwaveTrigger,
} from "./kind";

const locked = 255;

/** Whether the lock is locked, not unlocked. */
export const lockTrigger: TriggerKind<boolean> = {
  make: (device, isLocked) => zwaveTrigger(device, lockReport(isLocked)),
  read: (part) => (getTriggerCode(part) === "b8" ? readNumber(part) === locked : undefined),
};

export const lockAction: ActionKind<boolean> = {
  make: (device, isLocked) => zwaveAction(device, lockCommand(isLocked)),
  read: (part) => (getActionCode(part) === "c5" ? readNumber(part) === locked : undefined),
};

/** Whether the garage door is open, not closed. What can't be read counts as open. */
export const garageTrigger: TriggerKind<boolean> = {
  make: (device, isOpen) => zwaveTrigger(device, garageReport(isOpen)),
  read: (part) =>
    getTriggerCode(part) === "b16" ? (readParameters(part).state ?? 255) === 255 : undefined,
};

export const garageAction: ActionKind<boolean> = {
  make: (device, isOpen) => zwaveAction(device, garageCommand(isOpen)),
  read: (part) =>
    getActionCode(part) === "c21" ? (readParameters(part).targetValue ?? 255) === 255 : undefined,
};

/** The event that a lock sensor sends when it is locked or unlocked, which depends on how it is mounted. */
export const getLockEvent = (device: Device, isLocked: boolean): number =>
  isLocked === (device.get("lockedPosition") === "Vertical") ? 2 : 0;

/** The event of the lock sensor: one that tells neither state is kept. */
export const lockSensorTrigger: TriggerKind<number> = {
  make: (device, event) => zwaveTrigger(device, lockSensorReport(event)),
  read: (part) => (getTriggerCode(part) === "b17" ? readParameters(part).mevent : undefined),
};

export const glassBreakTrigger = (device: Device) =>
  zwaveTrigger(device, glassBreakReport(device.get("Id")));
