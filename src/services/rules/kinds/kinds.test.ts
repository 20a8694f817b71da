import { describe, expect, test, vi } from "vitest";
import type { Device } from "@/services/devices/device";
import { devicesManager } from "@/services/devices/devices_manager";
import { Rule } from "@/services/rules/rule";
import { getActionCode, getTriggerCode } from "@/services/rules/rule_codes";
import { getCommands, getDevice, type RulePart } from "@/services/rules/rule_parts";
import { writeRule } from "@/services/rules/rule_record";
import { readSchedule, writeSchedule } from "@/services/rules/schedules";
import type { AnyDeviceTrigger, RuleAction, TimedAction } from "@/wire/rules";
import { createSimulator } from "../../../../simulator/simulator";
import { dimmerAction, dimmerOnAction } from "./dimmers";
import {
  garageAction,
  garageTrigger,
  getLockEvent,
  glassBreakTrigger,
  lockAction,
  lockSensorTrigger,
  lockTrigger,
} from "./doors";
import { type ActionKind, readParameters, type TriggerKind } from "./kind";
import { bulbAction } from "./led_bulbs";
import { chooseArmMode, inputTrigger, outputAction, smokeCannonAction } from "./modules";
import {
  alertTrigger,
  cameraAction,
  contactTrigger,
  motionTrigger,
  sirenAction,
  temperatureTrigger,
} from "./security_devices";
import { randomAction, switchAction, switchOnAction, switchTrigger } from "./switches";
import { thermostatAction } from "./thermostats";
import {
  allSirensAction,
  armModeAction,
  armModeTrigger,
  messageAction,
  phoneAlarmAction,
} from "./without_device";

vi.spyOn(console, "log").mockImplementation(() => {});
const house = createSimulator().house();
house.addRules();
const { rules, devices } = house.hub;
devicesManager.updateData(structuredClone(devices), [], { overwrite: true });

const device = (name: string) => devicesManager.find((each) => each.get("Name") === name) as Device;

/** Makes a part anew from what its screen reads in it. */
type Remake<Part> = (part: Part, device: Device) => Part | undefined;

const trigger =
  <Choice>(kind: TriggerKind<Choice>): Remake<AnyDeviceTrigger> =>
  (part, of) =>
    kind.make(of, kind.read(part, of) as Choice);
const action =
  <Choice>(kind: ActionKind<Choice>): Remake<RuleAction> =>
  (part, of) =>
    kind.make(of, kind.read(part, of) as Choice);

const triggers: Record<string, Remake<AnyDeviceTrigger>> = {
  b3: (_, of) => motionTrigger(of),
  b5: trigger(switchTrigger),
  b6: trigger(contactTrigger),
  b7: trigger(temperatureTrigger),
  b8: trigger(lockTrigger),
  b9: (_, of) => alertTrigger(of),
  b12: (_, of) => inputTrigger(of),
  b14: trigger(switchTrigger),
  b15: (_, of) => glassBreakTrigger(of),
  b16: trigger(garageTrigger),
  b17: trigger(lockSensorTrigger),
};

const actions: Record<string, Remake<RuleAction>> = {
  c1: () => armModeAction("nightMode"),
  c2: () => armModeAction("standby"),
  c3: action(thermostatAction),
  c4: action(switchAction),
  c5: action(lockAction),
  c6: action(dimmerAction),
  c8: (_, of) => cameraAction(of),
  c9: action(sirenAction),
  c10: (_, of) => randomAction(of),
  c11: (part, of) =>
    (of.get("subType") === 17 ? action(dimmerOnAction) : action(switchOnAction))(part, of),
  c12: (part) => messageAction((part.TypeId === 5 && part.CaptionMessage) || ""),
  c14: () => phoneAlarmAction,
  c15: action(bulbAction),
  c16: action(bulbAction),
  c17: action(outputAction),
  c19: () => allSirensAction,
  c21: action(garageAction),
};

const sent = <Part extends RulePart>({
  isSynchronized: _,
  ...part
}: Part & { isSynchronized?: boolean }) => part;

