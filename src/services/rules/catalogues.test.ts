/*
 * Checks what the rule editor offers for a rule in progress: actions, devices, arm modes, sections
 * and triggers, along with action names and the conversion of schedules. Tests build rules with
 * `ruleWith` and compare the answers of the managers with fixed lists of codes. The managers are
 * shared singletons, so the setup loads a newly simulated house into them before each test. That
 * lets a test remove or change a device without restoring it.
 */
import { beforeEach, expect, test, vi } from "vitest";
import type { Device } from "@/services/devices/device";
import { devicesManager } from "@/services/devices/devices_manager";
import { panelCapabilitiesService } from "@/services/hub/panel_capabilities_service";
import { panelServicePackage } from "@/services/plan/panel_service_package";
import type { AnyDeviceTrigger, HouseTrigger, RuleAction } from "@/wire/rules";
import { createSimulator } from "../../../simulator/simulator";
import { getDeviceTypeCodes, getPossibleActions, getTypeName } from "./actions_manager";
import { lockTrigger } from "./kinds/doors";
import { inputTrigger } from "./kinds/modules";
import { contactTrigger, motionTrigger, sirenAction, smokeTrigger } from "./kinds/security_devices";
import { switchTrigger } from "./kinds/switches";
import { allSirensAction, armModeTrigger, messageAction, tapTrigger } from "./kinds/without_device";
import { Rule } from "./rule";
import { readSchedule, type Schedule, writeSchedule } from "./schedules";
import { getAvailableSections, getPossibleTriggers, getTriggerDevices } from "./triggers_manager";

/**
 * Works only inside a test, after the setup has filled the manager. The cast hides `undefined`, so
 * a misspelt name shows up later, where the device is used.
 */
const device = (name: string) => devicesManager.find((each) => each.get("Name") === name) as Device;

/**
 * The dates span the night of 24 to 25 October 2026, when summer time ends in Europe. Tests
 * replace only `code`; which of the other fields count depends on it.
 */
const schedule: Schedule = {
  code: "a1",
  FromDate: "2026-10-24",
  FromTime: "22:00",
  UntilDate: "2026-10-26",
  UntilTime: "06:00",
  weekdays: ["Monday", "Wednesday"],
};

/**
 * Without a code, the rule gets no schedule. Actions may be `undefined` because the `make`
 * functions return that for a device that a rule can't name.
 */
function ruleWith(
  code?: Schedule["code"],
  trigger?: AnyDeviceTrigger | HouseTrigger,
  ...actions: (RuleAction | undefined)[]
) {
  const rule = new Rule();
  if (code) rule.setSchedule(writeSchedule({ ...schedule, code }));
  // Triggers of the house itself go into `triggerArmMode`, including the tap. `getCause` looks
  // there before it looks at `triggerDevice`.
  if (trigger?.TypeId === 4 || trigger?.TypeId === 5) rule.setTriggerArmMode(trigger);
  else if (trigger) rule.setTriggerDevice(trigger);
  rule.setActions(actions.filter((action) => action !== undefined));
  return rule;
}

/** Returns the codes of the actions that can be added; `./kinds` says what they stand for. */
const offered = (rule: Rule) => {
  // The codes are sorted as text, so "c11" comes before "c3", and "modes" stands in front if the
  // rule may arm or disarm. A rule that allows nothing gives an empty text.
  const { deviceTypes, armModes } = getPossibleActions(rule);
  return [...(armModes ? ["modes"] : []), ...deviceTypes.map(({ code }) => code).sort()].join(" ");
};

beforeEach(() => {
  vi.spyOn(console, "log").mockImplementation(() => {});
  const house = createSimulator().house();
  house.addRules();
  const { devices, capabilities, plan } = house.hub;
  // The manager gets a copy, so changes that a test makes to a device don't reach the simulator's
  // records.
  devicesManager.updateData(structuredClone(devices), [], { overwrite: true });
  panelCapabilitiesService.updateData(capabilities);
  panelServicePackage.updateData(plan);
});

// A trigger outweighs the schedule: motion within a range counts as motion, while a range alone
// leaves only "c10". The message can be added once, so nothing remains for an input that has one.
// No kind recognizes the door's event 2, so that rule has no cause and not even arm modes are
// offered.
test("the trigger of a rule decides which actions can be added", () => {
  const everything = "modes c11 c12 c14 c15 c21 c3 c4 c5 c6 c8 c9";
  const door = contactTrigger.make(device("Front door"), false);
  const motion = motionTrigger.make(device("Living room"));
  const input = inputTrigger.make(device("MIMO-4-1"));
  const cases: [string, Rule, string][] = [
    ["nothing yet", ruleWith(), everything],
    ["a time", ruleWith("a3"), everything],
    ["a range alone", ruleWith("a2"), "c10"],
    ["a door", ruleWith(undefined, door), "c11 c12 c15 c19 c21 c4 c5 c6 c8 c9"],
    ["motion within a range", ruleWith("a4", motion), "c11 c12 c15 c19 c21 c3 c4 c5 c6 c8 c9"],
    [
      "arming",
      ruleWith(undefined, armModeTrigger("fullMode")),
      "c11 c12 c15 c17 c21 c3 c4 c5 c6 c8 c9",
    ],
    [
      "smoke",
      ruleWith(undefined, smokeTrigger.make(device("Kitchen smoke detector"))),
      "c15 c21 c4 c5 c6 c8",
    ],
    ["an input", ruleWith(undefined, input), "c12"],
    ["an input and a message", ruleWith(undefined, input, messageAction.make("Wet")), ""],
    ["a tap", ruleWith(undefined, tapTrigger), "modes c11 c12 c15 c21 c3 c4 c5 c6 c8 c9"],
    [
      "tamper",
      ruleWith(undefined, { ...(door as AnyDeviceTrigger), Event: 2 } as AnyDeviceTrigger),
      "",
    ],
  ];
  for (const [what, rule, expected] of cases) expect(offered(rule), what).toBe(expected);
});

