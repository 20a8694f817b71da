/*
 * Carries out Z-Wave commands on the device records of a simulated hub. `execute` is the entry: an
 * action listed in `simpleActions` is copied straight into the device's attributes, while the
 * others go through a switch to the door, parameter and notification steps. Parameter values live
 * in `hub.parameters`, by the device's `PkId`, and reach the attributes only when a GET action
 * copies them there. So a SET of a parameter has to be followed by a GET before the device's
 * report shows it.
 */
import type { DeviceRecord } from "../src/wire/devices";
import type { ZwaveAction } from "../src/wire/zwave";
import type { Hub } from "./hub";

/**
 * The delay between the in-between state of a door and its final one, in the unit that `hub.after`
 * takes.
 */
const travelTime = 5;
const barrier = "COMMAND_CLASS_BARRIER_OPERATOR.BARRIER_OPERATOR_REPORT";
const configuration = "COMMAND_CLASS_CONFIGURATION.CONFIGURATION_REPORT";

/** Parameters of the infrared extender. */
const placeToLearn = "25";
const learnedPlaces = "35";

/** The attributes that each action sets, with the `ActionKey` of the value that they get. */
const simpleActions: Record<string, Record<string, string>> = {
  SWITCH_BINARY_SET: { SWITCH_BINARY_Value: "Switch Value" },
  SWITCH_MULTILEVEL_SET: { SWITCH_MULTILEVEL_Value: "Value" },
  DOOR_LOCK_OPERATION_SET: { DOOR_LOCK_DoorLockMode: "Door Lock Mode" },
  THERMOSTAT_MODE_SET: { THERMOSTAT_MODE_Mode: "Mode" },
  THERMOSTAT_FAN_MODE_SET: { THERMOSTAT_FAN_MODE_FanMode: "Fan Mode" },
  THERMOSTAT_SETPOINT_SET: {
    THERMOSTAT_SETPOINT_SetpointType: "Setpoint Type",
    THERMOSTAT_SETPOINT_Precision: "Precision",
    THERMOSTAT_SETPOINT_Scale: "Scale",
    THERMOSTAT_SETPOINT_Value: "Value",
  },
  BASIC_SET: { BASIC_Value: "Value" },
};

/**
 * Replaces the attributes that `values` names and keeps the rest. The changed ones move to the end
 * of a new array, and a name that the device lacked is added.
 */
export function setAttributes(device: DeviceRecord, values: Record<string, string>) {
  const others = (device.attributes ?? []).filter(({ name }) => !(name in values));
  const changed = Object.entries(values).map(([name, value]) => ({ name, value }));
  device.attributes = [...others, ...changed];
}

function getAttribute(device: DeviceRecord, name: string) {
  return device.attributes?.find((each) => each.name === name)?.value;
}

const otherActions = [
  "SWITCH_COLOR_SET",
  "BARRIER_OPERATOR_SET",
  "CONFIGURATION_SET",
  "CONFIGURATION_GET",
  "CONFIGURATION_BULK_GET",
  "NOTIFICATION_GET",
  "MANUFACTURER_SPECIFIC_GET",
];

/**
 * `execute` doesn't refuse an unknown action itself: it would only renew `updateTime`.
 */
export const isKnown = ({ ActionName }: ZwaveAction) =>
  ActionName in simpleActions || otherActions.includes(ActionName);

/** Carries out a Z-Wave command on a node. */
export function execute(hub: Hub, device: DeviceRecord, action: ZwaveAction) {
  const { ActionName, ActionValues = [], FormattingVersion } = action;
  const values = new Map(ActionValues.map((each) => [each.ActionKey, String(each.ActionValue)]));
  // With `FormattingVersion` 0, the first value is a JSON text that holds all the fields. It must
  // be there, since `JSON.parse` throws on the text "undefined".
  const packed = FormattingVersion === 0 ? JSON.parse(String(ActionValues[0]?.ActionValue)) : {};
  const simple = simpleActions[ActionName];
  if (simple) {
    // A value that the action leaves out becomes "0". For example, `BASIC_SET` with `Value` 99
    // sets `BASIC_Value` to "99", and without it to "0".
    const changes = Object.entries(simple).map(([name, key]) => [name, values.get(key) ?? "0"]);
    setAttributes(device, Object.fromEntries(changes));
    if (ActionName === "SWITCH_BINARY_SET") switchOutlets(hub, device, Object.fromEntries(changes));
    return;
  }
  // With a new time, polls return the node's report even if it is the same as before.
  device.updateTime = hub.clock.time();
  // A listed action without a case here, such as `CONFIGURATION_BULK_GET`, changes nothing but the
  // time set above.
  switch (ActionName) {
    case "SWITCH_COLOR_SET":
      setAttributes(device, {
        "COMMAND_CLASS_SWITCH_COLOR.SWITCH_COLOR_REPORT": JSON.stringify(packed.vg1),
      });
      break;
    case "BARRIER_OPERATOR_SET":
      moveDoor(hub, device, packed.targetValue);
      break;
    case "CONFIGURATION_SET":
      if (FormattingVersion === 0) {
        setParameters(hub, device, { [packed.parameterNumber]: packed.configurationValue });
      } else {
        configure(hub, device, values.get("Parameter Number"), values.get("Configuration Value"));
      }
      break;
    case "CONFIGURATION_GET":
      if (FormattingVersion === 0) reportParameter(hub, device, packed.parameterNumber);
      else reportPlainParameter(hub, device, values.get("Parameter Number") ?? "");
      break;
    case "NOTIFICATION_GET":
      // Fills the field only if it is null or undefined, so a stored false stays false.
      device.isStateLocked ??= true;
  }
}

