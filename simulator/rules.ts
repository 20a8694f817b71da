/*
 * Builds the rules that a simulated house starts with. Small functions at the top write Z-Wave
 * commands as rules store them, `refer` turns a device's name into ids, and `partsOf` combines
 * both into triggers and actions for one hub. `dailyRules` and `furtherRules` assemble these with
 * `newRule`. Neither adds anything to the hub: they return the rules, and the devices they name
 * must exist beforehand.
 */
import type { DeviceRecord } from "../src/wire/devices";
import type { RuleAction, RuleDevice, RuleRecord, RuleTrigger } from "../src/wire/rules";
import type { ZwaveAction } from "../src/wire/zwave";
import type { Hub } from "./hub";

/**
 * Returns a device with the ids by which rules refer to it. For an endpoint, `DeviceId` and
 * `DeviceType` are those of its root device.
 */
function refer(hub: Hub, name: string): RuleDevice & { device: DeviceRecord } {
  const device = hub.devices.find((each) => each.Name === name);
  // A misspelt or absent name fails here, while the rules are built, and not later when one runs.
  if (!device) throw new Error(`There is no "${name}" in ${hub.name}`);
  // A device without a parent in this hub is its own root. `DevicePkId` still names the device
  // itself, so it tells the endpoints of one root apart.
  const root = hub.devices.find((each) => each.PkId === device.ParentDeviceId) ?? device;
  return { DeviceId: root.Id, DeviceType: root.Type, DevicePkId: device.PkId, device };
}

/**
 * Wraps commands in the text that `command` in `rule_runs.ts` parses; they run in the order given.
 */
const actions = (...ZwaveActions: ZwaveAction[]) => JSON.stringify({ ZwaveActions });
/**
 * Turns { Value: 99 } into [{ ActionKey: "Value", ActionValue: 99 }]. Numbers stay numbers and
 * texts stay texts.
 */
const values = (record: Record<string, string | number>) =>
  Object.entries(record).map(([ActionKey, ActionValue]) => ({ ActionKey, ActionValue }));
/**
 * Serves commands with nested parameters: the whole structure travels as JSON text in a single
 * value.
 */
const encoded = (ClassName: string, ActionName: string, text: string): ZwaveAction => ({
  FormattingVersion: 0,
  ClassName,
  ActionName,
  ActionValues: [{ ActionKey: "Value", ActionValue: text }],
});

const binary = (value: string | number): ZwaveAction => ({
  ClassName: "COMMAND_CLASS_SWITCH_BINARY",
  ActionName: "SWITCH_BINARY_SET",
  ActionValues: values({ "Switch Value": value }),
});
const level = (value: string | number, duration: string | number): ZwaveAction => ({
  ClassName: "COMMAND_CLASS_SWITCH_MULTILEVEL",
  ActionName: "SWITCH_MULTILEVEL_SET",
  ActionValues: values({ Value: value, "Dimming Duration": duration }),
});
/**
 * `value` becomes the first item of `parameter`, from which a running rule reads the new state.
 * `endpoint(3, 255)` thus holds "destinationEndPoint":3 and "parameter":[255].
 */
const endpoint = (number: number, value: number) =>
  encoded(
    "COMMAND_CLASS_MULTI_CHANNEL_V4",
    "MULTI_CHANNEL_CMD_ENCAP",
    `{"properties1":{"sourceEndPoint":0,"res":0},"properties2":{"destinationEndPoint":${number},"bitAddress":0},"commandClass":37,"command":1,"parameter":[${value}]}`,
  );
/**
 * The position of a number is its component id, so `color(0, 255, 0, 0, 0)` gives component 1 the
 * value 255. The text states a fixed count of 5, so callers have to pass five numbers. The
 * template joins the mapped items with commas, which keeps the JSON valid.
 */
const color = (...components: number[]) =>
  encoded(
    "COMMAND_CLASS_SWITCH_COLOR",
    "SWITCH_COLOR_SET",
    `{"properties1":{"colorComponentCount":5,"reserved":0}, "vg1":[${components.map((value, id) => `{"colorComponentId":${id},"value":${value}}`)}]}`,
  );
const lock = (name: string, record: Record<string, string>): ZwaveAction => ({
  ClassName: "COMMAND_CLASS_DOOR_LOCK",
  ActionName: `DOOR_LOCK_OPERATION_${name}`,
  ActionValues: values(record),
});

