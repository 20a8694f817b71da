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
  /** Whether it is in the list of devices that the user can add. */
  canBeAdded: boolean;
}

/** All that the services know of a kind of device. */
export type DeviceKind = Common & {
  /** The class of its devices' models. */
  Model: typeof Device;
  /** An installer may add or test it. */
  isInstalled?: true;
  /** It can be added to a repeater. */
  isForRepeater?: true;
} & (
    | { saves?: undefined; command?: undefined }
    | {
        /** The settings that a save sends besides the name. The device's page offers no others. */
        saves: readonly (keyof DeviceRecord)[];
        /** The command that sends the fields named in `saves`. */
        command: typeof deviceCommands.modifySecurityDevice | typeof deviceCommands.modifyTag;
      }
  );

/** The same for a kind of Z-Wave device. */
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

/**
 * Kinds by their names in `deviceTypes`, except for Z-Wave devices. A device of a type that isn't
 * listed is a plain `Device`.
 */
const ownKinds = {
  PirMotionDetector: motion,
  MagneticContact: guard,
  PhotoPir: motion,
  SmokeDetector: installed,
  Siren: installed,
  WaterLeakageDetector: installed,
  UniversalTransmitter: installed,
  // Not in the list of devices to add: a `UniversalTransmitter` becomes this kind if the user
  // chooses that a security device is wired to it.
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

/** Kinds of Z-Wave devices by their names in `subdeviceTypes`. */
export const nodeKinds = {
  ZWaveController: { canBeAdded: false, Model: ZwaveController },
  ZWaveExtender: { canBeAdded: false, Model: ZwaveDevice },
  ZWaveUnknown: { canBeAdded: false, Model: ZwaveDevice },
  ZWaveThermostat: { canBeAdded: true, Model: ZwaveThermostat },
  ZWaveSwitch: { canBeAdded: true, Model: ZwaveSwitch },
  ZWaveDimmer: { canBeAdded: true, Model: ZwaveDimmer },
  ZWaveDoorLock: { canBeAdded: true, Model: ZwaveDoorLock },
  ZWaveSecondaryController: { canBeAdded: true, Model: ZwaveDevice },
  /** A device with several channels that is none of the other kinds. */
  ZWaveMultiChannel: { canBeAdded: true, Model: ZwaveDevice },
  ZWaveLEDBulb: { canBeAdded: true, Model: ZwaveLedBulb },
  ZWavePowerStrip: { canBeAdded: true, Model: ZwavePowerStrip },
  ZWaveMIMO: { canBeAdded: true, Model: ZwaveMimo },
  // The parser uses `ZwaveMimoEndpoint` for the endpoints of a module.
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

/** Returns the name of the device's kind, as in `deviceKinds`. */
export function kindNameOf(device: Device) {
  const type = device.get("Type");
  return type === deviceTypes.ZWave ? device.getSubTypeName() : getDeviceTypeString(type as never);
}

export const kindsByType = new Map<number, DeviceKind>(
  Object.entries(ownKinds).map(([name, kind]) => [
    deviceTypes[name as keyof typeof ownKinds],
    kind,
  ]),
);

/**
 * Returns the model's class for a Z-Wave device that the server recognises, by its attribute
 * "RecognizedDeviceType".
 */
export function findRecognizedModel(type: string): typeof Device | undefined {
  const name = recognizedTypes.get(type);
  return name && nodeKinds[name].Model;
}

/** Returns the model's class for any other Z-Wave device, by its sub-type. */
export function findModel(subType: number | null | undefined): typeof Device {
  const name = getSubDeviceTypeString(subType);
  const isRecognized = [...recognizedTypes.values()].some((each) => each === name);
  return isRecognized ? ZwaveDevice : nodeKinds[name].Model;
}