/** Switches the outlets of a power strip along with the strip itself. */
function switchOutlets(hub: Hub, strip: DeviceRecord, values: Record<string, string>) {
  for (const outlet of hub.devices) {
    if (outlet.ParentDeviceId === strip.PkId) setAttributes(outlet, values);
  }
}

/**
 * Shows the door as moving at once and as arrived after `travelTime`. With target 255, the state
 * is 254 first and 255 later; with target 0, it is 252 first and then 0.
 */
function moveDoor(hub: Hub, device: DeviceRecord, target: number) {
  const setState = (state: number) =>
    setAttributes(device, { [barrier]: JSON.stringify([{ state }]) });
  setState(target ? 254 : 252);
  hub.after(`garage door ${device.PkId}`, travelTime, () => setState(target));
}

/**
 * Sets parameters of a module or a lock sensor. Polls contain one only after the app has asked for
 * it.
 */
export function setParameters(hub: Hub, device: DeviceRecord, values: Record<number, number[]>) {
  // Merges by parameter number: a new value replaces the old one, and parameters that `values`
  // doesn't name stay.
  hub.parameters.set(device.PkId, { ...hub.parameters.get(device.PkId), ...values });
}

/**
 * Puts one parameter into the JSON list of reports, with at most one new entry per call. The
 * entries of other parameters stay in the list.
 */
function reportParameter(hub: Hub, device: DeviceRecord, parameterNumber: number) {
  const report: { parameterNumber: number; configurationValue: number[] }[] = JSON.parse(
    getAttribute(device, configuration) ?? "[]",
  );
  const reported = report.find((each) => each.parameterNumber === parameterNumber);
  // A value set on the hub wins over the one reported earlier, and a parameter with neither is
  // reported as `[0]`. The size is the length of the array, so `[1, 44]` has size 2.
  const configurationValue = (hub.parameters.get(device.PkId)?.[parameterNumber] as number[]) ??
    reported?.configurationValue ?? [0];
  const properties1 = { size: configurationValue.length, reserved: 0 };
  // Compares by identity, so that the old entry of this parameter goes. If there was none,
  // `reported` is undefined and all entries stay.
  const others = report.filter((each) => each !== reported);
  const entries = [...others, { parameterNumber, properties1, configurationValue }];
  setAttributes(device, { [configuration]: JSON.stringify(entries) });
}

/**
 * Sets a parameter of the infrared extender, which takes texts. The place of a learned command is
 * also marked in the list of learned places.
 */
function configure(hub: Hub, device: DeviceRecord, parameter = "", value = "") {
  const known = hub.parameters.get(device.PkId);
  const changes: Record<string, string> = { [parameter]: value };
  if (parameter === placeToLearn) {
    const place = Number(value);
    // Places count upwards within a byte, but the bytes run from the highest down: place 0 is bit
    // 24, place 7 bit 31, place 8 bit 16 and place 31 bit 7.
    const bit = 24 - 8 * Math.floor(place / 8) + (place % 8);
    // The OR keeps the places marked before. Place 9 gives bit 17, which is 131072. `>>> 0` keeps
    // the number positive when bit 31 is set, as for place 7, which alone gives 2147483648.
    changes[learnedPlaces] = String((Number(known?.[learnedPlaces] ?? 0) | (1 << bit)) >>> 0);
  }
  hub.parameters.set(device.PkId, { ...known, ...changes });
}

/**
 * Unlike `reportParameter`, this keeps no list: each report overwrites the one before, so the
 * attributes show only the parameter asked for last.
 */
function reportPlainParameter(hub: Hub, device: DeviceRecord, parameter: string) {
  const value = String(hub.parameters.get(device.PkId)?.[parameter] ?? "0");
  // The size follows from the number of characters: "99" gets size 1 and "100" size 2.
  setAttributes(device, {
    CONFIGURATION_ParameterNumber: parameter,
    CONFIGURATION_Size: value.length > 2 ? "2" : "1",
    CONFIGURATION_ConfigurationValue: value,
  });
}
