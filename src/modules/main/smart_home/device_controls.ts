import { isEqual } from "underscore";
import { codes } from "@/codes";
import { getAttributeValue, isFeatureSupported, isReversedSwitch } from "@/lib/zwave_util";
import { resetDevice } from "@/services/devices/commands/reset_device";
import type { Device } from "@/services/devices/device";
import { devicesManager } from "@/services/devices/devices_manager";
import { editorScratch } from "@/services/devices/edit/editor_scratch";
import type { ModifiableZwaveDevice } from "@/services/devices/kinds/modifiable_zwave_device";
import type { ZwaveDoorLock } from "@/services/devices/kinds/zwave_door_lock";
import type { ZwaveGarageDoorController } from "@/services/devices/kinds/zwave_garage_door_controller_device";
import type { ZwaveLedBulb } from "@/services/devices/kinds/zwave_led_bulb";
import { ZwaveSwitch } from "@/services/devices/kinds/zwave_switch";
import { runtimeService } from "@/services/phone/runtime_service";
import { isAccepted } from "@/services/requests/sync";
import {
  saveThermostat,
  type ThermostatData,
} from "@/services/smart_home/thermostat/thermostat_actions";
import { ThermostatControl } from "@/services/smart_home/thermostat/thermostat_control";
import { isUsedAsSwitch } from "@/services/smart_home/zwave/control_actions";
import { controlDevice } from "@/services/smart_home/zwave/requests";
import { type BulbLight, isDark, readLight, writeColor } from "./bulb_light";
import { type DeviceControl, deviceWish, isAwaited } from "./device_wish";

const active = 255;
const fullLevel = 99;
const minute = 60_000;

function readNumber(device: Device, name: string): number | undefined {
  const value = getAttributeValue(device, name);
  return value ? Number.parseInt(value, 10) : undefined;
}

/**
 * For devices that are switched on and off. A switch may be wired the other way round. Any other
 * device that doesn't report its state is shown as on.
 */
export const onOff: DeviceControl<boolean> = {
  report(device) {
    const value = readNumber(device, "SWITCH_BINARY_Value");
    const isTold = value !== undefined || device instanceof ZwaveSwitch;
    if (isTold && isUsedAsSwitch(device)) return (value === active) !== isReversedSwitch(device);
    return (readNumber(device, "BASIC_Value") ?? active) === active;
  },
  /** While a power strip is being switched, its outlets may still report their old state. */
  isReached(device, isOn) {
    const strip = devicesManager.getDeviceByPkId(device.get("ParentDeviceId"));
    return onOff.report(device) === isOn && !(strip && isAwaited(strip));
  },
  /** The relay of a gate switches itself off at once. */
  isBrief: (isOn) => isOn,
  send(device, isOn) {
    if (device.getSubTypeName() === "ZWavePowerStrip") {
      // This replaces what was requested for single outlets.
      const outlets = devicesManager.where({ ParentDeviceId: Number(device.id) });
      for (const outlet of outlets) deviceWish(outlet, onOff).end();
    }
    const strip = devicesManager.getDeviceByPkId(device.get("ParentDeviceId"));
    if (strip && isAwaited(strip)) {
      // The strip may only be waiting for late reports. Then it must not hide this outlet's state.
      const wish = deviceWish(strip, onOff);
      if (wish.pending === onOff.report(strip)) wish.end();
    }
    if (!isUsedAsSwitch(device)) return controlDevice(device, { BASIC_Value: isOn ? active : 0 });
    return controlDevice(device, {
      SWITCH_BINARY_Value: isOn !== isReversedSwitch(device) ? active : 0,
    });
  },
};

/** An output of a module: closed or open. */
export const relay: DeviceControl<boolean> = {
  report: (device) => readNumber(device, "SWITCH_BINARY_Value") === active,
  isBrief: (isClosed) => isClosed,
  send: (device, isClosed) => controlDevice(device, { SWITCH_BINARY_Value: isClosed ? active : 0 }),
};

/** 0 to 99. */
export const level: DeviceControl<number> = {
  report: (device) => Math.min(readNumber(device, "SWITCH_MULTILEVEL_Value") || 0, fullLevel),
  // A dimmer that gets a switch's commands may only report a switch's value.
  news: (device) => [
    readNumber(device, "SWITCH_MULTILEVEL_Value"),
    isUsedAsSwitch(device) && readNumber(device, "SWITCH_BINARY_Value"),
  ],
  send: (device, wanted) => controlDevice(device, { SWITCH_MULTILEVEL_Value: String(wanted) }),
  /** Shutters are controlled as dimmers, and report nothing until they have stopped. */
  patience: () => minute,
};

export const light: DeviceControl<BulbLight, ZwaveLedBulb> = {
  report: readLight,
  /** Some bulbs never report their colour, and others keep it when they are off. */
  isReached(bulb, wanted) {
    const { color, level: reported } = readLight(bulb);
    if (reported !== wanted.level) return false;
    return reported === 0 || isDark(color) || isEqual(color, wanted.color);
  },
  send: (bulb, { color, level: wanted }) =>
    controlDevice(bulb, {
      SWITCH_MULTILEVEL_Value: String(wanted),
      "COMMAND_CLASS_SWITCH_COLOR.SWITCH_COLOR_REPORT": writeColor(color),
    }),
};

export const heating: DeviceControl<ThermostatData> = {
  report: (device) => new ThermostatControl(device).data,
  /** The type of the set point follows the mode, so it may differ from the requested one. */
  isReached(device, wanted) {
    const thermostat = new ThermostatControl(device);
    const { setPointType } = wanted;
    return isEqual({ ...thermostat.data, setPointType }, thermostat.getAnswer(wanted));
  },
  send: (device, data) => saveThermostat(device, data),
  /** A program of the thermostat, or somebody at home, may have set it anew. */
  isBrief: (_data, wasAway) => wasAway,
  /** The thermostat of a radiator may sleep for half an hour. It reports a little after that. */
  patience: (device) =>
    isFeatureSupported(device, "COMMAND_CLASS_WAKE_UP") ? 31 * minute : undefined,
};

/** True for locked. */
export const lock: DeviceControl<boolean, ZwaveDoorLock> = {
  report: (device) => !device.isDeviceOn(),
  send: (device, isLocked) =>
    controlDevice(device, { DOOR_LOCK_DoorLockMode: isLocked ? active : 0 }),
};

const usualDelay = 35;

/** Seconds that a garage door needs between two commands. */
export const doorDelay = () => runtimeService.get("gdcCommandsDelay") || usualDelay;

/**
 * The command is a state, open or closed. The door also reports states in between, such as opening.
 */
export const garageDoor: DeviceControl<number, ZwaveGarageDoorController> = {
  report: (door) => door.getDeviceStatus(),
  async send(door, target) {
    const before = editorScratch.get("GDCCommandTimeStamp");
    editorScratch.set({ GDCCommandTimeStamp: Date.now() });
    const outcome = await door.controlGarageDoor(target === codes.garageDoorControllerStates.open);
    // After a refused command the door can take the next one at once.
    if (outcome?.kind === "reply" && !isAccepted(outcome)) {
      editorScratch.set({ GDCCommandTimeStamp: before });
    }
    return outcome ?? { kind: "duplicate" };
  },
  patience: () => doorDelay() * 1000,
};

/** Whether broken glass was detected. The only command is to reset that. */
export const brokenGlass: DeviceControl<boolean, ModifiableZwaveDevice> = {
  report: (detector) => detector.get("glassBreakBrokenState") === true,
  send: (detector) => resetDevice(detector),
};
