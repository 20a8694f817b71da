/*
 * Checks that the kinds of triggers and actions survive the way from the hub's record to the app
 * and back, and that the lists of kinds are complete. The simulated house is loaded once, while
 * the tests are being collected, because `test.each` needs its rules by then. All tests therefore
 * share one set of devices and run in order: one that changes a device used further down has to
 * restore it. The later tests cover devices with special commands, such as dimmers, swapped
 * switches and smoke cannons.
 */
import { describe, expect, test, vi } from "vitest";
import { rules as texts } from "@/i18n/nls/root/rules";
import type { Device } from "@/services/devices/device";
import { devicesManager } from "@/services/devices/devices_manager";
import { getTypeName } from "@/services/rules/actions_manager";
import { getArmMode } from "@/services/rules/arm_modes";
import { Rule } from "@/services/rules/rule";
import {
  getActionCodes,
  getActionKind,
  getTriggerFamily,
  getTriggerKind,
} from "@/services/rules/rule_codes";
import { getCommands, getDevice, type RulePart } from "@/services/rules/rule_parts";
import { writeRule } from "@/services/rules/rule_record";
import { rulesSchedules } from "@/services/rules/rules_schedules";
import { readSchedule, writeSchedule } from "@/services/rules/schedules";
import { chooseArmMode, smokeCannonAction } from "@/services/rules/smoke_cannon";
import type { AnyDeviceTrigger, RuleAction, RuleRecord, TimedAction } from "@/wire/rules";
import { createSimulator } from "../../../../simulator/simulator";
import { dimmerOnAction } from "./dimmers";
import { getLockEvent } from "./doors";
import { actions, deviceTriggers } from "./index";
import { type Holder, readParameters } from "./kind";
import { floodTrigger, transmitterTrigger } from "./security_devices";
import { randomAction, switchAction, switchOnAction, switchTrigger } from "./switches";
import {
  armActions,
  armModeAction,
  armModeTrigger,
  houseTriggers,
  messageAction,
} from "./without_device";

vi.spyOn(console, "log").mockImplementation(() => {});
const house = createSimulator().house();
house.addRules();
const { rules, devices } = house.hub;
devicesManager.updateData(structuredClone(devices), [], { overwrite: true });

const device = (name: string) => devicesManager.find((each) => each.get("Name") === name) as Device;

/**
 * Joins the lists that the app itself uses, so a kind that is missing from them is missing here
 * too. The test of forgotten exports relies on that.
 */
const kinds = [...houseTriggers, ...deviceTriggers, ...armActions, ...actions];

/** Reads a trigger or an action as its screen does, and makes it again from what was read. */
function remake(part: RulePart, kind: object | undefined): RulePart | undefined {
  // A message belongs to no device, so its `make` takes the text as the first argument and doesn't
  // fit the common call below.
  if (kind === messageAction) return messageAction.make(messageAction.read(part as RuleAction));
  const of = getDevice(part) as Device;
  // The holder for dimmers isn't a kind of its own: `getActionKind` returns `switchOnAction` for
  // them as well. Only the dimmer's holder keeps the level, so it has to be picked by the device.
  const isDimmerOn = kind === switchOnAction && of.get("subType") === 17;
  const { make, read } = (isDimmerOn ? dimmerOnAction : kind) as Holder<unknown, RulePart>;
  // Kinds with nothing to choose have no `read`, and their `make` ignores the second argument. If
  // no kind fits the part, taking `make` from `undefined` has already thrown, which fails the
  // test.
  return make(of, read?.(part, of));
}

/**
 * Leaves out `isSynchronized`, which a record from the hub can carry but the app doesn't send
 * back.
 */
const sent = <Part extends RulePart>({
  isSynchronized: _,
  ...part
}: Part & { isSynchronized?: boolean }) => part;

