import { codes } from "@/codes";
import { recognizedTypes, type ZwaveName } from "@/codes/devices";
import { getDeviceTypeString, getSubDeviceTypeString } from "@/codes/lookups/devices";
import type { Texts } from "@/i18n/text_types";
import { deviceCommands } from "@/services/devices/commands/device_commands";
import { Device, type DeviceFields } from "@/services/devices/device";
import type { DeviceRecord } from "@/wire/devices";
import { CloudCamera } from "./cloud_camera";
import { ModifiableZwaveDevice, type ZwaveSetting } from "./modifiable_zwave_device";
import { NestThermostat } from "./nest_thermostat";
import { RepeaterDevice } from "./repeater_device";
import { UnwatchedDevice } from "./unwatched_device";
import { ZwaveController } from "./zwave_controller";
import { ZwaveDevice } from "./zwave_device";
import { ZwaveDimmer } from "./zwave_dimmer";
import { ZwaveDoorLock } from "./zwave_door_lock";
import { ZwaveGarageDoorController } from "./zwave_garage_door_controller_device";
import { ZwaveLedBulb } from "./zwave_led_bulb";
import { ZwaveLockSensor } from "./zwave_lock_sensor";
import { ZwaveMimo } from "./zwave_mimo";
import { ZwavePowerStrip } from "./zwave_power_strip";
import { ZwaveSwitch } from "./zwave_switch";
import { ZwaveThermostat } from "./zwave_thermostat";

const { deviceTypes } = codes;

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
    | { saves?: undefined; command?: undefined }
    | {
        /** What can be set besides the name: no page offers more, and all of it is sent. */
        saves: readonly (keyof DeviceRecord)[];
        /** Carries it. */
        command: typeof deviceCommands.modifySecurityDevice | typeof deviceCommands.modifyTag;
      }
  );

/** The same of a Z-Wave device. */
export type ZwaveKind = Common &
  (
    | { Model: typeof Device; saves?: undefined }
    | {
        Model: typeof ModifiableZwaveDevice;
        saves: readonly ZwaveSetting[];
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
  saves: ["securityMode", "chime", "dayPartition", "nightPartition"],
  command: deviceCommands.modifySecurityDevice,
} as const;
const motion = {
  ...guard,
  saves: ["securityMode", "chime", "petImmune", "dayPartition", "nightPartition"],
} as const;
const readerFields = ["isOutdoorMode", "doorBellEnabled"] as const;

/** By the names of `deviceTypes`, which people can read. Whatever has no row is a plain device. */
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
    command: deviceCommands.modifyTagReader,
  },
  TagReaderKeypad: {
    ...installed,
    saves: readerFields,
    command: deviceCommands.modifyTagReaderKeypad,
  },
  KeyFob: { canBeAdded: true, Model: UnwatchedDevice, isForRepeater: true },
  Tag: {
    canBeAdded: true,
    Model: UnwatchedDevice,
    isForRepeater: true,
    saves: ["accessCode"],
    command: deviceCommands.modifyTag,
  },
  CameramanagerCamera: { canBeAdded: true, Model: CloudCamera },
  ProvisionCamera: { canBeAdded: true, Model: UnwatchedDevice },
  NestThermostat: { canBeAdded: true, Model: NestThermostat },
  SmartRepeater: { canBeAdded: true, Model: RepeaterDevice },
} as const satisfies { [Name in keyof typeof deviceTypes & keyof Texts]?: DeviceKind };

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
  ZWaveMIMO: { canBeAdded: true, Model: ZwaveMimo },
  // A module makes its endpoints what they are.
  ZWaveMIMOInput: { canBeAdded: false, Model: ZwaveDevice },
  ZWaveMIMOOutput: { canBeAdded: false, Model: ZwaveDevice },
  ZWaveGlassBreakDetector: {
    canBeAdded: true,
    Model: ModifiableZwaveDevice,
  },
  ZWaveGarageDoorController: {
    canBeAdded: true,
    Model: ZwaveGarageDoorController,
  },
  ZWaveLockSensor: {
    canBeAdded: true,
    Model: ZwaveLockSensor,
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

/** What the device goes by. */
export function kindNameOf(device: Device) {
  const type = device.get("Type");
  return type === deviceTypes.ZWave ? device.getSubTypeName() : getDeviceTypeString(type as never);
}

/** By `Type`. */
export const kindsByType = new Map<number, DeviceKind>(
  Object.entries(ownKinds).map(([name, kind]) => [
    deviceTypes[name as keyof typeof ownKinds],
    kind,
  ]),
);

/** The model of a Z-Wave device that the server knows, by "RecognizedDeviceType". */
export function findRecognizedModel(type: string): typeof Device | undefined {
  const name = recognizedTypes.get(type);
  return name && nodeKinds[name].Model;
}

/** The model of any other, by its own sub-type. */
export function findModel(subType: number | null | undefined): typeof Device {
  const name = getSubDeviceTypeString(subType);
  const isRecognized = [...recognizedTypes.values()].some((each) => each === name);
  return isRecognized ? ZwaveDevice : nodeKinds[name].Model;
}