describe("every rule of the house", () => {
  test.each(rules.map((record) => [record.Name, record] as const))("%s", (_name, record) => {
    const content = Rule.read(record).getContent();
    const written = writeRule(record.Id, record.Status, content);
    expect(written.Triggers).toEqual(record.Triggers.map(sent));
    expect(written.Actions).toEqual(record.Actions.map(sent));

    const { schedule, triggerDevice } = content;
    if (schedule) expect(writeSchedule(readSchedule(schedule))).toEqual(schedule);
    if (triggerDevice) {
      const code = getTriggerCode(triggerDevice) ?? "";
      const made = triggers[code]?.(triggerDevice, getDevice(triggerDevice) as Device);
      expect(made, code).toEqual(sent(triggerDevice));
    }
    for (const part of content.actions) {
      const code = getActionCode(part) ?? "";
      const made = actions[code]?.(part, getDevice(part) as Device);
      if (code === "c1") expect(made).toMatchObject({ TypeId: 0, PartitionId: 0 });
      else expect(made, code).toEqual(sent(part));
    }
  });

  test("together they have every kind of trigger and action", () => {
    const all = rules.map((record) => Rule.read(record));
    const found = new Set(all.flatMap((rule) => rule.getActionCodes()));
    expect([...found].sort()).toEqual(Object.keys(actions).sort());
    const started = new Set(all.flatMap((rule) => rule.getAllTriggers().map(getTriggerCode)));
    const others = ["a1", "a2", "a3", "a4", "b1", "b2", "b4", "b13"];
    expect([...started].sort()).toEqual([...Object.keys(triggers), ...others].sort());
  });
});

test("an endpoint whose root device has gone can't be named", () => {
  const outlet = device("Desk-1");
  const strip = device("Desk");
  devicesManager.remove(strip);
  expect(switchAction.make(outlet, true)).toBeUndefined();
  expect(switchTrigger.make(outlet, true)).toBeUndefined();
  expect(randomAction(outlet)).toBeUndefined();
  devicesManager.add(strip);
});

test("a dimmer and a lock sensor have their own idea of on and locked", () => {
  const dimmer = device("Dining table");
  expect(switchTrigger.make(dimmer, true)).toMatchObject({ TypeId: 6, FirstParamValue: 0 });
  const off = switchTrigger.make(dimmer, false);
  expect(off).toMatchObject({ TypeId: 1, Actions: expect.stringContaining("MULTILEVEL_REPORT") });
  expect(switchTrigger.read(off, dimmer)).toBe(false);

  const sensor = device("LOCK SENSOR-2");
  expect([true, false].map((isLocked) => getLockEvent(sensor, isLocked))).toEqual([0, 2]);
  sensor.set({ lockedPosition: "Vertical" });
  expect([true, false].map((isLocked) => getLockEvent(sensor, isLocked))).toEqual([2, 0]);
});

test("a switch that was wired the other way round is on for a while, not off", () => {
  const lights = device("Garden lights");
  lights.set({ additionalData: JSON.stringify({ reverseSwitch: true }) });
  for (const made of [switchOnAction.make(lights, 10), randomAction(lights)]) {
    const { FirstActionData, SecondActionData } = made as TimedAction;
    expect(
      [FirstActionData, SecondActionData].map((half) => /"(255|00)\\+"/.exec(half)?.[1]),
    ).toEqual(["00", "255"]);
  }
  lights.set({ additionalData: "" });
});

test("a smoke cannon follows the arm mode that starts the rule", () => {
  const cannon = device("MIMO-4");
  cannon.set({ additionalData: JSON.stringify({ isSmokeCannon: true }) });
  const rule = new Rule();
  const outputs = () =>
    getCommands(rule.getActions()[0]).map((_, index) => {
      const { properties2, parameter } = readParameters(rule.getActions()[0], index);
      return `${properties2.destinationEndPoint}: ${parameter}`;
    });
  chooseArmMode(rule, armModeTrigger("fullMode"));
  rule.putAction(smokeCannonAction(device("MIMO-4-3"), rule) as RuleAction);
  expect(outputs()).toEqual(["3: 255"]);
  chooseArmMode(rule, armModeTrigger("standby"));
  expect(outputs()).toEqual(["3: 0", "4: 0"]);
  chooseArmMode(rule, armModeTrigger("nightMode"));
  expect(outputs()).toEqual(["3: 255"]);
});
