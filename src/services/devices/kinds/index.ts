import { codes } from "@/codes";
import type { ZwaveName } from "@/codes/devices";
import type { DeviceLike } from "@/lib/zwave_util";
import { sendCommand } from "@/services/devices/commands/command";
import { deviceCommands } from "@/services/devices/commands/device_commands";
import { Device, type DeviceFields } from "@/services/devices/device";
import type { Outcome } from "@/services/requests/sync";
import type { Reply } from "@/wire/reply";
import { CloudCamera } from "./cloud_camera";
import type { ModifiableZwaveDevice } from "./modifiable_zwave_device";
import { NestThermostat } from "./nest_thermostat";
import { RepeaterDevice } from "./repeater_device";
import { UnwatchedDevice } from "./unwatched_device";
import { ZwaveController } from "./zwave_controller";
import { ZwaveDevice } from "./zwave_device";
import { ZwaveDimmer } from "./zwave_dimmer";
import { ZwaveDoorLock } from "./zwave_door_lock";
import { ZwaveGarageDoorController } from "./zwave_garage_door_controller_device";
import { ZwaveGlassBreakDetector } from "./zwave_glass_break_detector_device";
import { ZwaveLedBulb } from "./zwave_led_bulb";
import { ZwaveLockSensor } from "./zwave_lock_sensor";
import { ZwaveMimo } from "./zwave_mimo";
import { ZwavePowerStrip } from "./zwave_power_strip";
import { ZwaveSwitch } from "./zwave_switch";
import { ZwaveThermostat } from "./zwave_thermostat";

const { deviceTypes, subdeviceTypes } = codes;

type Fields = readonly (keyof DeviceFields)[];

interface Common {
  /** The user finds it in the list of what can be added. */
  canBeAdded: boolean;
}

/** All that the services know of a kind of device. */
export type DeviceKind = Common & {
  /** What its devices are held as. */
  Model: typeof Device;
  /** An installer may add or test it. */
  isInstalled?: true;
  /** A repeater can take it. */
  isForRepeater?: true;
} & (
    | { saves?: undefined; save?: undefined }
    | {
        /** What can be set besides the name. No page offers more. */
        saves: Fields;
        save(device: DeviceLike): Promise<Outcome<Reply>>;
      }
  );

/** The same of a Z-Wave device. */
export type ZwaveKind = Common & {
  /** What "RecognizedDeviceType" says of a model that the server knows. */
  recognizedAs?: string;
} & (
    | { Model: typeof Device; saves?: undefined }
    | {
        /** Says in its parameters what was set. */
        Model: typeof ModifiableZwaveDevice;
        saves: Fields;
      }
  );

const installed = {
  canBeAdded: true,
  Model: Device,
  isInstalled: true,
  isForRepeater: true,
} as const;
const guard = {
  ...installed,
  saves: ["dayPartition", "nightPartition", "securityMode", "chime"],
  save: (device: DeviceLike) => sendCommand(deviceCommands.modifySecurityDevice, device),
} as const;
const motion = { ...guard, saves: [...guard.saves, "petImmune"] } as const;
const readerFields = ["isOutdoorMode", "doorBellEnabled"] as const;

/** By the names of `deviceTypes`. Whatever has no row is a plain device. */
const ownKinds = {
  PirMotionDetector: motion,
  MagneticContact: guard,
  PhotoPir: motion,
  SmokeDetector: installed,
  Siren: installed,
  WaterLeakageDetector: installed,
  UniversalTransmitter: installed,
  // One of the others turns into it.
  UniversalTransmitterSecurity: { ...guard, canBeAdded: false },
  TagReader: {
    ...installed,
    saves: readerFields,
    save: (device) => sendCommand(deviceCommands.modifyTagReader, device),
  },
  TagReaderKeypad: {
    ...installed,
    saves: readerFields,
    save: (device) => sendCommand(deviceCommands.modifyTagReaderKeypad, device),
  },
  KeyFob: { canBeAdded: true, Model: UnwatchedDevice, isForRepeater: true },
  Tag: {
    canBeAdded: true,
    Model: UnwatchedDevice,
    isForRepeater: true,
    saves: ["accessCode"],
    save: (device) => sendCommand(deviceCommands.modifyTag, device),
  },
  CameramanagerCamera: { canBeAdded: true, Model: CloudCamera },
  ProvisionCamera: { canBeAdded: true, Model: UnwatchedDevice },
  NestThermostat: { canBeAdded: true, Model: NestThermostat },
  SmartRepeater: { canBeAdded: true, Model: RepeaterDevice },
} as const satisfies { [Name in keyof typeof deviceTypes]?: DeviceKind };

