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

const { ZWaveDimmer, ZWaveDoorLock, ZWaveLEDBulb, ZWaveSwitch } = codes.subdeviceTypes;

const colorReport = "COMMAND_CLASS_SWITCH_COLOR.SWITCH_COLOR_REPORT";

/** What a device shall be set to, by the attributes that report it. */
export interface ControlValues {
  /** 255 on, 0 off. */
  SWITCH_BINARY_Value?: number;
  /** 0 to 99. */
  SWITCH_MULTILEVEL_Value?: number | string;
  /** 255 locked, 0 open. */
  DOOR_LOCK_DoorLockMode?: number;
  /** JSON text: a `value` from 0 to 255 for each `colorComponentId`. */
  [colorReport]?: string;
  /** Of a device that no other value fits: 255 on, 0 off. */
  BASIC_Value?: number;
}

/** The commands that set a device. What isn't asked for stays as the device reported it. */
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

/** Whatever else a node is: one that knows the switch's commands is sent those. */
export function isUsedAsSwitch(device: DeviceLike): boolean {
  return (
    fieldsOf(device).subType === ZWaveSwitch ||
    (isFeatureSupported(device, "COMMAND_CLASS_SWITCH_BINARY") &&
      !isManufacturerSpecificDevices(device, ["Somfy_Controller", "AEOTEC_NanoDimmer"]))
  );
}

/** On or off, in whatever terms the device's screen speaks. */
function getState(wanted: ControlValues): number | undefined {
  const { SWITCH_MULTILEVEL_Value, DOOR_LOCK_DoorLockMode, BASIC_Value } = wanted;
  const value =
    wanted.SWITCH_BINARY_Value ?? SWITCH_MULTILEVEL_Value ?? DOOR_LOCK_DoorLockMode ?? BASIC_Value;
  return value === undefined ? undefined : Number(value) && 255;
}
