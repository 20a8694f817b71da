import type { RuleAction, RuleRecord, RuleToSave, RuleTrigger } from "../../src/wire/rules";
import { int, just, list, open, record, text } from "../checks";
import { refuse } from "../codes";
import { hubAccount, request } from "../endpoint";
import type { Hub } from "../hub";

const maxRules = 20;
const runTime = 3;

const rule = record<RuleToSave>({
  Id: int,
  Name: text,
  Status: int,
  Triggers: list(open<RuleTrigger>({ TypeId: just(0, 1, 2, 3, 4, 5, 6) })),
  Actions: list(open<RuleAction>({ TypeId: just(0, 1, 2, 3, 4, 5, 6) })),
  LastExecuted: just(null),
  LastExecutionStoppped: just(null),
  LastPanelStatusResponse: just(null),
});

const find = (hub: Hub, id: number) => hub.rules.find((each) => each.Id === id);

/** Stores a rule; the hub takes it over a moment later. */
function store(hub: Hub, Id: number, { Name, Triggers, Actions }: RuleToSave) {
  const others = hub.rules.filter((each) => each.Id !== Id);
  if (others.some((each) => each.Name.toLowerCase() === Name.toLowerCase())) {
    return refuse.RuleNameIsInUse;
  }
  const saved: RuleRecord = {
    Id,
    Name,
    Status: 0,
    Triggers,
    Actions,
    LastExecuted: null,
    LastExecutionStopped: null,
    LastPanelStatusResponse: null,
  };
  hub.rules = [...others, saved];
  hub.after(`rule ${Id}`, 1, () => {
    saved.Status = 1;
  });
}

export const rules = [
  request("rules/AddRule", "command", { ...hubAccount, Rule: rule }, ({ Rule }, { hub }) => {
    if (hub.rules.length >= maxRules) return refuse.MaxRulesExceeded;
    const RuleId = Math.max(0, ...hub.rules.map((each) => each.Id)) + 1;
    return store(hub, RuleId, Rule) ?? { RuleId };
  }),
  request(
    "rules/ModifyRule",
    "command",
    { ...hubAccount, ruleId: int, Rule: rule },
    ({ ruleId, Rule }, { hub }) =>
      find(hub, ruleId) ? store(hub, ruleId, Rule) : refuse.RuleNotFound,
  ),
  request(
    "rules/UpdateRuleStatus",
    "command",
    { ...hubAccount, ruleId: int, status: just(1, 2) },
    ({ ruleId, status }, { hub }) => {
      const found = find(hub, ruleId);
      if (!found) return refuse.RuleNotFound;
      found.Status = status;
    },
  ),
  request("rules/DeleteRule", "command", { ...hubAccount, ruleId: int }, ({ ruleId }, { hub }) => {
    if (!find(hub, ruleId)) return refuse.RuleNotFound;
    hub.rules = hub.rules.filter((each) => each.Id !== ruleId);
  }),
  request("rules/ExecuteRule", "command", { ...hubAccount, RuleId: int }, ({ RuleId }, { hub }) => {
    const found = find(hub, RuleId);
    if (!found) return refuse.RuleNotFound;
    if (found.Status !== 1) return refuse.RuleDisabled;
    Object.assign(found, { LastExecuted: hub.clock.time(), LastExecutionStopped: null });
    hub.after(`run ${RuleId}`, runTime, () => stop(hub, found));
  }),
  request(
    "rules/StopExecuteRule",
    "command",
    { ...hubAccount, RuleId: int },
    ({ RuleId }, { hub }) => {
      const found = find(hub, RuleId);
      if (!found) return refuse.RuleNotFound;
      hub.cancel(`run ${RuleId}`);
      stop(hub, found);
    },
  ),
];

function stop(hub: Hub, rule: RuleRecord) {
  rule.LastExecutionStopped = hub.clock.time();
  hub.note(1259, { data: { Name: rule.Name, StatusCode: "3" } });
}
