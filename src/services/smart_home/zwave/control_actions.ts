import { codes } from "@/codes";
import {
  type DeviceLike,
  fieldsOf,
  getAttributeValue,
  isFeatureSupported,
  isManufacturerSpecificDevices,
} from "@/lib/zwave_util";
import type { ZwaveAction } from "@/wire/zwave";
import { colorAction, namedAction, switchAction } from "./actions";

const { ZWaveDimmer, ZWaveDoorLock, ZWaveLEDBulb, ZWaveSwitch, ZWaveThermostat } =
  codes.subdeviceTypes;

/** The commands by which each kind is set. */
const ownClasses: Partial<Record<number, readonly string[]>> = {
  [ZWaveDimmer]: ["COMMAND_CLASS_SWITCH_MULTILEVEL"],
  [ZWaveLEDBulb]: ["COMMAND_CLASS_SWITCH_MULTILEVEL"],
  [ZWaveDoorLock]: ["COMMAND_CLASS_DOOR_LOCK"],
  [ZWaveThermostat]: [
    "COMMAND_CLASS_THERMOSTAT_MODE",
    "COMMAND_CLASS_THERMOSTAT_FAN_MODE",
    "COMMAND_CLASS_THERMOSTAT_SETPOINT",
  ],
};

const colorReport = "COMMAND_CLASS_SWITCH_COLOR.SWITCH_COLOR_REPORT";

/**
 * What a device is to be set to. The keys are the attributes in which it reports the same values.
 */
export interface ControlValues {
  /** 255 on, 0 off. */
  SWITCH_BINARY_Value?: number;
  /** 0 to 99. */
  SWITCH_MULTILEVEL_Value?: number | string;
  /** 255 locked, 0 open. */
  DOOR_LOCK_DoorLockMode?: number;
  /** JSON text: a `value` from 0 to 255 for each `colorComponentId`. */
  [colorReport]?: string;
  /** For a device that has none of the other values: 255 on, 0 off. */
  BASIC_Value?: number;
}

/**
 * Returns the commands that set a device. Values that aren't given stay as the device reported
 * them.
 */
export function getControlActions(device: DeviceLike, wanted: ControlValues): ZwaveAction[] {
  const read = (name: keyof ControlValues) =>
    wanted[name] ?? getAttributeValue(device, name) ?? "0";
  const dim = (duration: string) =>
    namedAction("COMMAND_CLASS_SWITCH_MULTILEVEL", "SWITCH_MULTILEVEL_SET", {
      Value: read("SWITCH_MULTILEVEL_Value"),
      "Dimming Duration": duration,
    });
  if (isUsedAsSwitch(device)) {
    return [switchAction(getState(wanted) ?? read("SWITCH_BINARY_Value"))];
  }
  switch (fieldsOf(device).subType) {
    case ZWaveDoorLock:
      return [
        namedAction("COMMAND_CLASS_DOOR_LOCK", "DOOR_LOCK_OPERATION_SET", {
          "Door Lock Mode": read("DOOR_LOCK_DoorLockMode"),
        }),
      ];
    case ZWaveDimmer:
      return [dim("4")];
    case ZWaveLEDBulb:
      return [colorAction(String(read(colorReport))), dim("0")];
    default:
      return [
        namedAction("COMMAND_CLASS_BASIC", "BASIC_SET", {
          Value: getState(wanted) ?? read("BASIC_Value"),
        }),
      ];
  }
}

/**
 * Whether the device is controlled as a switch. Many dimmers, locks and thermostats support a
 * switch's commands, too, but their state is read from the values of their own kind. So they get a
 * switch's commands only if they support none of their own.
 */
export function isUsedAsSwitch(device: DeviceLike): boolean {
  const subType = fieldsOf(device).subType ?? 0;
  if (subType === ZWaveSwitch) return true;
  return (
    isFeatureSupported(device, "COMMAND_CLASS_SWITCH_BINARY") &&
    !ownClasses[subType]?.some((name) => isFeatureSupported(device, name)) &&
    !isManufacturerSpecificDevices(device, ["Somfy_Controller", "AEOTEC_NanoDimmer"])
  );
}

/** Returns 255 for on and 0 for off, from whichever value is given. */
function getState(wanted: ControlValues): number | undefined {
  const { SWITCH_MULTILEVEL_Value, DOOR_LOCK_DoorLockMode, BASIC_Value } = wanted;
  const value =
    wanted.SWITCH_BINARY_Value ?? SWITCH_MULTILEVEL_Value ?? DOOR_LOCK_DoorLockMode ?? BASIC_Value;
  return value === undefined ? undefined : Number(value) && 255;
}