describe("the simulated rules", () => {
  const actionNames: Record<string, string> = texts.newEventTypes;
  const triggerNames: Record<string, string> = {
    ...texts.newTypeNameDescription,
    b12: texts.newEventTypes["z-wave_mimo"],
  };

  /** Returns the name of a rule, and of the kinds of its triggers and actions. */
  function describeRule(record: RuleRecord): string {
    // Either family can be missing: a rule may have only a schedule or only a trigger. The filter
    // drops the gap, so the test's title has no stray "and".
    const rule = Rule.read(record);
    const { schedule, trigger } = getTriggerFamily(rule);
    const triggers = [schedule && "Schedule", trigger && triggerNames[trigger]].filter(Boolean);
    const done = rule.getActions().map((action) => actionNames[getTypeName(action)]);
    return `"${record.Name}" (if: ${triggers.join(" and ")}; then: ${done.join(", ")})`;
  }
  const named = rules.map((record) => [describeRule(record), record] as const);

  test.each(named)("the app reads the rule %s and sends it back unchanged", (_, record) => {
    // Two round trips are checked. This one passes through the stored content only; the ones below
    // rebuild the schedule, the trigger and the actions from the choices that a screen would read,
    // which also catches a `read` that loses something.
    const content = Rule.read(record).getContent();
    const written = writeRule(record.Id, record.Status, content);
    expect(written.Triggers).toEqual(record.Triggers.map(sent));
    expect(written.Actions).toEqual(record.Actions.map(sent));

    const { schedule, triggerDevice } = content;
    if (schedule) expect(writeSchedule(readSchedule(schedule))).toEqual(schedule);
    if (triggerDevice) {
      expect(remake(triggerDevice, getTriggerKind(triggerDevice))).toEqual(sent(triggerDevice));
    }
    for (const part of content.actions) {
      const mode = getArmMode(part)?.systemState;
      // Actions that set an arm mode have no `read` or `make`, so they are rebuilt from the name
      // of the mode. "Alarm" is excluded because a rule can't set it.
      if (mode && mode !== "Alarm") expect(armModeAction(mode)).toEqual(part);
      else expect(remake(part, getActionKind(part))).toEqual(sent(part));
    }
  });

  test("there is a rule for every kind of trigger and action", () => {
    const found = new Set(
      rules
        .map((record) => Rule.read(record))
        .flatMap((rule) => [...getActionCodes(rule), ...Object.values(getTriggerFamily(rule))]),
    );
    const codes = [...Object.keys(rulesSchedules), ...kinds.map(({ code }) => code)] as const;
    // An existing trigger belongs to the last kind that fits, and `smokeTrigger` stands after
    // these two in `deviceTriggers`. Rules made with them are thus read back as smoke, and their
    // own codes can't turn up.
    const areReadAsSmoke = [floodTrigger.code, transmitterTrigger.code];
    expect(codes.filter((code) => !found.has(code as "a1"))).toEqual(areReadAsSmoke);
  });
});

test("every kind of trigger and action is in one of the lists of kinds, and has its own code", () => {
  // Loads the modules of this folder, so a new file is covered without being named here. Test
  // files are left out, since importing them would register their tests again.
  const files = import.meta.glob<object>(["./*.ts", "!./*.test.ts"], { eager: true });
  // An export counts as a kind if it has a `code`. The caller wraps each value in `Object`,
  // because `in` throws on a plain text or number.
  const isForgotten = (value: object) =>
    "code" in value && !(kinds as readonly object[]).includes(value);
  const made = Object.values(files).flatMap((file) => Object.entries(file));
  expect(made.filter(([, value]) => isForgotten(Object(value))).map(([name]) => name)).toEqual([]);

  const codes = kinds.map(({ code }) => code);
  // A code is a duplicate if it occurs earlier in the list: in c4, c5, c4, the last one has place
  // 2 but is first found at 0.
  expect(codes.filter((code, place) => codes.indexOf(code) < place)).toEqual([]);
});

test("an outlet of a power strip can't be used in a rule if the strip was removed", () => {
  const outlet = device("Desk-1");
  const strip = device("Desk");
  // A rule names an outlet by the `Id` and `Type` of its strip. `refer` looks the strip up in the
  // manager, so its removal leaves nothing to write, and each `make` has to pass the `undefined`
  // on.
  devicesManager.remove(strip);
  expect(switchAction.make(outlet, true)).toBeUndefined();
  expect(switchTrigger.make(outlet, true)).toBeUndefined();
  expect(randomAction.make(outlet)).toBeUndefined();
  // Later tests use the same manager, so the strip goes back.
  devicesManager.add(strip);
});

test('a rule recognizes a dimmer that is "on" and a lock sensor that is "locked" by what they report', () => {
  const dimmer = device("Dining table");
  // A dimmer that is on can report many levels, so no single report stands for "on". The trigger
  // compares the level with 0 instead, whereas "off" is one fixed report.
  expect(switchTrigger.make(dimmer, true)).toMatchObject({ TypeId: 6, FirstParamValue: 0 });
  const off = switchTrigger.make(dimmer, false);
  expect(off).toMatchObject({ TypeId: 1, Actions: expect.stringContaining("MULTILEVEL_REPORT") });
  expect(switchTrigger.read(off as AnyDeviceTrigger, dimmer)).toBe(false);

  const sensor = device("LOCK SENSOR-2");
  // The position isn't "Vertical" yet, so locked gives event 0 and unlocked gives 2. Setting it
  // below swaps the two.
  expect([true, false].map((isLocked) => getLockEvent(sensor, isLocked))).toEqual([0, 2]);
  sensor.set({ lockedPosition: "Vertical" });
  expect([true, false].map((isLocked) => getLockEvent(sensor, isLocked))).toEqual([2, 0]);
});

