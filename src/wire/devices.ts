import type { PanelSettings, PanelState } from "./hubs";
import type { InstallationInfo } from "./installer";
import type {
  Account,
  CommandReply,
  EmailHubAccount,
  FlagReply,
  HubAccount,
  Id,
  JsonText,
  Reply,
  Time,
} from "./reply";

/** Z-Wave data of a device; values are always text. */
export interface DeviceAttribute {
  name: string;
  value: string;
}

/** The content of `additionalData`. Each kind of device has a few of these keys. */
export interface AdditionalData {
  /** Whether a switch with several channels is a power strip. */
  isPowerStrip?: boolean;
  /** Whether "on" and "off" are swapped for a switch. */
  reverseSwitch?: boolean;
  /** Where the home screen shows a repeater: 0 on the left, 1 on the right. */
  dashboardPosition?: number;
  /** Whether a repeater's software is being updated. */
  inRSU?: boolean;
  isNormallyOpen?: boolean;
  isPulseDevice?: boolean;
  utDeviceType?: number;
  /**
   * Whether a module controls a smoke cannon. The next field then holds the `Id` of the endpoint
   * for each role.
   */
  isSmokeCannon?: boolean;
  smokeCannonEndpointsConfigurations?: Record<"liquid" | "error" | "arm" | "fire", number>;
  /**
   * A module's input settings: by the input's number, then by `InputConfigurationsKeys`. Thresholds
   * may be texts as the user typed them.
   */
  inputsConfigurationsValues?: Record<string, Record<string, boolean | number | string>>;
  /** Whether the app has sent a module's outputs their first settings. */
  isFirstTimeSetOutputConfigurationsValues?: boolean;
  /** Whether the user can switch a module's output in the app. */
  controlEnabled?: boolean;
  /**
   * Whether an infrared extender was set up, and how: by a code (`method` 0) or by learning (1).
   * `value` is the code, or says which commands were learned.
   */
  isConfigured?: boolean;
  method?: number;
  value?: number | string;
}

/** One device of a hub or a repeater. Each kind has some of the optional fields. */
export interface DeviceRecord
  extends Partial<MotionFields>,
    Partial<OwnedFields>,
    Partial<ReaderFields>,
    Partial<TransmitterFields>,
    Partial<RepeaterFields>,
    Partial<SpecialZwaveFields>,
    Partial<ZwaveSettings>,
    Partial<NestFields>,
    Partial<CloudCameraFields>,
    Partial<HdCameraFields> {
  /** Key of the device on the server, unique across hubs. */
  PkId: number;
  /**
   * The device's number on its hub, counted for each type. For Z-Wave devices, the number of the
   * node or endpoint.
   */
  Id: number;
  Type: number;
  /** Only for Z-Wave devices. Not reliable, so the app works it out again from `attributes`. */
  subType?: number | null;
  Name: string;
  /** The hub or repeater that the device belongs to. For a repeater itself, the main hub. */
  PanelId: number;
  /** Of an endpoint: `PkId` of its root device. */
  ParentDeviceId?: number | null;
  serialNumber: string;
  isTampered?: boolean | null;
  hasLowBattery?: boolean | null;
  /** The hub lost contact with the device. */
  hasSupervisionFault?: boolean | null;
  isOpen?: boolean | null;
  isLocked?: boolean | null;
  /** A keypad that locked itself after wrong codes. */
  isLockout?: boolean | null;
  /** From 0 (no link) to 5 (best); 6 too close, -1 no reading. */
  rfLevel?: number | null;
  /** In percent; 101 if the device has no gauge, 255 full. */
  batteryLevel?: number | null;
  /** Whole °C; 90 not calibrated. */
  temperatureLevel?: number | null;
  /** 2 all time, 8 immediate, 16 entry/exit, 32 walk-through. */
  securityMode?: number | null;
  dayPartition: boolean;
  nightPartition: boolean;
  chime: boolean;
  /** Data that only the app uses. The server returns it unchanged. */
  additionalData?: JsonText | null;
  attributes?: DeviceAttribute[] | null;
  addedOrResetTime: Time;
  updateTime: Time;
}

interface MotionFields {
  petImmune: boolean | null;
}

/** Tags and key fobs. */
interface OwnedFields {
  /** A user's `id`. */
  owner: number | null;
  userName: string | null;
  accessCode: string | null;
}

/** Tag and keypad readers. */
interface ReaderFields {
  isOutdoorMode: boolean | null;
  doorBellEnabled: boolean | null;
  isBeepEnable: boolean | null;
  fullExitBeepsEnabled: boolean | null;
}

/** Always null: the values are in `additionalData`. */
interface TransmitterFields {
  isNormallyOpen: boolean | null;
  isPulseDevice: boolean | null;
  utDeviceType: number | null;
}

interface RepeaterFields {
  panelState: PanelState;
  panelSettings: PanelSettings;
  panelInstallationInfo: InstallationInfo | null;
}

/**
 * Settings of Z-Wave devices whose model the server recognises. They have the same names in polls
 * and in requests.
 */
export interface ZwaveSettings {
  lockedPosition: "Horizontal" | "Vertical";
}

interface SpecialZwaveFields {
  glassBreakBrokenState: boolean;
  isStateLocked: boolean | null;
}