test("a device that a rule uses already isn't offered for another action", () => {
  const door = contactTrigger.make(device("Front door"), false);
  const chime = sirenAction.make(device("Siren"), true);
  // The pattern needs both codes, since "c19" doesn't contain "c9". The siren is taken by the
  // first action here; the action for all sirens names no device and leaves it free.
  expect(offered(ruleWith(undefined, door, chime))).not.toMatch(/c9|c19/);
  expect(offered(ruleWith(undefined, door, allSirensAction.make()))).toMatch(/c9/);

  // A trigger takes its own device and the parent of that device. With Desk-1 as the trigger, the
  // strip is taken too, but the neighbouring outlet Desk-2 can still be switched.
  const byOutlet = ruleWith(undefined, switchTrigger.make(device("Desk-1"), true));
  const names = getDeviceTypeCodes(byOutlet, "c4").map((each) => each.get("Name"));
  expect(names).toEqual(["Garden lights", "Desk-2"]);

  // Without the controller, kinds that need Z-Wave devices, such as "c5" and "b8", drop out of
  // both lists.
  devicesManager.remove(device("Z-Wave controller"));
  expect(offered(ruleWith())).toBe("modes c12 c14 c8 c9");
  expect(getPossibleTriggers(ruleWith()).map(({ code }) => code)).toEqual([
    "b6",
    "b7",
    "b3",
    "b9",
    "b10",
    "b11",
  ]);
});

test("the outputs of a smoke cannon are offered for a rule that arming starts, but not if the rule has a time range", () => {
  const output = device("MIMO-4-3");
  device("MIMO-4").set({ additionalData: JSON.stringify({ isSmokeCannon: true }) });
  const armed = armModeTrigger("fullMode");
  expect(getDeviceTypeCodes(ruleWith(undefined, armed), "c17")).toEqual([output]);
  // The cause is still "arming" here, but `isKeptForCannon` also demands that the rule has no
  // schedule, so a range rules out each output of the cannon.
  expect(getDeviceTypeCodes(ruleWith("a4", armed), "c17")).toEqual([]);
});

test("a rule can have one trigger, and a time range in addition", () => {
  const lock = lockTrigger.make(device("Front door lock"), true);
  const cases: [Rule, string[]][] = [
    [ruleWith(), ["schedule", "arm-modes", "devices", "tap"]],
    [ruleWith("a1"), []],
    [ruleWith("a4"), ["arm-modes", "devices"]],
    [ruleWith(undefined, lock), ["schedule"]],
    [ruleWith("a4", lock), []],
  ];
  for (const [rule, sections] of cases) expect(getAvailableSections(rule)).toEqual(sections);
  // A contact sensor can start a rule by temperature only if it reports one, so a level of null
  // takes the back door off the list.
  device("Back door").set({ temperatureLevel: null });
  const warm = getTriggerDevices(ruleWith(), "b7").map((each) => each.get("Name"));
  expect(warm).toContain("Front door");
  expect(warm).not.toContain("Back door");
});

// If no kind fits, the name depends on `TypeId` alone: 6 is named as a camera, and 2 falls through
// to the unknown one. The broken JSON in `Actions` must not make the lookup throw.
test("an action has a name even if the app doesn't know its kind", () => {
  const camera: RuleAction = { TypeId: 6, Action: 0, ActionParameter: 0 };
  const lost: RuleAction = { TypeId: 2, DeviceId: 9, DeviceType: 116, DevicePkId: 9, Actions: "{" };
  expect([camera, lost].map(getTypeName)).toEqual(["ipcamera-video", "z-waveUnknown"]);
});

// The duration is counted by the clock on the wall: 22:00 to 6:00 gives 8 × 60 = 480 minutes,
// although 9 hours pass that night. For "a2", the end follows from start and duration, so the
// later `UntilDate` of the fixture is ignored. For "a3", the end date carries the start time,
// 22:00.
test("a schedule from 22:00 to 6:00 still ends at 6:00 if winter time begins that night", () => {
  const night = writeSchedule({ ...schedule, code: "a2" });
  expect(night).toEqual({ TypeId: 2, FromDate: "2026-10-24T22:00:00.000", Duration: 480 });
  expect(readSchedule(night)).toMatchObject({ UntilDate: "2026-10-25", UntilTime: "06:00" });
  expect(writeSchedule({ ...schedule, code: "a3" })).toEqual({
    TypeId: 3,
    FromDate: "2026-10-24T22:00:00.000",
    UntilDate: "2026-10-26T22:00:00.000",
    DaysOfWeek: 128 + 64 + 16,
    Duration: 0,
  });
  // A date that can't be parsed comes back as it is, so that one odd rule doesn't throw.
  expect(readSchedule({ TypeId: 2, FromDate: "soon", Duration: 5 }).FromDate).toBe("soon");
});
