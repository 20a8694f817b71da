import { beforeEach, describe, expect, test } from "vitest";
import { PubSubService } from "@/base/bus";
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

const useScale = (TemperatureUnit: number) =>
  panelSettings.set({ Value: { TemperatureUnit } as PanelSettings });
beforeEach(() => void useScale(0));

const modeClass = "COMMAND_CLASS_THERMOSTAT_MODE";
const fanClass = "COMMAND_CLASS_THERMOSTAT_FAN_MODE";
const setPointClass = "COMMAND_CLASS_THERMOSTAT_SETPOINT";
const sensorClass = "COMMAND_CLASS_SENSOR_MULTILEVEL";

function thermostat(values: Record<string, string> = {}, additionalData?: object) {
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
  test.each([
    ["7", [1, 2]],
    ["1793", [1, 2, 8]],
    ["0", [-1, 1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12, 13]],
    ["", []],
  ])("of the mask %j are %j", (THERMOSTAT_MODE_BitMask, modes) => {
    expect(getSupportedThermostatModes(thermostat({ THERMOSTAT_MODE_BitMask }))).toEqual(modes);
  });

  test("the simulated air conditioner heats and cools", () => {
    const { hub } = createSimulator().house();
    const modes = getSupportedThermostatModes(builders.getZwaveZXT120ThermostatJson(hub));
    expect(modes).toEqual(expect.arrayContaining([1, 2]));
  });

  test("a mask's bytes are exchanged above 255 only", () => {
    expect(["255", "1793"].map(calculateBitmask)).toEqual([255, 263]);
  });

  test("go round, and off remembers the one that was on", () => {
    const control = new ThermostatControl(thermostat());
    control.toggleMode();
    expect(control.modeText).toBe("Cool");
    control.toggleOnOff();
    expect([control.isOff, control.modeText, control.hasFan]).toEqual([true, "Off", false]);
    expect(sets(getThermostatActions(thermostat(), control.data))).toEqual(["Mode 0"]);
    control.toggleOnOff();
    expect(control.modeText).toBe("Cool");
    control.toggleMode();
    control.toggleFan();
    expect([control.modeText, control.fanText]).toEqual(["Heat", "Low"]);
  });

  test("a thermostat with a single mode is switched on to that", () => {
    const only = thermostat({ THERMOSTAT_MODE_BitMask: "3", THERMOSTAT_MODE_Mode: "0" });
    const control = new ThermostatControl(only);
    control.toggleOnOff();
    expect(control.modeText).toBe("Heat");
  });

  test("of a rule come before those that the device reports", () => {
    const action = { Mode: "2", FanMode: "1", Value: "19", Precision: "0", Scale: "0" };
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
  test.each([
    [{ Value: "225", Precision: "1", Scale: "0" }, 23, 73],
    [{ Value: "70", Precision: "0", Scale: "1" }, 21, 70],
    [{}, 24, 75],
  ])("a set point of %j is %i °C and %i °F", (reported, celsius, fahrenheit) => {
    const values = Object.entries(reported).map(([name, value]) => [
      `THERMOSTAT_SETPOINT_${name}`,
      value,
    ]);
    const device = thermostat(Object.fromEntries(values));
    expect(new ThermostatControl(device).setPoint).toBe(celsius);
    useScale(1);
    expect(new ThermostatControl(device).setPoint).toBe(fahrenheit);
  });

  test("a set point comes back as it was set from a thermostat that counts tenths of °C", () => {
    useScale(1);
    const asked = Array.from({ length: 60 }, (_, step) => 35 + step);
    const reported = asked.map((fahrenheit) => {
      const device = thermostat({
        THERMOSTAT_SETPOINT_Value: String(Math.round(((fahrenheit - 32) * 50) / 9)),
        THERMOSTAT_SETPOINT_Precision: "1",
        THERMOSTAT_SETPOINT_Scale: "0",
      });
      return new ThermostatControl(device).setPoint;
    });
    expect(reported).toEqual(asked);
  });

  test.each([
    ["205", "0", "21°C", "69°F"],
    ["700", "1", "21°C", "70°F"],
    ["800", "0", "80°C", "176°F"],
    ["850", "0", "--", "--"],
    ["", "", "", ""],
  ])("a measured %j in scale %j shows as %j or %j", (value, scale, celsius, fahrenheit) => {
    const device = thermostat({
      SENSOR_MULTILEVEL_SensorValue: value,
      SENSOR_MULTILEVEL_Precision: "1",
      SENSOR_MULTILEVEL_Scale: scale,
    });
    expect(new ThermostatControl(device).sensorText).toBe(celsius);
    useScale(1);
    expect(new ThermostatControl(device).sensorText).toBe(fahrenheit);
  });

  test.each([
    [34, 1, "thermostat", 0, 34],
    [40, -1, "thermostat", 0, 34],
    [40, 1, "thermostat", 0, 40],
    [2, -1, "thermostat", 0, 2],
    [-5, 1, "thermostat", 0, 2],
    [94, 1, "thermostat", 1, 94],
    [28, 1, "extender", 0, 28],
    [68, -1, "extender", 1, 67],
  ] as const)("%i stepped by %i on a %s in scale %i is %i", (current, step, kind, scale, next) => {
    expect(getTempBetweenBoundaries(current, step, kind, scale)).toBe(next);
  });

  test("can be set in the modes that have one, as the device at hand says", () => {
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

  test("go out in the hub's unit", () => {
    useScale(1);
    const control = new ThermostatControl(thermostat());
    control.stepTemperature(1);
    expect(sets(getThermostatActions(thermostat(), control.data)).slice(-2)).toEqual([
      "Scale 1",
      "Value 76",
    ]);
  });

  test("without modes the type of the set point stands in", () => {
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
    const unset = thermostat({ SUPPORTED_CLASS: setPointClass, THERMOSTAT_SETPOINT_Value: "0" });
    expect(new ThermostatControl(unset).setPoint).toBe(22);
  });
});

describe("an infrared extender", () => {
  const bits = (...numbers: number[]) => numbers.reduce((mask, bit) => mask + 2 ** bit, 0);
  const none = 0;
  const partial = 1;
  const complete = 2;
  const allCool = bits(16, 17, 18, 19, 24, 25, 26, 27, 28, 29, 30, 31);

  test.each<[string | number | undefined, number[], boolean]>([
    [bits(24), [none, complete, none, none, none], false],
    [bits(24, 25), [complete, complete, none, none, none], false],
    [bits(24, 25, 26), [complete, complete, none, partial, none], true],
    [bits(24, 25, 14), [complete, complete, none, none, complete], true],
    [String(allCool), [complete, complete, none, complete, none], true],
    [String(allCool - 2 ** 32), [complete, complete, none, complete, none], true],
    ["", [none, none, none, none, none], false],
    [undefined, [none, none, none, none, none], false],
  ])("with the mask %s has learned %j", (mask, status, isEnough) => {
    expect([-1, 0, 1, 2, 8].map((mode) => getZXT120ModeLearningStatus(mode, mask))).toEqual(status);
    expect(isZXT120MinimumLearningCompleted(mask)).toBe(isEnough);
  });

  test("is sent only what it was taught", () => {
    const messages: string[] = [];
    const listening = PubSubService.subscribe("openPopup", ({ options }) =>
      messages.push(options?.modelParams.title),
    );
    const device = extender(bits(24, 25, 26, 27));
    const isValid = (mode: number, setPoint: number, scale: 0 | 1 = 0, asked = device) =>
      isThermostatDataValid(asked, { mode, fan: 0, setPointType: 0, setPoint, scale });
    expect([isValid(2, 19), isValid(2, 69, 1), isValid(0, 30)]).toEqual([true, true, true]);
    expect(messages).toEqual([]);
    expect([isValid(2, 21), isValid(1, 19), isValid(3, 19)]).toEqual([false, false, false]);
    expect(messages).toEqual(["ZXT-120", "ZXT-120", "ZXT-120"]);
    expect(isValid(3, 19, 0, extender(0, 0))).toBe(true);
    listening.remove();
  });

  test("that was taught has no fan and three modes", () => {
    const control = new ThermostatControl(extender(0));
    expect([control.hasFan, getSupportedThermostatModes(extender(0))]).toEqual([false, [1, 2, 8]]);
  });
});