/** Returns a rule as the hub stores it. */
export function newRule(
  Id: number,
  Name: string,
  Triggers: RuleTrigger[],
  Actions: RuleAction[],
): RuleRecord {
  // The rule starts with status 1 and no run. Callers that need another status replace it, as
  // `AddRule` does through `settle` and "Leave home" by a spread.
  return {
    Id,
    Name,
    Status: 1,
    Triggers,
    Actions,
    LastExecuted: null,
    LastExecutionStopped: null,
    LastPanelStatusResponse: null,
  };
}

/**
 * Returns functions that make triggers and actions about the hub's devices, in the form that the
 * hub stores.
 */
function partsOf(hub: Hub) {
  // Leaves out the `device` record, which would otherwise be spread into the trigger or action and
  // stored with the rule.
  const of = (name: string) => {
    const { device: _, ...reference } = refer(hub, name);
    return reference;
  };
  // Shifts the clock by whole days and keeps the date, the first 10 characters: `day(0)` is today,
  // `day(1)` tomorrow. Relative dates keep one-time triggers ahead of the clock whenever the rules
  // are built.
  const day = (days: number) => hub.clock.time(days * 24 * 60 * 60).slice(0, 10);
  return {
    at: (time: string, days = 1): RuleTrigger => ({
      TypeId: 2,
      FromDate: `${day(days)}T${time}:00.000`,
      Duration: 0,
    }),
    // `Duration` counts minutes: `range("19:00", 180)` starts tomorrow at 19:00 and is over at
    // 22:00.
    range: (time: string, Duration: number): RuleTrigger => ({
      TypeId: 2,
      FromDate: `${day(1)}T${time}:00.000`,
      Duration,
    }),
    // The dates run from today to 365 days ahead. `weekly(255, "00:00", "06:00", 360)` covers the
    // 360 minutes from midnight to 06:00, so its end time and duration agree; `weekly(193,
    // "19:00")` has 19:00 at both ends and a duration of 0.
    weekly: (DaysOfWeek: number, from: string, until = from, Duration = 0): RuleTrigger => ({
      TypeId: 3,
      FromDate: `${day(0)}T${from}:00.000`,
      UntilDate: `${day(365)}T${until}:00.000`,
      DaysOfWeek,
      Duration,
    }),
    mode: (SystemState: number): RuleTrigger => ({ TypeId: 4, PartitionId: 0, SystemState }),
    tap: { TypeId: 5 } as RuleTrigger,
    // `condition` is spread last so that it replaces the zeros: "Cold living room" gets equation
    // 1, value 18.5 and hysteresis 2. `isSynchronized` belongs to the stored form, and the check
    // on saved rules refuses a trigger that still carries it.
    event: (name: string, Event: number, condition = {}): RuleTrigger => ({
      TypeId: 0,
      ...of(name),
      Event,
      ParamEquation: 0,
      ParamValue: 0,
      DataHysteresis: 0,
      isSynchronized: true,
      ...condition,
    }),
    report: (name: string, report: ZwaveAction): RuleTrigger => ({
      TypeId: 1,
      ...of(name),
      Actions: actions(report),
      isSynchronized: true,
    }),
    // The numbers go by position: `[2, 3, 1, 255]` gives trigger type 2, equation 3, endpoint 1
    // and first value 255. The ids are picked singly because this type has no `DeviceType`.
    extended: (name: string, [type, equation, EndPoint, value]: number[]): RuleTrigger => ({
      TypeId: 6,
      DeviceId: of(name).DeviceId,
      DevicePkId: of(name).DevicePkId,
      SmartHomeTriggerType: type ?? 0,
      ParamEquation: equation ?? 0,
      EndPoint: EndPoint ?? 0,
      FirstParamValue: value ?? 0,
      SecondParamValue: 0,
      isSynchronized: true,
    }),

    arm: (SystemState: number): RuleAction => ({ TypeId: 0, PartitionId: 0, SystemState }),
    // `perform` has no branch for type 1, so such an action is stored but changes nothing in a
    // run.
    plain: (name: string, Action: number, ActionParameters: number): RuleAction => ({
      TypeId: 1,
      ...of(name),
      Action,
      ActionParameters,
      isSynchronized: true,
    }),
    allSirens: {
      TypeId: 1,
      DeviceId: 255,
      DeviceType: 24,
      Action: 2,
      ActionParameters: 0,
    } as RuleAction,
    zwave: (name: string, ...commands: ZwaveAction[]): RuleAction => ({
      TypeId: 2,
      ...of(name),
      Actions: actions(...commands),
    }),
    // Each half is a complete type 2 action as JSON, whose `Actions` is JSON text again. Callers
    // add the `TypeId`, 3 or 4, and for 3 the `Duration`. With `key` false the spread adds
    // nothing, so the half lacks `DevicePkId` and a run finds the device by `DeviceId`.
    pair: (name: string, on: ZwaveAction[], off: ZwaveAction[], key = true) => {
      const half = (commands: ZwaveAction[]) =>
        JSON.stringify({
          Actions: actions(...commands),
          DeviceId: of(name).DeviceId,
          Id: 0,
          TypeId: 2,
          ...(key && { DevicePkId: of(name).DevicePkId }),
        });
      return { FirstActionData: half(on), SecondActionData: half(off) };
    },
    message: (CaptionMessage: string): RuleAction => ({
      TypeId: 5,
      Operation: 1,
      CaptionMessage,
    }),
    wakeUp: { TypeId: 5, Operation: 0, CaptionMessage: "" } as RuleAction,
  };
}

