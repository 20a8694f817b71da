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

/** What `additionalData` holds, each key for its kind of device. */
export interface AdditionalData {
  /** A multi-channel switch is a power strip. */
  isPowerStrip?: boolean;
  /** A switch is wired the other way round. */
  reverseSwitch?: boolean;
  /** Of a repeater: its slot on the dashboard. */
  dashboardPosition?: number;
  /** A repeater's software is being updated. */
  inRSU?: boolean;
  isNormallyOpen?: boolean;
  isPulseDevice?: boolean;
  utDeviceType?: number;
  /** Of a module: its inputs and outputs work a smoke cannon, each role by one endpoint's `Id`. */
  isSmokeCannon?: boolean;
  smokeCannonEndpointsConfigurations?: Record<"liquid" | "error" | "arm" | "fire", number>;
  /** By input, then by the setting's place; thresholds may be text as the user typed them. */
  inputsConfigurationsValues?: Record<string, Record<string, boolean | number | string>>;
  /** A module's outputs have got their first settings. */
  isFirstTimeSetOutputConfigurationsValues?: boolean;
  /** Of a module's output: it may be switched from the app. */
  controlEnabled?: boolean;
  /** Of an infrared extender: whether it was set up, how (0 by code, 1 by learning), and with what. */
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
  /** Its number on the hub, counted for each type; for Z-Wave the node or endpoint number. */
  Id: number;
  Type: number;
  /** Z-Wave only, and not reliable. */
  subType?: number | null;
  Name: string;
  /** Its hub or repeater; a repeater's own record names the main hub. */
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
  /** 0 no link to 5 best, 6 too close, -1 none. */
  rfLevel?: number | null;
  /** Per cent; 101 no gauge, 255 full. */
  batteryLevel?: number | null;
  /** Whole °C; 90 not calibrated. */
  temperatureLevel?: number | null;
  /** 2 all time, 8 immediate, 16 entry/exit, 32 walk-through. */
  securityMode?: number | null;
  dayPartition: boolean;
  nightPartition: boolean;
  chime: boolean;
  /** The client's own notes, returned unchanged. */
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

/** Sent as null: the values stand in `additionalData`. */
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

/** Of Z-Wave devices that the server knows by name. It tells them and takes them by the same name. */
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
  /** Enciphered, as is `Password`. */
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

/** Of Z-Wave devices that the server knows by name. */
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
  /** Removes a repeater with its devices; `deviceId` is the `PkId`. */
  "ZolDevices/RemoveDevice": {
    body: HubAccount & { deviceType: number; deviceId: number; isForced: false };
    reply: Reply;
  };
}