/** By the names of `subdeviceTypes`. */
export const nodeKinds = {
  ZWaveController: { canBeAdded: false, Model: ZwaveController },
  ZWaveExtender: { canBeAdded: false, Model: ZwaveDevice },
  ZWaveUnknown: { canBeAdded: false, Model: ZwaveDevice },
  ZWaveThermostat: { canBeAdded: true, Model: ZwaveThermostat },
  ZWaveSwitch: { canBeAdded: true, Model: ZwaveSwitch },
  ZWaveDimmer: { canBeAdded: true, Model: ZwaveDimmer },
  ZWaveDoorLock: { canBeAdded: true, Model: ZwaveDoorLock },
  ZWaveSecondaryController: { canBeAdded: true, Model: ZwaveDevice },
  /** Whatever has several channels, and is no more than their sum. */
  ZWaveMultiChannel: { canBeAdded: true, Model: ZwaveDevice },
  ZWaveLEDBulb: { canBeAdded: true, Model: ZwaveLedBulb },
  ZWavePowerStrip: { canBeAdded: true, Model: ZwavePowerStrip },
  ZWaveMIMO: { canBeAdded: true, Model: ZwaveMimo, recognizedAs: "Mimo" },
  // A module makes its endpoints what they are.
  ZWaveMIMOInput: { canBeAdded: false, Model: ZwaveDevice },
  ZWaveMIMOOutput: { canBeAdded: false, Model: ZwaveDevice },
  ZWaveGlassBreakDetector: {
    canBeAdded: true,
    Model: ZwaveGlassBreakDetector,
    recognizedAs: "GlassBreakDetector",
  },
  ZWaveGarageDoorController: {
    canBeAdded: true,
    Model: ZwaveGarageDoorController,
    recognizedAs: "GarageDoorController",
  },
  ZWaveLockSensor: {
    canBeAdded: true,
    Model: ZwaveLockSensor,
    recognizedAs: "LockSensor",
    saves: ["lockedPosition", "modifyDeviceParameters"],
  },
} as const satisfies Record<ZwaveName, ZwaveKind>;

export const deviceKinds = { ...ownKinds, ...nodeKinds };

export type KindName = keyof typeof deviceKinds;

/** The fields that can be set of a kind. */
export type SavedOf<Name extends KindName> = (typeof deviceKinds)[Name] extends {
  saves: readonly (infer Field extends keyof DeviceFields)[];
}
  ? Field
  : never;

const entries = <Name extends string, Value>(table: Readonly<Record<Name, Value>>) =>
  Object.entries(table) as [Name, Value][];

/** By `Type`. */
export const kindsByType = new Map<number, DeviceKind>(
  entries(ownKinds).map(([name, kind]) => [deviceTypes[name], kind]),
);

/** Z-Wave models that the server knows, by "RecognizedDeviceType". */
export const kindsByRecognizedType = new Map<string | undefined, typeof Device>(
  entries<ZwaveName, ZwaveKind>(nodeKinds).map(([, kind]) => [kind.recognizedAs, kind.Model]),
);

/** All other Z-Wave devices, by their own sub-type. */
export const kindsBySubType = new Map<number, typeof Device>(
  entries(subdeviceTypes)
    .filter(([name]) => !("recognizedAs" in nodeKinds[name]))
    .map(([name, code]) => [code, nodeKinds[name].Model]),
);
