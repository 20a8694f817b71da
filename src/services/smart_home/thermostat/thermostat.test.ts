/*
 * Tests the thermostat code from the masks a device reports to the actions that are sent back to
 * it. Most cases build a fake device from attributes, hand it to ThermostatControl or a helper,
 * and compare the shown texts, the chosen numbers or the resulting action values. The hub's
 * temperature unit is shared state in panelSettings, so it is set back to Celsius before each
 * test. The last group covers infrared extenders, whose commands depend on a mask of learned
 * storage locations.
 */
import { beforeEach, describe, expect, test } from "vitest";
import { PubSubService } from "@/base/bus";
import { codes } from "@/codes";
import { panelSettings } from "@/services/hub/panel_settings";
import type { PanelSettings } from "@/wire/hubs";
import { builders } from "../../../../simulator/debug_data_devices";
import { createSimulator } from "../../../../simulator/simulator";
import {
  getZXT120ModeLearningStatus,
  isThermostatDataValid,
  isZXT120MinimumLearningCompleted,
} from "./infrared_extender";
import { calculateBitmask, getSupportedThermostatModes } from "./modes";
import { getTempBetweenBoundaries } from "./temperatures";
import { getThermostatActions } from "./thermostat_actions";
import { ThermostatControl } from "./thermostat_control";

const { Auto, Cool, DryAir, EnergySaveCool, EnergySaveHeat, Furnace, Heat, Off, On } =
  codes.thermostatModeMap;

/**
 * Only the unit is filled in, hence the cast: 0 is Celsius and 1 is Fahrenheit, as in Scale.
 */
const useScale = (TemperatureUnit: number) =>
  panelSettings.set({ Value: { TemperatureUnit } as PanelSettings });
// Vitest takes a function returned from beforeEach as a cleanup step, so void discards whatever
// set returns.
beforeEach(() => void useScale(0));

const modeClass = "COMMAND_CLASS_THERMOSTAT_MODE";
const fanClass = "COMMAND_CLASS_THERMOSTAT_FAN_MODE";
const setPointClass = "COMMAND_CLASS_THERMOSTAT_SETPOINT";
const sensorClass = "COMMAND_CLASS_SENSOR_MULTILEVEL";

function thermostat(values: Record<string, string> = {}, additionalData?: object) {
  // By default bits 0 to 2 of the mode mask are set, for off, heat and cool, and the current mode
  // is 1, heat. The spread comes last so that a test can replace any attribute, even the list of
  // supported classes.
  const attributes = {
    SUPPORTED_CLASS: [modeClass, fanClass, setPointClass, sensorClass].join(),
    THERMOSTAT_MODE_BitMask: "7",
    THERMOSTAT_FAN_MODE_BitMask: "3",
    THERMOSTAT_MODE_Mode: "1",
    ...values,
  };
  return {
    attributes: Object.entries(attributes).map(([name, value]) => ({ name, value })),
    additionalData: JSON.stringify(additionalData),
  };
}

/**
 * The three identifiers make isInfraredExtender recognise the device. Method 1 marks it as
 * learning from another remote, and value is the mask of learned locations.
 */
const extender = (value: number, method = 1) =>
  thermostat(
    {
      MANUFACTURER_SPECIFIC_ManufacturerID: "21076",
      MANUFACTURER_SPECIFIC_ProductTypeID: "257",
      MANUFACTURER_SPECIFIC_ProductID: "33655",
    },
    { method, value },
  );

/** What the actions set, in order. */
const sets = (actions: ReturnType<typeof getThermostatActions>) =>
  actions.flatMap(({ ActionValues = [] }) =>
    ActionValues.map(({ ActionKey, ActionValue }) => `${ActionKey} ${ActionValue}`),
  );

