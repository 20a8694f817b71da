import { codes } from "@/codes";
import { getTriggerEventString } from "@/codes/lookups/rules";
import type { Device } from "@/services/devices/device";
import { devicesManager } from "@/services/devices/devices_manager";
import type { AnyDeviceTrigger } from "@/wire/rules";
import type { Rule } from "./rule";
import { getTriggerCode, type TriggerCode } from "./rule_codes";
import { getDevice } from "./rule_parts";

const { deviceTypes, subdeviceTypes } = codes;

interface TriggerRow {
  code: TriggerCode;
  /** Its name in `rules.newEventTypes`. */
  eventType: string;
  icon: string;
  types?: readonly number[];
  subTypes?: readonly number[];
}

/** What a device can start a rule with. */
const catalogue = [
  {
    code: "b3",
    eventType: "Detection",
    icon: "icon-ic_motion_detector",
    types: [deviceTypes.PirMotionDetector],
  },
  {
    code: "b6",
    eventType: "Tamper",
    icon: "icon-ic_door_window_sensor",
    types: [deviceTypes.MagneticContact, deviceTypes.UniversalTransmitterSecurity],
  },
  {
    code: "b7",
    eventType: "Temperature",
    icon: "icon-ic_thermostat",
    types: [deviceTypes.PirMotionDetector, deviceTypes.MagneticContact, deviceTypes.PhotoPir],
  },
  {
    code: "b9",
    eventType: "Alert",
    icon: "icon-ic_smoke_detector",
    types: [deviceTypes.SmokeDetector],
  },
  {
    code: "b10",
    eventType: "WaterAlert",
    icon: "icon-ic_flood_detector",
    types: [deviceTypes.WaterLeakageDetector, deviceTypes.WiredWaterDetector],
  },
  {
    code: "b11",
    eventType: "UTAlert",
    icon: "icon-ic_universal_transmitter",
    types: [deviceTypes.UniversalTransmitter],
  },
  {
    code: "b5",
    eventType: "z-wave",
    icon: "icon-ic_switch",
    subTypes: [
      subdeviceTypes.ZWaveSwitch,
      subdeviceTypes.ZWaveDimmer,
      subdeviceTypes.ZWaveLEDBulb,
      subdeviceTypes.ZWavePowerStrip,
    ],
  },
  {
    code: "b8",
    eventType: "Open",
    icon: "icon-ic_door_lock",
    subTypes: [subdeviceTypes.ZWaveDoorLock],
  },
  {
    code: "b12",
    eventType: "z-wave_mimo",
    icon: "icon-ic_dry_contact",
    subTypes: [subdeviceTypes.ZWaveMIMOInput],
  },
  {
    code: "b15",
    eventType: "z-wave_glassBreakDetector",
    icon: "icon-ic_break_sensor",
    subTypes: [subdeviceTypes.ZWaveGlassBreakDetector],
  },
  {
    code: "b16",
    eventType: "z-wave_garageDoorController",
    icon: "icon-ic_garage_door",
    subTypes: [subdeviceTypes.ZWaveGarageDoorController],
  },
  {
    code: "b17",
    eventType: "z-wave_lockSensor",
    icon: "icon-lock_sensor",
    subTypes: [subdeviceTypes.ZWaveLockSensor],
  },
] as const satisfies readonly TriggerRow[];

export type TriggerKindRow = (typeof catalogue)[number];
export type Section = "schedule" | "arm-modes" | "devices" | "tap";

const findRow = (code: string | undefined): TriggerRow | undefined =>
  catalogue.find((row) => row.code === code);

/** The kinds of device trigger that the rule can have, with the devices that its actions leave. */
export function getPossibleTriggers(rule: Rule): TriggerKindRow[] {
  const used = getUsedDevices(rule);
  const types = devicesManager.getFilteredDeviceTypes(used);
  const subTypes = devicesManager.isDongleConnected()
    ? devicesManager.getFilteredZwaveTypes(used)
    : [];
  const rowsOf = (found: readonly (number | null | undefined)[], key: "types" | "subTypes") =>
    found.flatMap((type) =>
      catalogue.filter((row: TriggerRow) => row[key]?.includes(Number(type))),
    );
  return [...new Set([...rowsOf(types, "types"), ...rowsOf(subTypes, "subTypes")])];
}

/** The devices that can be the trigger of this kind. */
export function getTriggerDevices(rule: Rule, code: string): Device[] {
  const { types = [], subTypes = [] } = findRow(code) ?? {};
  const used = getUsedDevices(rule);
  const devices = [
    ...devicesManager.getDevicesByTypesWithoutTrigger(types, used),
    ...devicesManager.getDevicesBySubTypesWithoutTrigger(subTypes, used),
  ];
  // A device that isn't calibrated has no temperature.
  const canTrigger = (device: Device) =>
    code !== "b7" || typeof device.get("temperatureLevel") === "number";
  return devices.filter(canTrigger);
}

const getUsedDevices = (rule: Rule) =>
  rule.getActions().map((action) => ({ device: getDevice(action) }));

/** The name of a trigger in `rules.newEventTypes`; a door or window tells which way it goes. */
export function getEventType(trigger: AnyDeviceTrigger): string | undefined {
  return trigger.TypeId === 0
    ? getTriggerEventString(trigger.Event)
    : findRow(getTriggerCode(trigger))?.eventType;
}

/** What can still start the rule. */
export function getAvailableSections(rule: Rule): Section[] {
  const { schedule, triggerArmMode, triggerDevice } = rule.attributes;
  const hasTrigger = Boolean(triggerArmMode || triggerDevice);
  if (!schedule) return hasTrigger ? ["schedule"] : ["schedule", "arm-modes", "devices", "tap"];
  const isRange = schedule.Duration > 0;
  return isRange && !hasTrigger ? ["arm-modes", "devices"] : [];
}
