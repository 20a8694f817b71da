/*
 * Checks, stores and runs the automation rules of a hub. The record checks accept triggers and
 * actions by their `TypeId`; `refuseRule` then applies the limits that depend on the hub's state,
 * plan and other rules. Adding, modifying and switching a rule go through `settle`, which shows it
 * as pending for a second. A run starts with `perform` and ends in `stop`, either by a timer or on
 * request.
 */
import type {
  AnyDeviceTrigger,
  HouseTrigger,
  RuleAction,
  RuleRecord,
  RuleToSave,
  RuleTrigger,
  ScheduleTrigger,
} from "../../src/wire/rules";
import { type Check, either, int, json, just, list, num, optional, record, text } from "../checks";
import { refuse } from "../codes";
import { hubAccount, request } from "../endpoint";
import type { Hub } from "../hub";
import { observe } from "../polling";
import { perform } from "../rule_runs";
import { newRule } from "../rules";

const maxRules = 20;
const runTime = 3;
/**
 * Seconds that a rule runs if its actions only switch at random. This leaves the user time to stop
 * it.
 */
const longRunTime = 10 * 60;

const active = 1;
const disabled = 2;

/**
 * Refuses the field `isSynchronized`: the hub adds it to polled rules, and the app mustn't send it
 * back.
 */
const isSynchronized = Object.assign(
  (value: unknown, name: string) => (value === undefined ? undefined : `${name} is sent`),
  { isOptional: true as const },
);
/**
 * Times are those of the hub's local clock, in whole minutes: `T07:30:00.000` after a date passes,
 * the same text with a final `Z` fails.
 */
const localTime: Check<string> = (value, name) =>
  /^\d{4}-\d\d-\d\dT\d\d:\d\d:00\.000$/.test(String(value))
    ? undefined
    : `${name} is ${JSON.stringify(value)}, not a time without a zone`;

const device = { DeviceId: int, DeviceType: int, DevicePkId: int };

/**
 * `TypeId` selects the shape, so a trigger can't match two of them. Types 0, 1 and 6 name a
 * device, 2 and 3 a time, and 4 a state of the house.
 */
const trigger: Check<RuleTrigger> = either(
  record<AnyDeviceTrigger & { TypeId: 0 }>({
    TypeId: just(0),
    ...device,
    Event: int,
    ParamEquation: int,
    ParamValue: num,
    DataHysteresis: int,
    isSynchronized,
  }),
  record<AnyDeviceTrigger & { TypeId: 1 }>({
    TypeId: just(1),
    ...device,
    Actions: json,
    isSynchronized,
  }),
  record<ScheduleTrigger & { TypeId: 2 }>({
    TypeId: just(2),
    FromDate: localTime,
    Duration: int,
  }),
  record<ScheduleTrigger & { TypeId: 3 }>({
    TypeId: just(3),
    FromDate: localTime,
    UntilDate: localTime,
    DaysOfWeek: int,
    Duration: int,
  }),
  record<HouseTrigger & { TypeId: 4 }>({
    TypeId: just(4),
    PartitionId: just(0),
    SystemState: just(0, 1, 2, 4, 255),
  }),
  record<HouseTrigger & { TypeId: 5 }>({ TypeId: just(5) }),
  record<AnyDeviceTrigger & { TypeId: 6 }>({
    TypeId: just(6),
    DeviceId: int,
    DevicePkId: int,
    SmartHomeTriggerType: just(0, 1, 2),
    ParamEquation: int,
    EndPoint: int,
    FirstParamValue: int,
    SecondParamValue: just(0),
    isSynchronized,
  }),
);

/**
 * Each half is the JSON text of a whole type 2 action, which `perform` parses when the rule runs.
 */
const halves = { FirstActionData: json, SecondActionData: json };

const action: Check<RuleAction> = either(
  record<RuleAction & { TypeId: 0 }>({
    TypeId: just(0),
    PartitionId: just(0),
    SystemState: just(0, 1, 2, 4),
  }),
  record<RuleAction & { TypeId: 1 }>({
    TypeId: just(1),
    DeviceId: int,
    DeviceType: int,
    DevicePkId: optional(int),
    Action: just(0, 1, 2),
    ActionParameters: int,
    isSynchronized,
  }),
  record<RuleAction & { TypeId: 2 }>({ TypeId: just(2), ...device, Actions: json }),
  record<RuleAction & { TypeId: 3 }>({ TypeId: just(3), ...halves, Duration: int }),
  record<RuleAction & { TypeId: 4 }>({ TypeId: just(4), ...halves }),
  record<RuleAction & { TypeId: 5 }>({
    TypeId: just(5),
    Operation: just(0, 1),
    CaptionMessage: optional(text),
  }),
  record<RuleAction & { TypeId: 6 }>({
    TypeId: just(6),
    Action: just(0),
    ActionParameter: just(0),
  }),
);

/**
 * `Id` and `Status` are checked for form but not used: the handlers take the id from elsewhere and
 * set the status through `settle`.
 */
const rule = record<RuleToSave>({
  Id: int,
  Name: text,
  Status: just(0, 1, 2, 3, 4),
  Triggers: list(trigger),
  Actions: list(action),
  LastExecuted: just(null),
  LastExecutionStoppped: just(null),
  LastPanelStatusResponse: just(null),
});

const find = (hub: Hub, id: number) => hub.rules.find((each) => each.Id === id);

