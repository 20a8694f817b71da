/** `Status` of a rule and of the hub's last answer about it. */
export const ruleStatus = {
  obsolete: 3,
  disabled: 2,
  active: 1,
  pending: 0,
  reloading: -1,
  fail: 4,
} as const;

/** `StatusDescription`: why the hub refused or failed a rule. */
export const ruleStatusDescription = {
  DeviceNotFound: 1,
  OutOfRange: 2,
  OutOfMemory: 3,
  TimeoutExpired: 4,
  Busy: 5,
  RuleListFull: 6,
  RuleIdNotExists: 7,
  RuleSizeTooBig: 8,
  InvalidRuleLength: 9,
  InvalidActionLength: 10,
  InvalidNumberOfTriggers: 11,
  InvalidNumberOfActions: 12,
  InvalidActionType: 13,
  InvalidTriggerType: 14,
  ServerRuleIdExists: 15,
  InvalidTriggerDate: 16,
  GeneralError: 17,
  ParseError: 18,
} as const;

/** `TypeId` of a trigger. */
export const triggerTypes = {
  SmartHomeExtendedTrigger: 6,
  UserActionTrigger: 5,
  SysStateTrigger: 4,
  SchedulerWeekTrigger: 3,
  SchedulerDateTrigger: 2,
  SmartHomeTrigger: 1,
  ZolTrigger: 0,
} as const;

/** `Event` of a device trigger. Three names share code 5: a look-up by code finds `WaterAlert`. */
export const triggerEvents = {
  WaterAlert: 5,
  Alert: 5,
  UTAlert: 5,
  Temperature: 4,
  Detection: 3,
  Tamper: 2,
  Close: 1,
  Open: 0,
} as const;

/** `SystemState` of arm-mode triggers and actions. Not the codes of `armPartitions`. */
export const ruleSystemStates = {
  Alarm: 255,
  nightMode: 4,
  dayMode: 2,
  fullMode: 1,
  standby: 0,
} as const;

/** `ParamEquation` of a trigger. */
export const ruleParameterEquationEnum = {
  Irelevant: 0,
  Lower: 1,
  LowerOrEqual: 2,
  Equal: 3,
  NotEqual: 4,
  EqualOrHigher: 5,
  Higher: 6,
} as const;

/** `SmartHomeTriggerType` of a trigger. */
export const SmartHomeTriggerType = { Dimmer: 0, MIMO: 1, PowerStrip: 2 } as const;

/** Comparison labels. */
export const triggerParamEqs = {
  "Higher >": 6,
  "Equal or Higher >=": 5,
  "Not Equal <>": 4,
  "Equal =": 3,
  "Lower or Equal <=": 2,
  "Lower <": 1,
  "Not relevant": 0,
} as const;

/** Rule action kinds. */
export const actionTypes = {
  SystemAction: 0,
  ZolAction: 1,
  SmartHomeAction: 2,
  ContinuesAction: 3,
  RepetitiveAction: 4,
  UserNotificationAction: 5,
  ThirdPartyAction: 6,
} as const;

/** Outside-party action kinds. */
export const actionThirdTypes = { TakePhoto: 0, TakeVideo: 1 } as const;

/** Security-device action kinds. */
export const actionZolTypes = { Chime: 0, TakeVideo: 1 } as const;
