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
import { updateAgent } from "@/services/polling/update_agent";
import { ThermostatControl } from "@/services/smart_home/thermostat/thermostat_control";
import { level, onOff } from "./device_controls";

/** What a device reports, in a word. */
export interface DeviceState {
  text: string;
  tone?: Tone;
}

const { garageDoorControllerStates } = codes;

export function parentOf(device: Device): Device | undefined {
  return devicesManager.getDeviceByPkId(device.get("ParentDeviceId"));
}

export const isNest = (device: Device) => device.get("Type") === codes.deviceTypes.NestThermostat;

/** Whether the repeater that the device belongs to is offline. False for the hub's own devices. */
const isRepeaterOffline = (device: Device) =>
  hubState.getPanelStateFromPanelId(device.get("PanelId") ?? "")?.IsPanelOffline === true;

/**
 * Whether the device, its root device, the hub and the device's repeater have a connection. Cloud
 * thermostats need neither hub nor repeater.
 */
export const isConnected = (device: Device) =>
  !device.hasSupervisionFault() &&
  !parentOf(device)?.hasSupervisionFault() &&
  (isNest(device) || !(hubState.isPanelOffline() || isRepeaterOffline(device)));

/**
 * Whether a device's reported state is up to date. It may have changed without a connection, or in
 * a pause of the app until the next poll.
 */
export const isUpToDate = (device: Device) =>
  isConnected(device) && (isNest(device) || !updateAgent.isBehind());

const isParentOff = (device: Device) => parentOf(device)?.isDeviceOn() === false;

/** Returns `undefined` for a device that hasn't reported its state yet. */
export type ReadState = (device: Device) => DeviceState | undefined;

const on = (): DeviceState => ({ text: texts.on, tone: "ok" });
const off = (): DeviceState => ({ text: texts.off });
const locked = (isLocked: boolean): DeviceState =>
  isLocked ? { text: texts.locked, tone: "ok" } : { text: texts.unlocked, tone: "warning" };

export const switched: ReadState = (device) => (onOff.report(device) ? on() : off());

export const onOrOff: ReadState = (device) => (isParentOff(device) ? off() : switched(device));

export function dimmed(device: Device): DeviceState | undefined {
  if (isParentOff(device)) return { text: "0%" };
  if (!getAttributeValue(device, "SWITCH_MULTILEVEL_Value")) return undefined;
  const percent = Math.trunc(((level.report(device) ?? 0) * 100) / 99);
  return { text: `${percent}%`, tone: percent ? "ok" : undefined };
}

/** The list writes the degree sign as "º". */
const temperature = (reading: string): DeviceState => ({ text: reading.replace("°", "º") });

export function heated(device: Device): DeviceState | undefined {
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

export const garageDoor: ReadState = (device) =>
  device instanceof ZwaveGarageDoorController
    ? doorStates[device.getDeviceStatus()]?.()
    : undefined;

/** A lock's state is what the lock itself reports, even if its root device is off. */
export const doorLock: ReadState = (device) => locked(!device.isDeviceOn());

export function lockSensor(device: Device): DeviceState | undefined {
  const isLocked = device instanceof ZwaveLockSensor ? device.isStateLocked() : undefined;
  return isLocked === undefined ? undefined : locked(isLocked);
}

export function nest(device: Device): DeviceState | undefined {
  const isCelsius = panelSettings.isCelsiusFormat();
  if (device.get("HvacMode") === "off") return off();
  const degrees = device.getTemperatureLevel(isCelsius) ?? undefined;
  return degrees === undefined ? degrees : temperature(`${degrees}°${isCelsius ? "C" : "F"}`);
}

export const isHeating = (device: Device) =>
  !isParentOff(device) && !new ThermostatControl(device).isOff;