/** Returns the code with which the server refuses a rule, or `undefined`. */
function refuseRule(hub: Hub, Id: number, { Name, Triggers, Actions }: RuleToSave) {
  const isSame = (name: string) => name.toLowerCase() === Name.toLowerCase();
  if (!hub.state.IsSynchronized) return refuse.SystemNotSyncronized;
  if (!Name.trim() || !Triggers.length || !Actions.length) return refuse.RuleValidationError;
  // A rule may keep its own name, so its id is left out of the comparison. `AddRule` passes 0,
  // which matches no rule since ids start at 1.
  if (hub.rules.some((each) => each.Id !== Id && isSame(each.Name))) return refuse.RuleNameIsInUse;
  const isScheduled = (each: RuleTrigger) => each.TypeId === 2 || each.TypeId === 3;
  const { ManageRulesExceptScheduleTrigger: limit } = hub.plan.userRestrictedActions;
  if (limit === "" && !Triggers.every(isScheduled)) return refuse.ActionInvalidByServicePackage;
  // Both sides are local time read as if it were UTC. With an offset of 120 minutes, 10:00 UTC
  // makes `hubTime` 12:00; a trigger from 11:30 for 20 minutes ended at 11:50 and is refused,
  // while one for 45 minutes passes.
  const isOver = (each: RuleTrigger) =>
    each.TypeId === 2 && Date.parse(`${each.FromDate}Z`) + each.Duration * 60_000 < hubTime(hub);
  return Triggers.some(isOver) ? refuse.RuleTriggerDateInvalid : undefined;
}

const hubTime = (hub: Hub) => hub.clock.now() + hub.settings.OffsetFromUtcInMinutes * 60_000;

/**
 * Marks a rule as pending, and a second later as saved on the hub. `observe` makes polls return the
 * rule even if it ends up unchanged.
 */
function settle(hub: Hub, rule: RuleRecord, Status: number) {
  Object.assign(rule, { Status: 0, LastPanelStatusResponse: null });
  observe(hub);
  // `DeleteRule` cancels this timer by the same key, so the two must match.
  hub.after(`rule ${rule.Id}`, 1, () => {
    rule.Status = Status;
  });
}

export const rules = [
  request("rules/AddRule", "command", { ...hubAccount, Rule: rule }, ({ Rule }, { hub }) => {
    if (hub.rules.length >= maxRules) return refuse.MaxRulesExceeded;
    const refusal = refuseRule(hub, 0, Rule);
    if (refusal) return refusal;
    // One above the highest id, or 1 for a hub without rules: ids 1, 2 and 5 give 6.
    const RuleId = Math.max(0, ...hub.rules.map((each) => each.Id)) + 1;
    const added = newRule(RuleId, Rule.Name, Rule.Triggers, Rule.Actions);
    hub.rules.push(added);
    settle(hub, added, active);
    return { RuleId };
  }),
  request(
    "rules/ModifyRule",
    "command",
    { ...hubAccount, ruleId: int, Rule: rule },
    ({ ruleId, Rule }, { hub }) => {
      const found = find(hub, ruleId);
      const refusal = found ? refuseRule(hub, ruleId, Rule) : refuse.RuleNotFound;
      if (!found || refusal) return refusal;
      const { Name, Triggers, Actions } = Rule;
      // Read before `settle` overwrites the status with 0, so that editing a disabled rule doesn't
      // enable it.
      const isPaused = found.Status === disabled;
      Object.assign(found, { Name, Triggers, Actions });
      settle(hub, found, isPaused ? disabled : active);
    },
  ),
  request(
    "rules/UpdateRuleStatus",
    "command",
    { ...hubAccount, ruleId: int, status: just(active, disabled) },
    ({ ruleId, status }, { hub }) => {
      const found = find(hub, ruleId);
      if (!found) return refuse.RuleNotFound;
      settle(hub, found, status);
    },
  ),
  request("rules/DeleteRule", "command", { ...hubAccount, ruleId: int }, ({ ruleId }, { hub }) => {
    if (!find(hub, ruleId)) return refuse.RuleNotFound;
    // Without these, a pending timer would still act on the removed rule, and its run would be
    // noted as finished after the deletion.
    hub.cancel(`rule ${ruleId}`);
    hub.cancel(`run ${ruleId}`);
    hub.rules = hub.rules.filter((each) => each.Id !== ruleId);
  }),
  request("rules/ExecuteRule", "command", { ...hubAccount, RuleId: int }, ({ RuleId }, { hub }) => {
    const found = find(hub, RuleId);
    if (!found) return refuse.RuleNotFound;
    if (found.Status !== active) return refuse.RuleDisabled;
    // A start time with an empty stop time marks the rule as running; `StopExecuteRule` relies on
    // it.
    Object.assign(found, { LastExecuted: hub.clock.time(), LastExecutionStopped: null });
    perform(hub, found);
    // A run whose actions are all of type 4 lasts 600 seconds; a single action of another type
    // cuts it to 3.
    const isRandom = found.Actions.every((each) => each.TypeId === 4);
    hub.after(`run ${RuleId}`, isRandom ? longRunTime : runTime, () => stop(hub, found));
  }),
  request(
    "rules/StopExecuteRule",
    "command",
    { ...hubAccount, RuleId: int },
    ({ RuleId }, { hub }) => {
      const found = find(hub, RuleId);
      if (!found) return refuse.RuleNotFound;
      if (!found.LastExecuted || found.LastExecutionStopped) return refuse.RuleStopNotAllowed;
      // Otherwise the timer would end the run a second time, with a later stop time and another
      // note.
      hub.cancel(`run ${RuleId}`);
      stop(hub, found);
    },
  ),
];

/** Ends a rule's run and reports that it succeeded. */
function stop(hub: Hub, rule: RuleRecord) {
  rule.LastExecutionStopped = hub.clock.time();
  rule.LastPanelStatusResponse = { Status: active, StatusDescription: 0 };
  hub.note(1259, { data: { Name: rule.Name, StatusCode: "3" } });
}
