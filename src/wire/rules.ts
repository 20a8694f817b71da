import type { HubAccount, JsonText, Reply, Time } from "./reply";

/** Wall-clock time of the hub without a zone: "2024-05-02T10:00:00.000". */
type LocalTime = string;

/**
 * Refers to a device. For an endpoint, `DeviceId` is the `Id` of its root device, and `DevicePkId`
 * is the endpoint's own `PkId`.
 */
export interface RuleDevice {
  DeviceId: number;
  DeviceType: number;
  DevicePkId: number;
}

export interface DeviceTrigger extends RuleDevice {
  TypeId: 0;
  /** 0 open, 1 closed, 2 tamper, 3 motion, 4 temperature, 5 smoke, flood or transmitter. */
  Event: number;
  /** Temperature: 1 lower, 6 higher; else 0. */
  ParamEquation: number;
  ParamValue: number;
  DataHysteresis: number;
  isSynchronized?: boolean;
}

export interface ZwaveTrigger extends RuleDevice {
  TypeId: 1;
  Actions: JsonText;
  isSynchronized?: boolean;
}

/** `Duration` in minutes, 0 for a single moment. */
export interface DayTrigger {
  TypeId: 2;
  FromDate: LocalTime;
  Duration: number;
}

export interface WeeklyTrigger {
  TypeId: 3;
  FromDate: LocalTime;
  UntilDate: LocalTime;
  /** The sum of 64 for Monday, 32 for Tuesday, … 1 for Sunday. New schedules add 128. */
  DaysOfWeek: number;
  Duration: number;
}

interface ArmModeTrigger {
  TypeId: 4;
  PartitionId: 0;
  /** 0 disarmed, 1 away, 2 day, 4 night, 255 alarm. */
  SystemState: number;
}

interface TapTrigger {
  TypeId: 5;
}

export interface ExtendedZwaveTrigger {
  TypeId: 6;
  DeviceId: number;
  DevicePkId: number;
  SmartHomeTriggerType: number;
  ParamEquation: number;
  EndPoint: number;
  FirstParamValue: number;
  SecondParamValue: number;
  isSynchronized?: boolean;
}

export type ScheduleTrigger = DayTrigger | WeeklyTrigger;
export type HouseTrigger = ArmModeTrigger | TapTrigger;
export type AnyDeviceTrigger = DeviceTrigger | ZwaveTrigger | ExtendedZwaveTrigger;
export type RuleTrigger = ScheduleTrigger | HouseTrigger | AnyDeviceTrigger;

export interface HubAction {
  TypeId: 0;
  PartitionId: 0;
  /** 0 disarm, 1 away, 2 day, 4 night. */
  SystemState: number;
}

/** All sirens: `DeviceType` 24, `DeviceId` 255, no `DevicePkId`. */
export interface DeviceAction {
  TypeId: 1;
  DeviceId: number;
  DeviceType: number;
  DevicePkId?: number;
  /** 0 record, 1 chime, 2 all sirens. */
  Action: number;
  ActionParameters: number;
  isSynchronized?: boolean;
}

export interface ZwaveRuleAction extends RuleDevice {
  TypeId: 2;
  Actions: JsonText;
}

/** On, then off after `Duration` minutes. */
export interface TimedAction {
  TypeId: 3;
  FirstActionData: JsonText;
  SecondActionData: JsonText;
  Duration: number;
}

interface RandomAction {
  TypeId: 4;
  FirstActionData: JsonText;
  SecondActionData: JsonText;
}

export interface MessageAction {
  TypeId: 5;
  /** 1 text, 0 wake-up. */
  Operation: number;
  /** Missing in some wake-ups. */
  CaptionMessage?: string;
}

interface CameraAction {
  TypeId: 6;
  Action: 0;
  ActionParameter: 0;
}

export type RuleAction =
  | HubAction
  | DeviceAction
  | ZwaveRuleAction
  | TimedAction
  | RandomAction
  | MessageAction
  | CameraAction;

interface RuleFields {
  /** 0 when new. */
  Id: number;
  Name: string;
  /** 0 pending, 1 active, 2 disabled, 3 obsolete, 4 fail. */
  Status: number;
  Triggers: RuleTrigger[];
  Actions: RuleAction[];
}

/** A rule as polls return it. */
export interface RuleRecord extends RuleFields {
  LastExecuted: Time | null;
  /** Null while the rule runs. */
  LastExecutionStopped?: Time | null;
  LastPanelStatusResponse: { Status: number; StatusDescription: number } | null;
}

/** A rule as the app sends it. The server spells `LastExecutionStoppped` with three p's. */
export interface RuleToSave extends RuleFields {
  LastExecuted: null;
  LastExecutionStoppped: null;
  LastPanelStatusResponse: null;
}

export interface RuleRequests {
  "rules/AddRule": { body: HubAccount & { Rule: RuleToSave }; reply: Reply & { RuleId?: number } };
  "rules/ModifyRule": { body: HubAccount & { ruleId: number; Rule: RuleToSave }; reply: Reply };
  /** `status`: 1 on, 2 off. */
  "rules/UpdateRuleStatus": {
    body: HubAccount & { ruleId: number; status: number };
    reply: Reply;
  };
  "rules/DeleteRule": { body: HubAccount & { ruleId: number }; reply: Reply };
  "rules/ExecuteRule": { body: HubAccount & { RuleId: number }; reply: Reply };
  "rules/StopExecuteRule": { body: HubAccount & { RuleId: number }; reply: Reply };
}
