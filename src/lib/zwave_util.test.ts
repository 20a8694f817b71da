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

test.each([
  [[basic, mark, battery], [basic]],
  [[mark, mark, battery], [battery]],
  [
    [basic, mark, mark, battery, mark, mark, alarm],
    [basic, battery],
  ],
  [["COMMAND_CLASS_BASIC_TARIFF"], []],
])("of the classes %j a node supports %j", (classes, supported) => {
  const device = { attributes: [{ name: "SUPPORTED_CLASS", value: classes.join(",") }] };
  const found = [basic, battery, alarm].filter((name) => isFeatureSupported(device, name));
  expect(found).toEqual(supported);
});

test("an infrared extender has a fan only when it was set up by code", () => {
  const attributes = [...extender, { name: "SUPPORTED_CLASS", value: fan }];
  expect(isManufacturerSpecificDevices({ attributes }, ["ZXT120", "ZXT120_US"])).toBe(true);
  const withMethod = (method: number) => ({ attributes, additionalData: `{"method":${method}}` });
  expect(isFeatureSupported(withMethod(0), fan)).toBe(true);
  expect(isFeatureSupported(withMethod(1), fan)).toBe(false);
});

test.each([null, "", "not JSON", "null"])("notes of %j are none", (additionalData) => {
  expect(readAdditionalData({ additionalData })).toEqual({});
});

test("an empty entry hides no other value of a device", () => {
  const attributes = [null as never, { name: "BASIC_Value", value: "255" }];
  expect(getAttributeValue({ attributes }, "BASIC_Value")).toBe("255");
});
