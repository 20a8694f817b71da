/*
 * Describes the triggers and actions of the alarm system's own devices, such as motion detectors,
 * door contacts and sirens, and converts them to and from the user's choices. The triggers share
 * one builder and differ in their event and condition; the actions share another and differ in
 * their `Action` number. Both builders return whatever falsy value `refer` gives when it finds no
 * reference, so callers must expect a missing part.
 */
import { codes } from "@/codes";
import type { Device } from "@/services/devices/device";
import { panelServicePackage } from "@/services/plan/panel_service_package";
import type { DeviceAction, DeviceTrigger } from "@/wire/rules";
import {
  type ActionKind,
  always,
  eventsOf,
  everyday,
  type PlainAction,
  type PlainTrigger,
  refer,
  type TriggerKind,
} from "./kind";

const { deviceTypes, ruleParameterEquationEnum, triggerEvents } = codes;
const { ZolAction } = codes.actionTypes;
const { ZolTrigger } = codes.triggerTypes;
const { Higher, Irelevant, Lower } = ruleParameterEquationEnum;
const { Alert, Close, Detection, Open, Temperature } = triggerEvents;

const temperatureHysteresis = 2;
const clipSeconds = 15;

/**
 * Spread into triggers whose event says everything. The cast widens the type, so that `trigger`
 * also accepts the other equations.
 */
const noCondition = { ParamEquation: Irelevant as number, ParamValue: 0, DataHysteresis: 0 };

/**
 * `condition` is spread last and supplies all three condition fields, so a caller that passes one
 * has to fill in each of them.
 */
function trigger(device: Device, Event: number, condition = noCondition) {
  const reference = refer(device);
  return reference && ({ TypeId: ZolTrigger, ...reference, Event, ...condition } as const);
}

export const motionTrigger = {
  code: "b3",
  name: "Detection",
  icon: "icon-ic_motion_detector",
  cause: "motion",
  ...eventsOf([deviceTypes.PirMotionDetector], Detection),
  make: (device) => trigger(device, Detection),
} satisfies PlainTrigger;

/** The choice is true if the door or window is closed, and false if it is opened. */
export const contactTrigger = {
  code: "b6",
  name: "Tamper",
  icon: "icon-ic_door_window_sensor",
  cause: "door",
  ...eventsOf([deviceTypes.MagneticContact, deviceTypes.UniversalTransmitterSecurity], Open, Close),
  make: (device, isClosed) => trigger(device, isClosed ? Close : Open),
  // Any event other than `Close` reads as opened.
  read: (part) => (part as DeviceTrigger).Event === Close,
} satisfies TriggerKind<boolean>;

export interface TemperatureLimit {
  isLower: boolean;
  value: number;
}

export const temperatureTrigger = {
  code: "b7",
  name: "Temperature",
  icon: "icon-ic_thermostat",
  cause: "sensor",
  ...eventsOf(
    [deviceTypes.PirMotionDetector, deviceTypes.MagneticContact, deviceTypes.PhotoPir],
    Temperature,
  ),
  // Devices that aren't calibrated have no temperature.
  isToldBy: (device) => typeof device.get("temperatureLevel") === "number",
  // For example, "lower than 18" becomes `Lower` with `ParamValue` 18 and `DataHysteresis` 2. The
  // hysteresis is fixed and isn't part of the choice.
  make: (device, { isLower, value }) =>
    trigger(device, Temperature, {
      ParamEquation: isLower ? Lower : Higher,
      ParamValue: value,
      DataHysteresis: temperatureHysteresis,
    }),
  read: (part) => {
    const { ParamEquation, ParamValue } = part as DeviceTrigger;
    // Only `Lower` is tested, so every other equation reads as an upper limit.
    return { isLower: ParamEquation === Lower, value: ParamValue };
  },
} satisfies TriggerKind<TemperatureLimit>;

/**
 * The hub sends the same event for smoke, for a flood and for a universal transmitter, so `is` fits
 * all three.
 */
export const smokeTrigger = {
  code: "b9",
  name: "Alert",
  icon: "icon-ic_smoke_detector",
  cause: "danger",
  ...eventsOf([deviceTypes.SmokeDetector], Alert),
  make: (device) => trigger(device, Alert),
} satisfies PlainTrigger;

/**
 * Keeps `make`, `cause` and the event of `smokeTrigger`. The overrides must stay below the spread,
 * or the smoke detector's values would win.
 */
export const floodTrigger = {
  ...smokeTrigger,
  code: "b10",
  name: "WaterAlert",
  icon: "icon-ic_flood_detector",
  devices: [{ type: deviceTypes.WaterLeakageDetector }, { type: deviceTypes.WiredWaterDetector }],
} satisfies PlainTrigger;

/**
 * Differs from `smokeTrigger` only in its code, texts and device type, so a change to `make` there
 * also applies here.
 */
export const transmitterTrigger = {
  ...smokeTrigger,
  code: "b11",
  name: "UTAlert",
  icon: "icon-ic_universal_transmitter",
  devices: [{ type: deviceTypes.UniversalTransmitter }],
} satisfies PlainTrigger;

/**
 * The meaning of `ActionParameters` depends on `Action`: the clip's length for 0, the choice of
 * chimes for 1.
 */
function action(device: Device, Action: number, ActionParameters: number) {
  const reference = refer(device);
  return reference && ({ TypeId: ZolAction, ...reference, Action, ActionParameters } as const);
}

/** Records a clip. Some plans don't include clips. */
export const cameraAction = {
  code: "c8",
  name: "ipd",
  icon: "icon-ic_camera_detector",
  follows: always,
  devices: [{ type: deviceTypes.PhotoPir }],
  // A function, so the plan is asked at each call and not once when the module loads.
  isAvailable: () => panelServicePackage.isActionAllowed("ComfortVideo"),
  // The siren's actions have the same `TypeId`, so the `Action` number has to be compared as well.
  is: (part) => part.TypeId === ZolAction && part.Action === 0,
  make: (device) => action(device, 0, clipSeconds),
} satisfies PlainAction;

/** The choice is true for two chimes and false for one. */
export const sirenAction = {
  code: "c9",
  name: "siren",
  icon: "icon-ic_siren",
  follows: everyday,
  devices: [{ type: deviceTypes.Siren }],
  is: (part) => part.TypeId === ZolAction && part.Action === 1,
  make: (device, isTwice) => action(device, 1, isTwice ? 1 : 0),
  // Reverses `make`: 1 is two chimes, and any other number reads as one.
  read: (part) => (part as DeviceAction).ActionParameters === 1,
} satisfies ActionKind<boolean>;
