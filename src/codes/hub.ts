/** `AlarmState` of a hub. */
export const alarms = {
  none: 0,
  AlarmOn: 1,
  AlarmOnWithPanic: 2,
  WaterLeakageAlarmOn: 3,
  FireAlarmOn: 4,
  SafetyAlarm: 5,
  GlassBreakAlarm: 6,
  OtherAlarm: 7,
  PlayingSirens: 254,
} as const;

/** Every `AlarmState` that stands for an alarm. */
export type Alarm = Exclude<(typeof alarms)[keyof typeof alarms], 0>;

/**
 * `ArmType` of a hub. `none` means that the arm state is unknown; with any code not listed here the
 * hub is armed.
 */
export const armTypes = { none: -1, Disarmed: 3 } as const;

/** `Partition` of an armed hub, and `partition` of arm commands. */
export const armPartitions = { Full: 0, Day: 1, Night: 2, InArming: 3 } as const;

/** `FrtState` of a hub (fast response). */
export const frtState = { Normal: 0, Alarm: 1, Guard: 2 } as const;

/** `Source` of an event that started all sirens. */
export const sourceStartAllSirens = { rules: 1, ifttt: 128 } as const;

/**
 * `type` of a hub capability. The codes are powers of two, but are never added up: polls have an
 * entry for each capability.
 */
export const panelCapabilities = {
  exitDelayEnable: 4,
  ZWaveProgressEnabled: 8,
  Qb7AccessCodeSupport: 16,
  StartAllSirensDimmerTriggerMIMOPowerStripTapSupport: 512,
  PanelVersion4_7FeaturesSupport: 1024,
  PanelVersion5_2FeaturesSupport: 4096,
} as const;

/** `type` of a hub configuration. */
export const panelConfiguration = {
  exitDelayEnableType: 0,
  exitDelayTime: 1,
  qb7AccessCode: 3,
} as const;

/** How the hub is connected. */
export const panelCommErrorStatus = {
  Ok: 0,
  panelOffline: 1,
  movedToGSM: 2,
  movedToEthernet: 3,
  noSIM: 4,
  noGSM: 5,
} as const;

/** `PanelHierarchyType` of arm and disarm events. */
export const panelHierarchyType = { mainHub: 0, repeater: 1 } as const;

/** `PanelBatteryLevel` of a hub or repeater. */
export const panelBatteryLevelCodes = {
  noBattery: 0,
  critical: 1,
  low: 2,
  middle: 3,
  full: 4,
} as const;

/** `CommunicationLink` and `PrimaryLink` of a hub. */
export const mainChannel = { Ethernet: 1, GSM: 2 } as const;

/** `BackupChannelStatus` of the backup-link test. */
export const backupChannelStatusCodes = {
  InProcess: 0,
  Success: 1,
  Skipped: 2,
  Failed: 3,
} as const;

/** `BackupChannelStatusDescription`: why the backup-link test failed. */
export const backupChannelErrorCodes = {
  NotValid: 0,
  HardwareProblem: 1,
  NoLink: 2,
  NoSimCard: 3,
  SimCardLocked: 4,
  NetworkError: 5,
  BadReception: 6,
  RsuInProcess: 7,
  MaxTimeOut: 8,
} as const;