interface NestFields {
  NestId: string;
  NestName: string;
  HomeId: string;
  IsOnline: boolean;
  CanCool: boolean;
  CanHeat: boolean;
  HasFan: boolean;
  FanTimerActive: boolean;
  HasLeaf: boolean;
  HvacMode: "heat" | "cool" | "heat-cool" | "off";
  AmbientTemperatureC: number;
  AmbientTemperatureF: number;
  TargetTemperatureC: number;
  TargetTemperatureF: number;
  TargetTemperatureLowC: number;
  TargetTemperatureLowF: number;
  TargetTemperatureHighC: number;
  TargetTemperatureHighF: number;
}

interface CloudCameraFields {
  CameraId: string;
  Available: boolean;
  ExternalAvailable: boolean;
  AddStatus: string;
  ZoneProfile: "Armed" | "Silent" | "Disarmed" | "Private" | "Custom";
  RecResolution: string;
  FirmwareVersion: string;
  SupportsWirelessMode: boolean;
  Ssid: string;
  Model: string;
  MacAddress: string;
}

interface HdCameraFields {
  Uid: string;
  /** Encrypted, like `Password`. */
  Username: string;
  Password: string;
  MacAddress: string;
}

interface RenameDeviceBody extends EmailHubAccount {
  methodToInvoke: "RenameDevice";
  /** The device's `Id`. */
  deviceId: number;
  newName: string;
  deviceType: number;
}

/** `partition`: 6 day and night, 2 day, 4 night, 0 neither. */
interface ModifySecurityDeviceBody extends EmailHubAccount {
  methodToInvoke: "ModifyDevice";
  deviceId: number;
  newName: string;
  deviceType: number;
  securityMode: number;
  chime: boolean;
  bypass: 0;
  partition: number;
}

interface ModifyReaderBody extends EmailHubAccount {
  methodToInvoke: "ModifyTagReader" | "ModifyTagReaderKeypad";
  deviceId: number;
  newName: string;
  isBeepEnable: boolean | null;
  activateDoorlock?: boolean | null;
  fullExitBeepsEnabled: boolean | null;
  isOutdoorMode: boolean | null;
  doorBellEnabled: boolean | null;
  loudSosEnabled?: boolean | null;
  doorlockId?: number;
}

interface AbortAddDeviceBody extends EmailHubAccount {
  methodToInvoke: "AbortAddDevice";
}

interface RemoveDeviceBody extends EmailHubAccount {
  methodToInvoke: "RemoveDevice";
  deviceType: number;
  deviceId: number;
}

/** For Z-Wave devices whose model the server recognises. */
export interface ZwaveDeviceParameters extends Partial<ZwaveSettings> {
  deviceType: "ZWaveController";
  /** The attribute `RecognizedDeviceType`. */
  zwaveDeviceType: string;
  deviceName: string;
  /** Resets a glass-break detector. */
  glassBreakBrokenState?: false;
  /** Seconds, 30 to 127. */
  reportingInterval?: number;
  ledIndication?: Id;
}

export type ModifyDeviceParameters =
  | {
      deviceType: "PirMotionDetector" | "PhotoPir";
      deviceName: string;
      securityMode: number;
      chime: boolean;
      bypass: 0;
      petImmune: boolean | null;
      partition: number;
    }
  | ZwaveDeviceParameters
  | { deviceType: 208; deviceName: string };

export interface AddDeviceBody extends Account {
  /** The hub or repeater that is to learn the device. */
  panelId: Id;
  deviceType: number;
  /** A user's `id`, 0 for none. */
  ownerUserId: number;
  partition: number;
  securityMode: number;
  isChime: boolean;
  isNormallyOpen: boolean;
  isPulseDevice: boolean;
  utDeviceType: number;
  accessCode?: string;
  addDeviceParameters?: { deviceType: 208; serialNumber: string };
}

export interface DeviceRequests {
  /** `deviceId` is the `PkId`. */
  "Panels/ModifyDevice": { body: HubAccount & { deviceId: number; name: string }; reply: Reply };
  "Devices/InvokeApi": {
    body:
      | RenameDeviceBody
      | ModifySecurityDeviceBody
      | ModifyReaderBody
      | AbortAddDeviceBody
      | RemoveDeviceBody;
    reply: FlagReply;
  };
  /** `deviceId` is the `Id`; `accessCode` "" removes the code. */
  "Panels/ModifyTag": {
    body: HubAccount & { deviceId: number; name: string; accessCode?: string };
    reply: Reply;
  };
  /** `deviceId` is the `PkId`. */
  "ZolDevices/ModifyDevice": {
    body: HubAccount & { deviceId: number; modifyDeviceParameters: ModifyDeviceParameters };
    reply: Reply;
  };
  /** `deviceId` is the `Id`; the whole text is replaced. */
  "Panels/UpdateDeviceAdditionalData": {
    body: HubAccount & {
      deviceType: number;
      deviceId: number;
      devicePkId: number;
      additionalData: JsonText;
    };
    reply: Reply;
  };
  /** `deviceId` is the `PkId`. */
  "panels/SetDeviceLockoutState": {
    body: HubAccount & { isLockout: false; deviceId: number };
    reply: Reply;
  };
  "Panels/AddDevice": { body: AddDeviceBody; reply: CommandReply };
  "Panels/AbortRepeaterAddition": { body: HubAccount & { repeaterPanelId: string }; reply: Reply };
  /** Removes a repeater and its devices; `deviceId` is the `PkId`. */
  "ZolDevices/RemoveDevice": {
    body: HubAccount & { deviceType: number; deviceId: number; isForced: false };
    reply: Reply;
  };
}