test('if "on" and "off" of a light are swapped, a rule that switches it on for a while sends "off" first', () => {
  const lights = device("Garden lights");
  lights.set({ additionalData: JSON.stringify({ reverseSwitch: true }) });
  for (const made of [switchOnAction.make(lights, 10), randomAction.make(lights)]) {
    const { FirstActionData, SecondActionData } = made as TimedAction;
    // Each half is a JSON text that holds its commands as another JSON text, so the quote after
    // the value has backslashes before it. The pattern picks out the value without parsing both
    // layers.
    expect(
      [FirstActionData, SecondActionData].map((half) => /"(255|00)\\+"/.exec(half)?.[1]),
    ).toEqual(["00", "255"]);
  }
  // Ends the swap, since the device is shared with the tests that follow.
  lights.set({ additionalData: "" });
});

test("a rule that switches a dimmer at random sends a dimmer's own commands", () => {
  const { FirstActionData, SecondActionData } = randomAction.make(device("Dining table")) ?? {};
  const dim = (level: string) => ({
    ClassName: "COMMAND_CLASS_SWITCH_MULTILEVEL",
    ActionName: "SWITCH_MULTILEVEL_SET",
    ActionValues: [
      { ActionKey: "Value", ActionValue: level },
      { ActionKey: "Dimming Duration", ActionValue: "4" },
    ],
  });
  // Only the outer layer is parsed here; `Actions` inside is a text again and is parsed in the
  // next step. A missing half becomes an empty text, on which `JSON.parse` throws.
  const halves = [FirstActionData, SecondActionData].map((half) => JSON.parse(half ?? ""));
  expect(halves.map(({ Actions }) => JSON.parse(Actions).ZwaveActions)).toEqual([
    [dim("99")],
    [dim("0")],
  ]);
});

test("the outputs of a smoke cannon are closed by a rule that arming starts, and opened if disarming starts it", () => {
  const cannon = device("MIMO-4");
  cannon.set({ additionalData: JSON.stringify({ isSmokeCannon: true }) });
  const rule = new Rule();
  // Reads the rule's first action anew at each call, because `chooseArmMode` can change it. The
  // action holds one command per output, so the index of the command selects the parameters.
  const outputs = () =>
    getCommands(rule.getActions()[0]).map((_, index) => {
      const { properties2, parameter } = readParameters(rule.getActions()[0], index);
      const state = { 0: "open", 255: "closed" }[String(parameter)];
      return `${properties2.destinationEndPoint} ${state}`;
    });
  chooseArmMode(rule, armModeTrigger("fullMode"));
  rule.putAction(smokeCannonAction(device("MIMO-4-3"), rule) as RuleAction);
  expect(outputs()).toEqual(["3 closed"]);
  // The action was made for arming with output 3 alone. Changing the trigger has to adapt it:
  // disarming opens the output that lets the smoke out, too.
  chooseArmMode(rule, armModeTrigger("standby"));
  expect(outputs()).toEqual(["3 open", "4 open"]);
  for (const mode of ["nightMode", "Alarm"] as const) {
    // Going back to "standby" first makes each mode start from two open outputs, so the test shows
    // that the second command is removed again.
    chooseArmMode(rule, armModeTrigger("standby"));
    chooseArmMode(rule, armModeTrigger(mode));
    expect(outputs()).toEqual(["3 closed"]);
  }

  // The outputs have been swapped since: now this one lets the smoke out.
  const smokeCannonEndpointsConfigurations = { liquid: 1, error: 2, arm: 4, fire: 3 };
  const additionalData = { isSmokeCannon: true, smokeCannonEndpointsConfigurations };
  // `set` replaces the whole text, so the mark of a smoke cannon has to be repeated along with the
  // new places.
  cannon.set({ additionalData: JSON.stringify(additionalData) });
  for (const mode of ["standby", "fullMode", "Alarm"] as const) {
    chooseArmMode(rule, armModeTrigger(mode));
    // A rule may open the output that releases the smoke but not close it. Now that this is output
    // 3, the action stays "3 open" even when arming starts the rule, and output 4 isn't added.
    expect(outputs()).toEqual(["3 open"]);
  }
});
