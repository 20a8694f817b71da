import { codes } from "@/codes";
import { getDeviceTypeString } from "@/codes/lookups/devices";
import type { IconName } from "@/common/icons";
import { findText, getText, texts } from "@/i18n/manager";
import { getFormattedDateTimeByPattern } from "@/lib/util";
import type { Device } from "@/services/devices/device";
import { getDeviceIcon } from "@/services/devices/device_icon";
import { devicesManager } from "@/services/devices/devices_manager";
import { getIconFor, getTypeName } from "@/services/rules/actions_manager";
import { getArmMode } from "@/services/rules/arm_modes";
import { deviceTriggers } from "@/services/rules/kinds";
import { getLockEvent, lockSensorTrigger } from "@/services/rules/kinds/doors";
import { type AnyTrigger, readParameters } from "@/services/rules/kinds/kind";
import { cameraAction, contactTrigger } from "@/services/rules/kinds/security_devices";
import { allSirensAction } from "@/services/rules/kinds/without_device";
import { getActionCode, getActionKind, getTriggerCode } from "@/services/rules/rule_codes";
import {
  getDevice,
  getPendingHubName,
  isMissing,
  type RulePart,
} from "@/services/rules/rule_parts";
import { rulesSchedules, type ScheduleCode } from "@/services/rules/rules_schedules";
import { getStart, readSchedule } from "@/services/rules/schedules";
import { getEventType } from "@/services/rules/triggers_manager";
import type {
  AnyDeviceTrigger,
  HouseTrigger,
  RuleAction,
  ScheduleTrigger,
  TimedAction,
} from "@/wire/rules";

/** How the editor shows a trigger or an action. */
export interface PartRow {
  icon: IconName;
  title: string;
  note?: string;
  /** The address of the screen that changes it, relative to the rule's address. */
  place?: string;
  /** Whether the device was removed or can't be reached. */
  isMissing?: boolean;
}

const { dateTimePatternTypes, subdeviceTypes } = codes;
const { ContinuesAction, SystemAction, ThirdPartyAction, UserNotificationAction } =
  codes.actionTypes;
const { SmartHomeExtendedTrigger } = codes.triggerTypes;
const unknownIcon = "smart-rules";

const nameOf = (event: string) => findText(["rules", "newEventTypes", event]) ?? event;

/**
 * Returns the name of a kind of schedule. The second part is in brackets, so that the grammar is
 * right in every language.
 */
export function nameSchedule(code: ScheduleCode): string {
  const { name, duration } = rulesSchedules[code];
  const { durations, schedules } = texts.rules;
  return `${schedules[name]} (${durations[duration]})`;
}

export function scheduleRow(trigger: ScheduleTrigger): PartRow {
  const schedule = readSchedule(trigger);
  return {
    icon: rulesSchedules[schedule.code].icon,
    title: nameSchedule(schedule.code),
    note: getFormattedDateTimeByPattern(getStart(schedule), dateTimePatternTypes.dateAndTime),
    place: "triggers/schedule",
  };
}

export function houseTriggerRow(trigger: HouseTrigger): PartRow {
  const { armModes } = texts.rules;
  const mode = getArmMode(trigger);
  if (!mode) return { icon: "icon-ic_tap_action", title: armModes.tap };
  return { icon: mode.icon, title: armModes[mode.systemState], place: "triggers/change/arm-modes" };
}

export function deviceTriggerRow(trigger: AnyDeviceTrigger): PartRow {
  const device = getDevice(trigger);
  return {
    icon: iconOf(device),
    title: nameOf(getTriggerEvent(trigger, device)),
    note: getPendingNote(trigger) ?? getDeviceName(device, getEndpoint(trigger)),
    place: "triggers/change/devices",
    isMissing: isMissing(trigger),
  };
}

function iconOf(device: Device | undefined): IconName {
  if (!device) return "icon-ic_smart_rules";
  return (getDeviceIcon(device.get("Type"), device.getSubTypeName()) || unknownIcon) as IconName;
}

/**
 * Text keys by the type of device, for triggers that fit no kind in `deviceTriggers`, such as
 * tamper.
 */
const eventsByType: Partial<Record<string, string>> = {
  MagneticContact: "Tamper",
  UniversalTransmitterSecurity: "Tamper",
  UniversalTransmitter: "UTAlert",
  WaterLeakageDetector: "WaterAlert",
  SmokeDetector: "Alert",
};