/** Returns the rules that the house "Home" has from the start. */
export function dailyRules(hub: Hub): RuleRecord[] {
  // The rules below have the fixed ids 1 to 14, so they suit a hub that has no rules yet.
  const { allSirens, arm, at, event, extended, message, mode, pair, plain, range } = partsOf(hub);
  const { report, tap, wakeUp, weekly, zwave } = partsOf(hub);
  return [
    newRule(1, "Good night", [tap], [arm(4)]),
    { ...newRule(2, "Leave home", [tap], [arm(1)]), Status: 2 },
    newRule(
      3,
      "Late visitor",
      [weekly(255, "00:00", "06:00", 360), event("Front door", 0)],
      [zwave("Garden lights", binary(255)), message("Somebody is at the front door")],
    ),
    newRule(4, "Evening light", [weekly(193, "19:00")], [zwave("Garden lights", binary(255))]),
    newRule(
      5,
      "Nobody is away",
      [range("19:00", 180)],
      [{ TypeId: 4, ...pair("Garden lights", [binary("255")], [binary("00")], false) }],
    ),
    newRule(6, "Early flight", [at("04:30")], [arm(0), wakeUp]),
    newRule(
      7,
      "Cold living room",
      [event("Living room", 4, { ParamEquation: 1, ParamValue: 18.5, DataHysteresis: 2 })],
      [
        zwave(
          "Heating",
          {
            ClassName: "COMMAND_CLASS_THERMOSTAT_MODE",
            ActionName: "THERMOSTAT_MODE_SET",
            ActionValues: values({ Mode: "1" }),
          },
          {
            ClassName: "COMMAND_CLASS_THERMOSTAT_SETPOINT",
            ActionName: "THERMOSTAT_SETPOINT_SET",
            ActionValues: values({
              "Setpoint Type": "1",
              Precision: "0",
              Size: "1",
              Scale: "0",
              Value: "21",
            }),
          },
        ),
      ],
    ),
    newRule(
      8,
      "Way out of the smoke",
      [event("Kitchen smoke detector", 5)],
      [
        zwave("Front door lock", lock("SET", { "Door Lock Mode": "00" })),
        zwave("Dining table", level(99, 0)),
        zwave("Kids RGB Led Bulb", color(0, 255, 0, 0, 0), level(99, 0)),
        zwave(
          "GARAGE DOOR CONTROLLER-8",
          encoded("COMMAND_CLASS_BARRIER_OPERATOR", "BARRIER_OPERATOR_SET", '{"targetValue": 255}'),
        ),
      ],
    ),
    newRule(
      9,
      "Movement in the hall",
      [event("Living room", 3)],
      [allSirens, plain("Hall camera", 0, 15)],
    ),
    newRule(
      10,
      "Welcome",
      [
        report(
          "Front door lock",
          lock("REPORT", {
            "Door Lock Mode": "00",
            "Inside Door Handles Mode": "0",
            "Outside Door Handles Mode": "0",
            "Door Condition": "02",
            "Lock Timeout Minutes": "FE",
            "Lock Timeout Seconds": "FE",
          }),
        ),
      ],
      [
        { TypeId: 3, ...pair("Garden lights", [binary("255")], [binary("00")]), Duration: 90 },
        { TypeId: 3, ...pair("Dining table", [level("50", "4")], [level("0", "4")]), Duration: 10 },
        {
          TypeId: 3,
          ...pair(
            "Kids RGB Led Bulb",
            [color(0, 0, 255, 120, 0), level(60, 0)],
            [color(0, 0, 0, 0, 0), level(0, 0)],
          ),
          Duration: 30,
        },
      ],
    ),
    newRule(11, "Shut the gate", [mode(1)], [zwave("MIMO-4-3", endpoint(3, 255))]),
    newRule(
      12,
      "Flooded bathroom",
      [event("Bathroom flood detector", 5)],
      [zwave("Garden lights", binary(0))],
    ),
    newRule(13, "Dry soil", [extended("MIMO-4-1", [1, 0, 1, 0])], [message("Water the plants")]),
    newRule(14, "Dinner is over", [extended("Dining table", [0, 4, 0, 0])], [plain("Siren", 1, 1)]),
  ];
}

