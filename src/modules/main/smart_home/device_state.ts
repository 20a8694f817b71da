import { codes } from "@/codes";
import type { Tone } from "@/common/templates";
import { texts } from "@/i18n/manager";
import { getAttributeValue } from "@/lib/zwave_util";
import type { Device } from "@/services/devices/device";
import { devicesManager } from "@/services/devices/devices_manager";
import { ZwaveGarageDoorController } from "@/services/devices/kinds/zwave_garage_door_controller_device";
import { ZwaveLockSensor } from "@/services/devices/kinds/zwave_lock_sensor";
import { panelSettings } from "@/services/hub/panel_settings";
import { hubState } from "@/services/hub/panel_state";
import { ThermostatControl } from "@/services/smart_home/thermostat/thermostat_control";
import { level, onOff } from "./device_controls";

/** What a device reports, in a word. */
interface DeviceState {
  text: string;
  tone?: Tone;
}

const { garageDoorControllerStates } = codes;

export function parentOf(device: Device): Device | undefined {
  return devicesManager.getDeviceByPkId(device.get("ParentDeviceId"));
}

export const isNest = (device: Device) => device.get("Type") === codes.deviceTypes.NestThermostat;

/** Whether what a device reported still holds. The cloud has no news of a lost hub's devices. */
export const isConnected = (device: Device) =>
  !device.hasSupervisionFault() &&
  !parentOf(device)?.hasSupervisionFault() &&
  (isNest(device) || !hubState.isPanelOffline());

const isParentOff = (device: Device) => parentOf(device)?.isDeviceOn() === false;

const on = (): DeviceState => ({ text: texts.on, tone: "ok" });
const off = (): DeviceState => ({ text: texts.off });
const locked = (isLocked: boolean): DeviceState =>
  isLocked ? { text: texts.locked, tone: "ok" } : { text: texts.unlocked, tone: "warning" };

type ReadState = (device: Device) => DeviceState | undefined;

const switched: ReadState = (device) => (onOff.report(device) ? on() : off());

function dimmed(device: Device): DeviceState | undefined {
  if (isParentOff(device)) return { text: "0%" };
  if (!getAttributeValue(device, "SWITCH_MULTILEVEL_Value")) return undefined;
  const percent = Math.trunc(((level.report(device) ?? 0) * 100) / 99);
  return { text: `${percent}%`, tone: percent ? "ok" : undefined };
}

/** The list has a degree sign of its own. */
const temperature = (reading: string): DeviceState => ({ text: reading.replace("°", "º") });

function heated(device: Device): DeviceState | undefined {
  const isMeasured = ["Scale", "Precision"].every((name) =>
    getAttributeValue(device, `SENSOR_MULTILEVEL_${name}`),
  );
  if (!isMeasured) return undefined;
  const control = new ThermostatControl(device);
  const { sensorText } = control;
  if (sensorText !== "--" && (isParentOff(device) || control.isOff)) return off();
  return temperature(sensorText);
}

const doorStates: Partial<Record<number, () => DeviceState>> = {
  [garageDoorControllerStates.close]: () => ({
    text: texts.devicesSection.garageDoorController.statusClosed,
    tone: "ok",
  }),
  [garageDoorControllerStates.open]: () => ({
    text: texts.devicesSection.garageDoorController.statusOpened,
    tone: "warning",
  }),
};

const none: ReadState = () => undefined;

const states: Partial<Record<string, ReadState>> = {
  ZWaveThermostat: heated,
  ZWaveSwitch: switched,
  ZWavePowerStrip: switched,
  ZWaveDimmer: dimmed,
  ZWaveLEDBulb: dimmed,
  // Only its own report makes a lock locked, whatever its parent does.
  ZWaveDoorLock: (device) => locked(!device.isDeviceOn()),
  ZWaveGarageDoorController: (device) =>
    device instanceof ZwaveGarageDoorController
      ? doorStates[device.getDeviceStatus()]?.()
      : undefined,
  ZWaveLockSensor(device) {
    const isLocked = device instanceof ZwaveLockSensor ? device.isStateLocked() : undefined;
    return isLocked === undefined ? undefined : locked(isLocked);
  },
  ZWaveMIMO: none,
  ZWaveGlassBreakDetector: none,
  ZWaveExtender: none,
};

function nestState(device: Device): DeviceState | undefined {
  const isCelsius = panelSettings.isCelsiusFormat();
  if (device.get("HvacMode") === "off") return off();
  const degrees = device.getTemperatureLevel(isCelsius) ?? undefined;
  return degrees === undefined ? degrees : temperature(`${degrees}°${isCelsius ? "C" : "F"}`);
}

/** Nothing for kinds that have no state, and for devices that haven't told yet. */
export function getDeviceState(device: Device): DeviceState | undefined {
  if (isNest(device)) return nestState(device);
  const read = states[device.getSubTypeName()];
  if (read) return read(device);
  return isParentOff(device) || !device.isDeviceOn() ? off() : on();
}

/** What has a number for a word counts as on while it runs. */
const isRunning: Partial<Record<string, (device: Device) => boolean>> = {
  ZWaveThermostat: (device) => !isParentOff(device) && !new ThermostatControl(device).isOff,
  NestThermostat: (device) => device.get("HvacMode") !== "off",
};

/** On, locked or closed is "ok", open a "warning"; nothing for what is off or has no state. */
export function getDeviceTone(device: Device): Tone | undefined {
  if (device.get("glassBreakBrokenState")) return "alarm";
  const runs = isRunning[isNest(device) ? "NestThermostat" : device.getSubTypeName()];
  if (runs) return runs(device) ? "ok" : undefined;
  return getDeviceState(device)?.tone;
}