/** Returns the trigger's text key in `rules.newEventTypes`. */
function getTriggerEvent(trigger: AnyDeviceTrigger, device: Device | undefined): string {
  const type = device?.get("Type");
  const own = deviceTriggers.find(
    ({ devices, is }: AnyTrigger) =>
      is(trigger, device) && devices.some((each) => each.type && each.type === type),
  );
  const ofType = own?.name ?? eventsByType[getDeviceTypeString(type) ?? ""];
  if (ofType) return ofType;
  const event = getEventType(trigger);
  const code = getTriggerCode(trigger);
  if (code === contactTrigger.code) return contactTrigger.name;
  if (code === lockSensorTrigger.code && device) return getLockSensorEvent(trigger, device);
  const isDimmer = device?.get("subType") === subdeviceTypes.ZWaveDimmer;
  if (isDimmer || trigger.TypeId === SmartHomeExtendedTrigger) return event ?? "z-wave";
  return !event || event === "z-wave" ? "z-waveUnknown" : event;
}

function getLockSensorEvent(trigger: AnyDeviceTrigger, device: Device): string {
  const { mevent } = readParameters(trigger);
  if (mevent === undefined) return "z-wave_lockSensor";
  const isLocked = mevent === getLockEvent(device, true);
  return `z-wave_lockSensor_${isLocked ? "locked" : "unlocked"}`;
}

/** `at` is the action's index in the rule, since there may be several actions for one device. */
export function actionRow(action: RuleAction, at?: number): PartRow {
  const mode = getArmMode(action);
  return {
    icon: mode?.icon ?? getIconFor(action) ?? unknownIcon,
    title: nameOf(getTypeName(action)),
    note: getPendingNote(action) ?? describeAction(action),
    place: getPlace(action, at),
    isMissing: isMissing(action),
  };
}

const messageStart = 30;

function describeAction(action: RuleAction): string | undefined {
  if (isMissing(action)) return texts.rules.messages.missingDevice;
  const mode = getArmMode(action);
  if (mode) return texts.rules.armModes[mode.systemState];
  if (action.TypeId === UserNotificationAction) {
    return action.CaptionMessage?.slice(0, messageStart);
  }
  if (getActionCode(action) === allSirensAction.code) return texts["play-sirens"];
  if (action.TypeId === ThirdPartyAction) return undefined;
  const name = getDeviceName(getDevice(action), getEndpoint(action));
  return action.TypeId === ContinuesAction ? `${writeDuration(action)}  ${name}` : name;
}

function writeDuration({ Duration }: TimedAction): string {
  return `(${Math.floor(Duration / 60)}${texts.h}:${Duration % 60}${texts.m})`;
}

/** Returns `undefined` if there is nothing to choose for the action. Cameras share one screen. */
function getPlace(action: RuleAction, at?: number): string | undefined {
  if (action.TypeId === SystemAction) return "actions/arm-modes";
  const kind = getActionKind(action);
  if (!kind || !("read" in kind || kind === cameraAction)) return undefined;
  const { code } = kind;
  const device = kind === cameraAction ? undefined : getDevice(action);
  if (!device) return `actions/devices/${code}`;
  const which = at === undefined ? "" : `/${at}`;
  return `actions${which}/devices/${code}/${device.get("PkId")}/${device.get("Type")}`;
}

function getPendingNote(part: RulePart): string | undefined {
  const hubName = getPendingHubName(part);
  return hubName ? getText(["rules", "status", "pendingDevice"], { hubName }) : undefined;
}

/** The number of the outlet or output that a part names besides its root device. */
function getEndpoint(part: RulePart): number | undefined {
  const { properties1, properties2 } = readParameters(part);
  return "Event" in part
    ? undefined
    : properties2?.destinationEndPoint || properties1?.sourceEndPoint;
}

function getDeviceName(device: Device | undefined, endpoint: number | undefined): string {
  if (!device) return texts.rules.messages.missingDevice;
  const part =
    endpoint && !device.isMultiChannelEndpoint()
      ? devicesManager.findWhere({ ParentDeviceId: Number(device.id), Id: endpoint })
      : undefined;
  return (part ?? device).get("Name") ?? "";
}