/**
 * Returns a rule for each kind of trigger that `dailyRules` leaves out. The house needs the power
 * strip "Desk".
 */
export function furtherRules(hub: Hub): RuleRecord[] {
  const { event, extended, message, mode, report, zwave } = partsOf(hub);
  // Counts on from the rules that the hub holds at this moment: after 1 to 14, the ids run from 15
  // to 24. Calling this before the daily rules are stored would give clashing ids.
  const first = Math.max(0, ...hub.rules.map(({ Id }) => Id)) + 1;
  // The report text names its sender by this number, which is therefore looked up in the house and
  // not written as a constant.
  const glass = refer(hub, "GLASS BREAK DETECTOR-7").device.Id;
  const triggers: [string, RuleTrigger][] = [
    ["Disarmed", mode(0)],
    ["Alarm", mode(255)],
    ["Window closed", event("Kitchen window", 1)],
    ["Transmitter", event("U.T-1", 5)],
    [
      "Garden lights off",
      report("Garden lights", {
        ClassName: "COMMAND_CLASS_SWITCH_BINARY",
        ActionName: "SWITCH_BINARY_REPORT",
        ActionValues: values({ Value: 0 }),
      }),
    ],
    [
      "Bulb on",
      report("Kids RGB Led Bulb", {
        ClassName: "COMMAND_CLASS_SWITCH_MULTILEVEL",
        ActionName: "SWITCH_MULTILEVEL_REPORT",
        ActionValues: values({ Value: 99 }),
      }),
    ],
    ["Outlet on", extended("Desk-1", [2, 3, 1, 255])],
    [
      "Broken glass",
      report(
        "GLASS BREAK DETECTOR-7",
        encoded(
          "COMMAND_CLASS_SENSOR_ALARM",
          "SENSOR_ALARM_REPORT",
          `{"sourceNodeId": ${glass}, "sensorType": 0, "sensorState": 255, "seconds": [0,0]}`,
        ),
      ),
    ],
    [
      "Garage opened",
      report(
        "GARAGE DOOR CONTROLLER-8",
        encoded("COMMAND_CLASS_BARRIER_OPERATOR", "BARRIER_OPERATOR_REPORT", '{"state": 255}'),
      ),
    ],
    [
      "Unlocked",
      report(
        "LOCK SENSOR-2",
        encoded(
          "COMMAND_CLASS_NOTIFICATION_V7",
          "NOTIFICATION_REPORT",
          '{"v1AlarmType":0,"v1AlarmLevel":0,"reserved":0,"notificationStatus":255,"notificationType":7,"mevent":2,"properties1":{"eventParametersLength":0,"reserved2":0,"sequence":0},"eventParameter":[],"sequenceNumber":0}',
        ),
      ),
    ],
  ];
  // The rules share their actions and differ in the message: "Alarm", at index 1, becomes rule
  // `first + 1` with the text "Alarm: the desk is off".
  return triggers.map(([name, trigger], index) =>
    newRule(
      first + index,
      name,
      [trigger],
      [zwave("Desk-2", endpoint(2, 0)), message(`${name}: the desk is off`)],
    ),
  );
}
