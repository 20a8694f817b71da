/*
 * Checks the Z-Wave helpers for control commands, configuration bytes, input thresholds and
 * controller roles. The tables pair an input with the exact result, and `node` builds the device
 * records that the commands, reports and roles are read from. Thresholds are also sent through a
 * round trip: the parameter made from a value is put into a device's report and read back. No
 * state is shared, so the cases can run in any order.
 */
import { expect, test } from "vitest";
import type { DeviceRecord } from "@/wire/devices";
import { getControlActions } from "./control_actions";
import {
  isControllerPrimary,
  isControllerSecondary,
  isControllerSecondaryInclusion,
  showAddRemove,
} from "./controller_role";
import {
  convertConfigurationReportValues,
  convertInputConfigurationValue,
  type InputConfiguration,
  type InputKey,
  inputKeys,
  validateGenericInputConfigurations,
} from "./mimo_inputs";
import { getByteCount } from "./requests";

/**
 * Type and Id are the same for each record, so a case varies just the subtype and the attributes.
 * The object of values becomes the list of name and value pairs that a record carries. Id 0
 * matters to the controller roles, which are expected to fail for another Id.
 */
const node = (subType: number, values: Record<string, string> = {}): Partial<DeviceRecord> => ({
  Type: 116,
  Id: 0,
  subType,
  attributes: Object.entries(values).map(([name, value]) => ({ name, value })),
});
const colorReport = "COMMAND_CLASS_SWITCH_COLOR.SWITCH_COLOR_REPORT";
/**
 * SUPPORTED_CLASS is one string with commas between the classes. With the switch class alone, a
 * dimmer of subtype 17 that is asked for level 40 is sent 255 by the switch command.
 */
const withSwitchClass = { SUPPORTED_CLASS: "COMMAND_CLASS_SWITCH_BINARY" };
/**
 * Differs from the case before it just by the three manufacturer attributes, so these must be what
 * brings the dimming command back.
 */
const nanoDimmer = {
  ...withSwitchClass,
  MANUFACTURER_SPECIFIC_ManufacturerID: "134",
  MANUFACTURER_SPECIFIC_ProductTypeID: "515",
  MANUFACTURER_SPECIFIC_ProductID: "111",
};

test.each<[string, Partial<DeviceRecord>, Parameters<typeof getControlActions>[1], string[]]>([
  [
    "a switch gets the command for switches",
    node(16),
    { SWITCH_BINARY_Value: 255 },
    ["SWITCH_BINARY_SET", "Switch Value", "255"],
  ],
  [
    "a lock gets the command for locks",
    node(64),
    { DOOR_LOCK_DoorLockMode: 0 },
    ["DOOR_LOCK_OPERATION_SET", "Door Lock Mode", "0"],
  ],
  [
    "a dimmer gets the new level and the time to reach it",
    node(17),
    { SWITCH_MULTILEVEL_Value: "40" },
    ["SWITCH_MULTILEVEL_SET", "Value", "40", "Dimming Duration", "4"],
  ],
  [
    "a dimmer that also supports a switch's commands is dimmed, also to 0",
    node(17, { SUPPORTED_CLASS: "COMMAND_CLASS_SWITCH_BINARY,COMMAND_CLASS_SWITCH_MULTILEVEL" }),
    { SWITCH_MULTILEVEL_Value: "0" },
    ["SWITCH_MULTILEVEL_SET", "Value", "0", "Dimming Duration", "4"],
  ],
  [
    "a lock that also supports a switch's commands gets those for locks",
    node(64, { SUPPORTED_CLASS: "COMMAND_CLASS_DOOR_LOCK,COMMAND_CLASS_SWITCH_BINARY" }),
    { DOOR_LOCK_DoorLockMode: 255 },
    ["DOOR_LOCK_OPERATION_SET", "Door Lock Mode", "255"],
  ],
  [
    "a dimmer that only supports a switch's commands is switched on instead of dimmed",
    node(17, withSwitchClass),
    { SWITCH_MULTILEVEL_Value: "40" },
    ["SWITCH_BINARY_SET", "Switch Value", "255"],
  ],
  [
    "a nano dimmer is dimmed although it supports a switch's commands",
    node(17, nanoDimmer),
    { SWITCH_MULTILEVEL_Value: "40" },
    ["SWITCH_MULTILEVEL_SET", "Value", "40", "Dimming Duration", "4"],
  ],
  [
    "a bulb gets its new color, and its brightness as it was",
    node(257, { SWITCH_MULTILEVEL_Value: "60" }),
    { [colorReport]: "[7]" },
    [
      "SWITCH_COLOR_SET",
      "Value",
      '{"properties1":{"colorComponentCount":5,"reserved":0}, "vg1":[7]}',
      "SWITCH_MULTILEVEL_SET",
      "Value",
      "60",
      "Dimming Duration",
      "0",
    ],
  ],
  [
    "a device that is no switch, lock, dimmer or bulb gets the basic command",
    node(260),
    { SWITCH_BINARY_Value: 255 },
    ["BASIC_SET", "Value", "255"],
  ],
])("%s", (_title, device, wanted, expected) => {
  // Flattens the actions into one list: a name, then its keys and values in turn. An action
  // without values adds its name alone. `String` lets 255 and "255" pass alike, so the order of
  // actions is checked but not the type of a value.
  const sent = getControlActions(device, wanted).flatMap(({ ActionName, ActionValues = [] }) => [
    ActionName,
    ...ActionValues.flatMap(({ ActionKey, ActionValue }) => [ActionKey, String(ActionValue)]),
  ]);
  expect(sent).toEqual(expected);
});