describe("modes", () => {
  // Masks arrive with the lowest byte in the highest place. 1793 is 0x0701 and turns into 0x0107,
  // which has bits 0, 1, 2 and 8; bit 0 is off and is left out of the result. The four-byte mask
  // turns into 0x80008803. Its bit 31 matters: in JavaScript 1 << -1 equals 1 << 31, so code -1
  // would match if codes below zero weren't excluded.
  test.each([
    ["a thermostat reports its modes as the bits of a number", "7", [Heat, Cool]],
    [
      "a thermostat that reports its modes in two bytes sends the lower byte first",
      "1793",
      [Heat, Cool, DryAir],
    ],
    [
      "a thermostat may also report its modes in four bytes",
      String(0x03_88_00_80),
      [Heat, EnergySaveHeat],
    ],
    [
      "a thermostat that reports 0 as its modes has all modes that the app knows",
      "0",
      [-1, 1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12, 13],
    ],
    ["a thermostat that doesn't report its modes has none", "", []],
  ])("%s", (_title, THERMOSTAT_MODE_BitMask, modes) => {
    expect(getSupportedThermostatModes(thermostat({ THERMOSTAT_MODE_BitMask }))).toEqual(modes);
  });

  test("the simulated air conditioner heats and cools", () => {
    const { hub } = createSimulator().house();
    const modes = getSupportedThermostatModes(builders.getZwaveZXT120ThermostatJson(hub));
    expect(modes).toEqual(expect.arrayContaining([Heat, Cool]));
  });

  test("the modes that a thermostat reports are read rightly, whether they fill one byte or two", () => {
    // A single byte has nothing to swap, so 255 stays 255. 1793 is 7 * 256 + 1 and becomes 1 * 256
    // + 7 = 263.
    expect(["255", "1793"].map(calculateBitmask)).toEqual([255, 263]);
  });

  test('a mode that the app doesn\'t know is "On"', () => {
    const control = new ThermostatControl(thermostat({ THERMOSTAT_MODE_Mode: "15" }));
    expect([control.modeText, control.modeIconClass]).toEqual(["On", "icon-ic_on"]);
  });

  test("a thermostat that is switched off and on again returns to its last mode", () => {
    // The device starts in Heat and offers Heat and Cool, so the first toggle gives Cool, and the
    // one after switching on again wraps round to Heat.
    const control = new ThermostatControl(thermostat());
    control.toggleMode();
    expect(control.modeText).toBe("Cool");
    control.toggleOnOff();
    expect([control.isOff, control.modeText, control.hasFan]).toEqual([true, "Off", false]);
    // While the thermostat is off only the mode is sent, without fan or set point.
    expect(sets(getThermostatActions(thermostat(), control.data))).toEqual(["Mode 0"]);
    control.toggleOnOff();
    expect(control.modeText).toBe("Cool");
    control.toggleMode();
    control.toggleFan();
    expect([control.modeText, control.fanText]).toEqual(["Heat", "Low"]);
  });

  test("a thermostat with a single mode is switched on in that mode", () => {
    // Mask 3 has bits 0 and 1, off and heat. The device starts switched off, so there is no
    // earlier mode to return to.
    const only = thermostat({ THERMOSTAT_MODE_BitMask: "3", THERMOSTAT_MODE_Mode: "0" });
    const control = new ThermostatControl(only);
    control.toggleOnOff();
    expect(control.modeText).toBe("Heat");
  });

  test("the action of a rule shows its own values, not those that the thermostat reports", () => {
    const action = { Mode: "2", FanMode: "1", Value: "19", Precision: "0", Scale: "0" };
    // The device itself reports mode 1, so mode 2 here can only come from the action.
    expect(new ThermostatControl(thermostat(), action).data).toEqual({
      mode: 2,
      fan: 1,
      setPointType: 0,
      setPoint: 19,
      scale: 0,
    });
  });
});

