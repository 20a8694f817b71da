import type { AnyView } from "@/base/view";
import { codes } from "@/codes";
import type { ZwaveName } from "@/codes/devices";
import type { Tone } from "@/common/templates";
import type { LoadScreen } from "@/lib/screen_router";
import { getAttributeValue } from "@/lib/zwave_util";
import type { Device } from "@/services/devices/device";
import { isUsedAsSwitch } from "@/services/smart_home/zwave/control_actions";
import { onOff } from "./device_controls";
import * as states from "./device_state";

/** All that the smart home shows of a kind of device. */
interface ControlledKind {
  /** What the device reports, in a word; undefined for a kind that has no state. */
  state: states.ReadState | undefined;
  /** Whether the device is running, for kinds whose state is shown as a number. */
  isRunning?(device: Device): boolean;
  /**
   * The device can only be switched on and off, so an endpoint's icon shows just the state of the
   * switch.
   */
  isSwitch?: true;
  /** The screen that controls the device; undefined for a kind that can't be controlled. */
  control: LoadScreen<new (options: { model: Device }) => AnyView> | undefined;
}

/** Devices that can only be switched on and off. */
const plain = {
  state: states.onOrOff,
  isSwitch: true,
  control: () => import("./zwave_switch_detail"),
} as const;

/** Devices that have neither a state nor a control. */
const passive = { state: undefined, control: undefined } as const;

const kinds = {
  ZWaveThermostat: {
    state: states.heated,
    isRunning: states.isHeating,
    control: () => import("./zwave_thermostate_detail"),
  },
  ZWaveSwitch: { ...plain, state: states.switched },
  ZWavePowerStrip: { ...plain, state: states.switched },
  ZWaveDimmer: { state: states.dimmed, control: () => import("./zwave_dimmer_detail") },
  ZWaveLEDBulb: { state: states.dimmed, control: () => import("./zwave_ledbulb_detail") },
  ZWaveDoorLock: { state: states.doorLock, control: () => import("./zwave_doorlock_detail") },
  ZWaveGarageDoorController: {
    state: states.garageDoor,
    control: () => import("./zwave_garage_door_controller_detail"),
  },
  ZWaveLockSensor: {
    state: states.lockSensor,
    control: () => import("./zwave_lock_sensor_detail"),
  },
  ZWaveGlassBreakDetector: {
    state: undefined,
    control: () => import("./zwave_glass_break_detector_detail"),
  },
  ZWaveMIMO: { state: undefined, control: () => import("./zwave_mimo_detail") },
  ZWaveMIMOInput: plain,
  ZWaveMIMOOutput: plain,
  ZWaveMultiChannel: plain,
  ZWaveSecondaryController: plain,
  /** The controller of the hub, or of a repeater. */
  ZWaveController: { state: states.onOrOff, control: undefined },
  ZWaveExtender: passive,
  ZWaveUnknown: plain,
  NestThermostat: {
    state: states.nest,
    isRunning: (device) => device.get("HvacMode") !== "off",
    control: () => import("@/modules/main/nest/nest_thermostat_control"),
  },
} satisfies Record<ZwaveName | "NestThermostat", ControlledKind>;

/** Sensors of all sorts, meters and wall controllers. */
const passiveTypes = /^GENERIC_TYPE_(SENSOR|METER|WALL_CONTROLLER)/;

/**
 * Whether a device of an unknown kind has nothing to switch, such as the smoke detector of another
 * maker.
 */
const isPassive = (device: Device) =>
  device.getSubTypeName() === "ZWaveUnknown" &&
  passiveTypes.test(getAttributeValue(device, "GENERIC_DEVICE_TYPE") ?? "") &&
  !device.isMultiChannelRoot() &&
  !isUsedAsSwitch(device);

function kindOf(device: Device): ControlledKind {
  if (isPassive(device)) return passive;
  const name = states.isNest(device) ? "NestThermostat" : device.getSubTypeName();
  return kinds[name as keyof typeof kinds];
}

export const controlOf = (device: Device) =>
  states.isNest(device) || device.get("Type") === codes.deviceTypes.ZWave
    ? kindOf(device).control
    : undefined;

/** Whether the icon of an endpoint shows it as on. */
export function isSwitchedOn(device: Device): boolean {
  if (isPassive(device)) return false;
  return kindOf(device).isSwitch ? onOff.report(device) === true : device.isDeviceOn();
}

/**
 * Returns `undefined` for kinds without a state, and for devices that haven't reported theirs yet.
 */
export const getDeviceState = (device: Device) => kindOf(device).state?.(device);

/**
 * Returns "ok" for a device that is on, locked or closed, "warning" for one that is open or
 * unlocked, and "alarm" for broken glass. A device that is off or has no state gets `undefined`.
 */
export function getDeviceTone(device: Device): Tone | undefined {
  if (device.get("glassBreakBrokenState")) return "alarm";
  const { isRunning } = kindOf(device);
  if (isRunning) return isRunning(device) ? "ok" : undefined;
  return getDeviceState(device)?.tone;
}