test("a parameter of a Z-Wave device takes 1, 2 or 4 bytes, depending on its value", () => {
  // The values sit on both sides of each limit: 255 still fits one byte and 65,535 two. The next
  // size is 4, never 3.
  expect([0, 255, 256, 65_535, 65_536].map(getByteCount)).toEqual([1, 1, 2, 2, 4]);
});

// The bytes are thousandths, highest byte first: 1 becomes 3 * 256 + 224 = 992, which reads back
// as 0.992. What is sent may thus be a little below what was asked for. 4.1 and 16 both end at 15
// * 256 + 255 = 4095, the largest value here.
test.each<[number | string, number[], number]>([
  [0.2, [200], 0.2],
  [1, [3, 224], 0.992],
  ["1.45", [5, 160], 1.44],
  [1.8, [7, 0], 1.792],
  [4, [15, 160], 4],
  [4.1, [15, 255], 4.095],
  [16, [15, 255], 4.095],
])(
  "an input's threshold of %s is sent as the bytes %j, which stand for %f",
  (value, bytes, reported) => {
    // Input 2 and key 3 together select parameter 12. The value may be a number or the text of
    // one, as with "1.45".
    const parameter = convertInputConfigurationValue(2, 3, value);
    expect(parameter).toEqual({
      parameterNumber: 12,
      size: bytes.length,
      configurationValue: bytes,
    });
    // The report holds a JSON list of parameters. Reading it for input 2 gives the value back
    // under key 3, while input 1 finds nothing, because parameter 12 isn't one of its own.
    const device = node(258, {
      "COMMAND_CLASS_CONFIGURATION.CONFIGURATION_REPORT": JSON.stringify([parameter]),
    });
    expect(convertConfigurationReportValues(device, 2)).toEqual({ 3: reported });
    expect(convertConfigurationReportValues(device, 1)).toEqual({});
  },
);

test("the thresholds of a module's input have to be in ascending order", () => {
  // Key 0 takes a boolean instead of a threshold: both values go to parameter 3, as the single
  // byte 192 or 64.
  const trigger = (value: boolean) => convertInputConfigurationValue(1, 0, value);
  expect([trigger(true), trigger(false)]).toMatchObject([
    { parameterNumber: 3, configurationValue: [192] },
    { parameterNumber: 3, configurationValue: [64] },
  ]);
  // Values are assigned from `inputKeys[1]` on, since the key at index 0 isn't a threshold. A
  // shorter list leaves the later keys out.
  const isValid = (...values: (number | string)[]) =>
    validateGenericInputConfigurations(
      Object.fromEntries(
        values.map((value, index) => [inputKeys[index + 1] as InputKey, value]),
      ) as InputConfiguration,
    );
  // Ascending doesn't mean the order of the keys: the second value is the lowest, then come the
  // first, the fourth and the third, here 1, 2, 9, 10. They must be compared as numbers, since
  // "10" sorts before "9" as text.
  expect(isValid("2", "1", "10", "9")).toBe(true);
  // In the third list each pair is in order by itself, but 9 lies above 8 across the pairs. The
  // fourth lacks two values. The last three would be in order if read leniently (0x10 is 16), so
  // they must fail for their notation.
  const wrong = [
    [1, 2, 10, 9],
    [2, 1, 9, 10],
    [9, 1, 10, 8],
    [2, 1],
    ["2", "1", "10", "9x"],
    ["2", "-1", "10", "9"],
    ["2", "1", "0x10", "9"],
  ];
  // Keeps the lists that were wrongly accepted, so a failure shows which ones they are.
  expect(wrong.filter((values) => isValid(...values))).toEqual([]);
});

test.each([
  [
    "a primary Z-Wave controller may add and remove devices",
    "True",
    "False",
    "False",
    [isControllerPrimary, showAddRemove],
  ],
  [
    "a secondary Z-Wave controller may not add or remove devices if its network has no server",
    "False",
    "True",
    "False",
    [isControllerSecondary],
  ],
  [
    "a secondary Z-Wave controller may add and remove devices if its network has a server",
    "False",
    "True",
    "True",
    [isControllerSecondaryInclusion, showAddRemove],
  ],
])("%s", (_title, primary, secondary, server, expected) => {
  // The flags are the texts "True" and "False". Both are truthy in JavaScript, so a role check has
  // to compare the text.
  const attributes = {
    CONTROLLER_IS_REAL_PRIMARY: primary,
    CONTROLLER_IS_SECONDARY: secondary,
    CONTROLLER_NODE_ID_SERVER_PRESENT: server,
  };
  // `filter` keeps this order, so `expected` must list its checks in the same one. A check that
  // isn't listed there has to be false.
  const tests = [
    isControllerPrimary,
    isControllerSecondary,
    isControllerSecondaryInclusion,
    showAddRemove,
  ];
  const controller = node(2, attributes);
  expect(tests.filter((is) => is(controller))).toEqual(expected);
  // With the same attributes but another Id, the record has none of the roles.
  expect(tests.some((is) => is({ ...controller, Id: 5 }))).toBe(false);
});