describe("temperatures", () => {
  // 225 with one decimal is 22.5, which rounds to 23 °C; in Fahrenheit it is 72.5, which rounds to
  // 73. 70 °F is 21.1 °C. With no value reported, 24 °C or 75 °F is expected.
  test.each([
    ["a set temperature of 22.5 °C", 23, 73, { Value: "225", Precision: "1", Scale: "0" }],
    ["a set temperature of 70 °F", 21, 70, { Value: "70", Precision: "0", Scale: "1" }],
    ["an unknown set temperature", 24, 75, {}],
  ])("%s is shown as %i °C or %i °F", (_what, celsius, fahrenheit, reported) => {
    const values = Object.entries(reported).map(([name, value]) => [
      `THERMOSTAT_SETPOINT_${name}`,
      value,
    ]);
    const device = thermostat(Object.fromEntries(values));
    expect(new ThermostatControl(device).setPoint).toBe(celsius);
    useScale(1);
    expect(new ThermostatControl(device).setPoint).toBe(fahrenheit);
  });

  test("a set temperature in °F stays the same if the thermostat reports it in tenths of °C", () => {
    useScale(1);
    // 35 to 94 is the whole range that can be set in Fahrenheit.
    const asked = Array.from({ length: 60 }, (_, step) => 35 + step);
    const reported = asked.map((fahrenheit) => {
      // 71 °F is reported as 217, which is 21.7 °C and converts back to 71.06, so 71. Rounding to
      // 22 °C before converting would give 72, so the tenths must survive until the conversion.
      const device = thermostat({
        THERMOSTAT_SETPOINT_Value: String(Math.round(((fahrenheit - 32) * 50) / 9)),
        THERMOSTAT_SETPOINT_Precision: "1",
        THERMOSTAT_SETPOINT_Scale: "0",
      });
      return new ThermostatControl(device).setPoint;
    });
    expect(reported).toEqual(asked);
  });

  // The Fahrenheit text must come from the unrounded reading: 20.5 °C is 68.9 °F and shows 69,
  // whereas the rounded 21 °C would show 70.
  test.each([
    ['a measured temperature of 20.5 °C is shown as "21°C" or "69°F"', "21°C", "69°F", "205", "0"],
    ['a measured temperature of 70 °F is shown as "21°C" or "70°F"', "21°C", "70°F", "700", "1"],
    ['a measured temperature of 80 °C is shown as "80°C" or "176°F"', "80°C", "176°F", "800", "0"],
    ['a measured temperature of 85 °C can\'t be true, so "--" is shown', "--", "--", "850", "0"],
    ["nothing is shown if the thermostat hasn't measured a temperature", "", "", "", ""],
  ])("%s", (_title, celsius, fahrenheit, value, scale) => {
    const device = thermostat({
      SENSOR_MULTILEVEL_SensorValue: value,
      SENSOR_MULTILEVEL_Precision: "1",
      SENSOR_MULTILEVEL_Scale: scale,
    });
    expect(new ThermostatControl(device).sensorText).toBe(celsius);
    useScale(1);
    expect(new ThermostatControl(device).sensorText).toBe(fahrenheit);
  });

  // The cases above give no sensor type and still expect a temperature, so only a type that is
  // reported as something else may hide the text.
  test.each([
    ["a temperature", "1", "21°C"],
    ["the humidity", "5", ""],
  ])("a thermostat's sensor that measures %s", (_what, SENSOR_MULTILEVEL_SensorType, text) => {
    const measured = { SENSOR_MULTILEVEL_SensorValue: "21", SENSOR_MULTILEVEL_SensorType };
    expect(new ThermostatControl(thermostat(measured)).sensorText).toBe(text);
  });

  // The boundaries are exclusive: 1 and 35 °C for a thermostat allow 2 to 34. From 40 a step down
  // gives 39, still too high, so the result is 34. A step up from 40 leaves 40 as it is instead of
  // pulling it into the range.
  test.each([
    ["a thermostat can't be set above 34 °C", 34, 1, "thermostat", 0, 34],
    [
      "a thermostat at 40 °C, which is too high, goes to 34 °C with one step down",
      40,
      -1,
      "thermostat",
      0,
      34,
    ],
    [
      "a thermostat at 40 °C, which is too high, can't be set any higher",
      40,
      1,
      "thermostat",
      0,
      40,
    ],
    ["a thermostat can't be set below 2 °C", 2, -1, "thermostat", 0, 2],
    [
      "a thermostat at -5 °C, which is too low, goes to 2 °C with one step up",
      -5,
      1,
      "thermostat",
      0,
      2,
    ],
    ["a thermostat can't be set above 94 °F", 94, 1, "thermostat", 1, 94],
    ["an infrared remote for air conditioners can't be set above 28 °C", 28, 1, "extender", 0, 28],
    ["an infrared remote for air conditioners can be set down to 67 °F", 68, -1, "extender", 1, 67],
  ] as const)("%s", (_title, current, step, kind, scale, next) => {
    expect(getTempBetweenBoundaries(current, step, kind, scale)).toBe(next);
  });

  test("no temperature is sent if the chosen mode of a thermostat has no set temperature", () => {
    // Mask 6 has bits 1 and 2, and neither way of reading it covers mode 3. Without a mask, as in
    // the second expectation, every mode counts as having a set temperature. The type sent is then
    // the mode, 3, and not the 0 in data.
    const noneForAuto = thermostat({ THERMOSTAT_SETPOINT_BitMask: "6" });
    const data = { mode: 3, fan: 0, setPointType: 0, setPoint: 21, scale: 0 } as const;
    expect(sets(getThermostatActions(noneForAuto, data))).toEqual(["Mode 3", "Fan Mode 0"]);
    expect(sets(getThermostatActions(thermostat(), data))).toEqual([
      "Mode 3",
      "Fan Mode 0",
      "Setpoint Type 3",
      "Precision 0",
      "Size 1",
      "Scale 0",
      "Value 21",
    ]);
  });

  // Bit 7 may stand for type 7, the furnace, or for the seventh type of the list: heating with
  // energy saving.
  test.each([
    ["one byte", 0x82, [Heat, Furnace, EnergySaveHeat]],
    ["two bytes", 0x86_01, [Heat, Cool, Furnace, DryAir, EnergySaveHeat, EnergySaveCool]],
    ["two bytes, with bit n for type n", 0x06_18, [Heat, Cool, EnergySaveHeat, EnergySaveCool]],
    ["four bytes", 0x82_00_00_00, [Heat, Furnace, EnergySaveHeat]],
  ])(
    "a temperature can be set in the modes that a mask of %s names in either way",
    (_size, mask, settable) => {
      // 0x8601 turns into 0x0186, with bits 1, 2, 7 and 8: read as types they give Heat, Cool,
      // Furnace and DryAir, and read as places 7 and 8 add the two energy-saving modes. 0x0618
      // turns into 0x1806, whose bits 11 and 12 name those modes directly. Auto and the unknown 15
      // must be refused in every case.
      const modes = [Heat, Cool, Auto, Furnace, DryAir, EnergySaveHeat, EnergySaveCool, 15];
      const canBeSet = (mode: number) =>
        new ThermostatControl(
          thermostat({
            THERMOSTAT_MODE_Mode: String(mode),
            THERMOSTAT_SETPOINT_BitMask: String(mask),
          }),
        ).hasTemperatureSet;
      expect(modes.filter(canBeSet)).toEqual(settable);
    },
  );

  test("a temperature is sent in °F if the hub uses °F", () => {
    useScale(1);
    const control = new ThermostatControl(thermostat());
    // With no reported set point the control starts at 75 °F, so one step up gives 76.
    control.stepTemperature(1);
    expect(sets(getThermostatActions(thermostat(), control.data)).slice(-2)).toEqual([
      "Scale 1",
      "Value 76",
    ]);
  });

  test('a thermostat without modes shows "Cool" if its temperature is set for cooling', () => {
    // The attributes still hold mode 1, heat, but the mode class isn't supported, so the set-point
    // type decides: 2 is cooling. For the same reason no mode or fan action is expected below.
    const device = thermostat({
      SUPPORTED_CLASS: setPointClass,
      THERMOSTAT_SETPOINT_SetpointType: "2",
    });
    const control = new ThermostatControl(device);
    expect([control.modeText, control.hasMode]).toEqual(["Cool", false]);
    control.stepTemperature(1);
    expect(sets(getThermostatActions(device, control.data))).toEqual([
      "Setpoint Type 2",
      "Precision 0",
      "Size 1",
      "Scale 0",
      "Value 25",
    ]);
    // A reported 0 must lead to 22, unlike a missing value, which gives 24 in the cases above.
    const unset = thermostat({ SUPPORTED_CLASS: setPointClass, THERMOSTAT_SETPOINT_Value: "0" });
    expect(new ThermostatControl(unset).setPoint).toBe(22);
  });
});

