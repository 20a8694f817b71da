import { codes } from "@/codes";
import type { Device } from "@/services/devices/device";
import { CloudCamera } from "./cloud_camera";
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

/** By `Type`, where a device is more than a plain one. */
export const kindsByType = new Map<number, typeof Device>([
  [deviceTypes.KeyFob, UnwatchedDevice],
  [deviceTypes.Tag, UnwatchedDevice],
  [deviceTypes.ProvisionCamera, UnwatchedDevice],
  [deviceTypes.CameramanagerCamera, CloudCamera],
  [deviceTypes.NestThermostat, NestThermostat],
  [deviceTypes.SmartRepeater, RepeaterDevice],
  [deviceTypes.ZWave, ZwaveDevice],
]);

/** Z-Wave models that the server recognises, by "RecognizedDeviceType". */
export const kindsByRecognizedType = new Map<string, typeof Device>([
  ["Mimo", ZwaveMimo],
  ["GlassBreakDetector", ZwaveGlassBreakDetector],
  ["GarageDoorController", ZwaveGarageDoorController],
  ["LockSensor", ZwaveLockSensor],
]);

/** All other Z-Wave devices, by their own sub-type. */
export const kindsBySubType = new Map<number, typeof Device>([
  [subdeviceTypes.ZWaveController, ZwaveController],
  [subdeviceTypes.ZWaveThermostat, ZwaveThermostat],
  [subdeviceTypes.ZWaveSwitch, ZwaveSwitch],
  [subdeviceTypes.ZWaveDimmer, ZwaveDimmer],
  [subdeviceTypes.ZWaveDoorLock, ZwaveDoorLock],
  [subdeviceTypes.ZWavePowerStrip, ZwavePowerStrip],
  [subdeviceTypes.ZWaveLEDBulb, ZwaveLedBulb],
]);
