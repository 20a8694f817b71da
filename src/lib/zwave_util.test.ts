/*
 * Checks how a device's attributes and the app's notes on it are read, and how both decide whether
 * a command class counts as supported. The devices are plain records, so no Backbone model is
 * needed.
 */
import { expect, test } from "vitest";
import {
  getAttributeValue,
  isFeatureSupported,
  isManufacturerSpecificDevices,
  readAdditionalData,
} from "./zwave_util";

const basic = "COMMAND_CLASS_BASIC";
const battery = "COMMAND_CLASS_BATTERY";
const alarm = "COMMAND_CLASS_ALARM";
const mark = "COMMAND_CLASS_MARK";
const fan = "COMMAND_CLASS_THERMOSTAT_FAN_MODE";

const extender = [
  { name: "MANUFACTURER_SPECIFIC_ManufacturerID", value: "21076" },
  { name: "MANUFACTURER_SPECIFIC_ProductTypeID", value: "256" },
  { name: "MANUFACTURER_SPECIFIC_ProductID", value: "33655" },
];

// In the third case the first pair is cut out, which leaves basic, battery, mark, mark, alarm. The
// first mark left is at index 2, so alarm at index 4 is outside.
test.each([
  [
    'a device doesn\'t support classes after "COMMAND_CLASS_MARK", but only controls them in other devices',
    [basic, mark, battery],
    [basic],
  ],
  [
    'after two "COMMAND_CLASS_MARK" in a row, a device still supports the classes that follow',
    [mark, mark, battery],
    [battery],
  ],
  [
    'only the first pair of "COMMAND_CLASS_MARK" is ignored, so a device doesn\'t support classes after a second pair',
    [basic, mark, mark, battery, mark, mark, alarm],
    [basic, battery],
  ],
  [
    "a command class isn't taken for another one whose name begins the same way",
    ["COMMAND_CLASS_BASIC_TARIFF"],
    [],
  ],
])("%s", (_title, classes, supported) => {
  const device = { attributes: [{ name: "SUPPORTED_CLASS", value: classes.join(",") }] };
  // Only these three classes are asked for, so a mark or a longer class name in the list can't
  // turn up in the result.
  const found = [basic, battery, alarm].filter((name) => isFeatureSupported(device, name));
  expect(found).toEqual(supported);
});

test("an infrared remote for air conditioners can switch the fan if it was set up by a code, but not by learning", () => {
  const attributes = [...extender, { name: "SUPPORTED_CLASS", value: fan }];
  // The fan is held back only for a known extender, so this makes sure that the IDs above match
  // one.
  expect(isManufacturerSpecificDevices({ attributes }, ["ZXT120", "ZXT120_US"])).toBe(true);
  const withMethod = (method: number) => ({ attributes, additionalData: `{"method":${method}}` });
  expect(isFeatureSupported(withMethod(0), fan)).toBe(true);
  expect(isFeatureSupported(withMethod(1), fan)).toBe(false);
});

// Null and "" are replaced by "{}" before parsing, "not JSON" throws, and "null" parses to null,
// which `Object` turns into an empty object.
test.each([null, "", "not JSON", "null"])(
  "the app's notes on a device are read as empty if they are stored as %j",
  (additionalData) => {
    expect(readAdditionalData({ additionalData })).toEqual({});
  },
);

test("a null among a device's attributes is skipped, and the others can still be read", () => {
  const attributes = [null as never, { name: "BASIC_Value", value: "255" }];
  expect(getAttributeValue({ attributes }, "BASIC_Value")).toBe("255");
});