describe("an infrared remote for air conditioners", () => {
  // Adds powers of two instead of shifting, because 1 << 31 would be negative. The numbers must
  // differ, since a repeated one would be added twice and carry into the next bit.
  const bits = (...numbers: number[]) => numbers.reduce((mask, bit) => mask + 2 ** bit, 0);
  const none = 0;
  const partial = 1;
  const complete = 2;
  // Bits 24 and 25 are off and on. The other ten are the cooling temperatures, storage locations 2
  // to 11: location 2 is bit 24 + 2 = 26, and location 8 begins the next byte at bit 16.
  const allCool = bits(16, 17, 18, 19, 24, 25, 26, 27, 28, 29, 30, 31);

  test.each<[string, mask: string | number | undefined, number[], boolean]>([
    [
      'can\'t be used if it has learned only "off"',
      bits(24),
      [none, complete, none, none, none],
      false,
    ],
    [
      'can\'t be used if it has learned only "on" and "off"',
      bits(24, 25),
      [complete, complete, none, none, none],
      false,
    ],
    [
      'can be used once it has learned "on", "off" and one temperature for cooling',
      bits(24, 25, 26),
      [complete, complete, none, partial, none],
      true,
    ],
    [
      'can be used once it has learned "on", "off" and dry air',
      bits(24, 25, 14),
      [complete, complete, none, none, complete],
      true,
    ],
    [
      "has learned cooling completely if it knows all temperatures",
      String(allCool),
      [complete, complete, none, complete, none],
      true,
    ],
    [
      "may report what it has learned as a negative number",
      String(allCool - 2 ** 32),
      [complete, complete, none, complete, none],
      true,
    ],
    ["has learned nothing if it reports an empty text", "", [none, none, none, none, none], false],
    ["has learned nothing if it reports nothing", undefined, [none, none, none, none, none], false],
  ])("%s", (_title, mask, status, isEnough) => {
    // This order gives the meaning of the five places in each expected status list.
    const modes = [On, Off, Heat, Cool, DryAir];
    expect(modes.map((mode) => getZXT120ModeLearningStatus(mode, mask))).toEqual(status);
    expect(isZXT120MinimumLearningCompleted(mask)).toBe(isEnough);
  });

  test("isn't sent a command that it hasn't learned, and a message says so", () => {
    const messages: string[] = [];
    // Collects the titles of the popups, which shows that a refused command tells the user and an
    // accepted one stays silent.
    const listening = PubSubService.subscribe("openPopup", ({ options }) =>
      messages.push(options?.modelParams.title),
    );
    // Off, on and the first two cooling locations are learned, but no heating.
    const device = extender(bits(24, 25, 26, 27));
    const isValid = (mode: number, setPoint: number, scale: 0 | 1 = 0, asked = device) =>
      isThermostatDataValid(asked, { mode, fan: 0, setPointType: 0, setPoint, scale });
    // Off has a storage location of its own, so its set point of 30, outside the extender's range,
    // doesn't matter.
    expect([isValid(2, 19), isValid(2, 69, 1), isValid(0, 30)]).toEqual([true, true, true]);
    expect(messages).toEqual([]);
    // Cooling to 21 and heating to 19 have locations that aren't learned. Mode 3 has no location
    // at all, which counts as not learned.
    expect([isValid(2, 21), isValid(1, 19), isValid(3, 19)]).toEqual([false, false, false]);
    expect(messages).toEqual(["ZXT-120", "ZXT-120", "ZXT-120"]);
    // With method 0 the extender doesn't depend on learning, so the command passes even though the
    // mask is empty.
    expect(isValid(3, 19, 0, extender(0, 0))).toBe(true);
    // Ends the subscription, so that popups of later tests don't reach this list.
    listening.remove();
  });

  test("has three modes and no fan if it learns from another remote", () => {
    // Although nothing is learned yet and the device reports mode mask 7 and a fan, a learning
    // extender gets the fixed set of modes, which is why DryAir appears.
    const control = new ThermostatControl(extender(0));
    expect(control.hasFan).toBe(false);
    expect(getSupportedThermostatModes(extender(0))).toEqual([Heat, Cool, DryAir]);
  });
});
