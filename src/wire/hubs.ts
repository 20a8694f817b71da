import type { Account, FlagReply, HubAccount, Id, NumericHubAccount, Reply, Time } from "./reply";

/** A hub in the account's list. */
export interface HubEntry {
  Id: number;
  PanelId: number;
  Name: string;
  IsDefault: boolean;
}

export interface PanelInfo {
  PanelId: number;
  Name: string;
  SerialNumber?: string;
}

/** State of a hub or a repeater. */
export interface PanelState extends SystemState {
  PanelId: number;
  /**
   * False while the hub or repeater hasn't taken over the last changes. The app then refuses
   * others.
   */
  IsSynchronized: boolean;
  IsZWaveEnabled: boolean;
  /** Link in use: 1 Ethernet, 2 cellular. */
  CommunicationLink: number;
  IsSimCardReady: boolean;
  /** From 0 (none) to 5. */
  ReceptionLevel: number;
  /** 0 testing, 1 good, 2 skipped, 3 failed. */
  BackupChannelStatus: number;
  BackupChannelStatusDescription: number;
  IsMainPowerConnected: boolean;
  /** 0 none, 1 critical, 2 low, 3 middle, 4 full. */
  PanelBatteryLevel: number;
}

/** State of the hub and its repeaters together. */
export interface SystemState {
  /** 3 disarmed, -1 unknown, any other value armed. */
  ArmType: number;
  /** 0 away, 1 day, 2 night. */
  Partition: number;
  /** 1 while the exit delay runs. */
  ArmDelayedState: number;
  ArmForcedState: number;
  /** 0 none, 1 intrusion, 2 panic, 3 water, 4 fire, 5 safety, 6 glass, 7 other, 254 all sirens. */
  AlarmState: number;
  AlarmStateTime: Time | null;
  /** The device that raised the alarm. */
  DeviceName: string | null;
  /** Fast response: 0 none, 1 can be called, 2 called. */
  FrtState: number;
  IsPanelOffline: boolean;
}

export interface TemperatureDevice {
  Id: number;
  Name: string;
  Type: number;
  PkId: number;
}

interface BillingParameters {
  saveDataUrl: string;
  saveDataApiKey: string;
  redirectUrl: string;
}

export interface PanelSettings {
  TimeZone: { TimeZoneId: number; CountryCode: string };
  OffsetFromUtcInMinutes: number;
  /** 0 Celsius, 1 Fahrenheit. */
  TemperatureUnit: number;
  DefaultTemperatureDevice: TemperatureDevice | null;
  /** Selectable exit delays in seconds. */
  AvailableDelayTimes: number[];
  TagAccessCodeAvailableLengths?: number[];
  TagAccessCodeMinLength?: number;
  TagAccessCodeMaxLength?: number;
  GuardAccessCodeLength?: number;
  /** 3 = Ethernet and cellular. */
  InstalledModules: number;
  /** 1 Ethernet, 2 cellular. */
  PrimaryLink: number;
  billingParameters?: BillingParameters;
}

/** 0 exit delay on, 1 its seconds, 3 keypad access code. */
export interface PanelConfiguration {
  type: number;
  value: boolean | number | string;
}

export interface PanelCapability {
  type: number;
  value: boolean;
}

export interface ServiceModeInfo {
  isServiceMode: boolean;
  serviceModeEndTime: Time | null;
}

export interface PanelSettingsBody extends HubAccount {
  methodToInvoke: "GetPanelSettings";
}

/** A group of settings that is left out stays unchanged. */
interface SetPanelDataBody extends HubAccount {
  panelGeneralSettings?: { panelName: string };
  timeZoneSettings?: { timeZoneId: Id };
  temperatureSettings?: {
    temperatureUnit: number;
    defaultTemperatureDeviceType?: number;
    defaultTemperatureDeviceId?: number;
    defaultTemperatureDevicePkId?: number;
  };
}

export interface HubRequests {
  "panels/GetUserPanels": { body: Account; reply: Reply & { Panels?: HubEntry[] } };
  "panels/SetDefaultPanel": { body: HubAccount; reply: Reply };
  "Panels/LeavePanel": { body: HubAccount; reply: Reply };
  "Panels/SetPanelData": { body: SetPanelDataBody; reply: Reply };
  "Panels/SetPanelConfigurations": {
    body: HubAccount & { panelConfigurations: PanelConfiguration[] };
    reply: Reply;
  };
  "Panels/SetPanelApn": {
    body: HubAccount & {
      phoneNumber: string;
      apnAddress: string;
      apnUser: string;
      apnPassword: string;
    };
    reply: FlagReply;
  };
  "Panels/ServiceModeStart": { body: NumericHubAccount; reply: Reply };
  "Panels/ServiceModeExtend": { body: NumericHubAccount; reply: Reply };
  "Panels/ServiceModeEnd": { body: NumericHubAccount; reply: Reply };
}
