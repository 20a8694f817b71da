import { codes } from "@/codes";
import { texts } from "@/i18n/manager";
import { showMessage } from "@/lib/messages";
import { displayFeaturesLimitationsMessage } from "@/services/plan/limitation_popups";
import { takeBackExplanation } from "@/services/requests/explanations";
import { LostAddition, searchNew } from "@/services/requests/lost_addition";
import { isDone } from "@/services/requests/refusal_table";
import { isAccepted, type Outcome, post } from "@/services/requests/sync";
import { hubAccountFields } from "@/services/session/data_model";
import { forHub } from "@/services/session/lifetime";
import { pincodeService } from "@/services/session/pincode_service";
import type { Reply } from "@/wire/reply";
import { isMadeFrom } from "./made_from";
import { deletingStatus, type Rule } from "./rule";
import { hasLostDevice } from "./rule_parts";
import { writeRule } from "./rule_record";
import { rules } from "./rules";
import { getEnd, getStart, readSchedule } from "./schedules";

const { active, disabled, pending, reloading } = codes.ruleStatus;
const shortestRange = 20 * 60_000;

/** What this phone last asked for. */
const askedStatus = new WeakMap<Rule, number>();
const saving = new WeakMap<Rule, Promise<boolean>>();
const lostRule = forHub(new LostAddition<Rule>());

/** Whether a rule that only a schedule starts ends too soon for its hub. */
export function isTooShort(rule: Rule): boolean {
  const { schedule, triggerArmMode, triggerDevice } = rule.attributes;
  if (!schedule || triggerArmMode || triggerDevice) return false;
  const range = readSchedule(schedule);
  return Math.abs(Number(getEnd(range)) - Number(getStart(range))) < shortestRange;
}

/** What keeps a rule from being saved, as the section of `rules.popups` that says so. */
function findObstacle(rule: Rule) {
  const trigger = rule.get("triggerDevice");
  if (rule.getActions().some(hasLostDevice)) return "unableEditRule";
  if (!rule.hasActions()) return "noActionsForRule";
  const nameProblem = rule.isNew() && rules.validateName(rule.get("name") ?? "", rule);
  if (nameProblem) return nameProblem;
  // A rule that can't start any more can still be paused.
  return hasNewContent(rule) && trigger && hasLostDevice(trigger) ? "unableEditRule" : undefined;
}

const hasNewContent = (rule: Rule) => rule.isNew() || rule.isDirty();

const isSwitchedOn = (rule: Rule) => getChoice(rule) === active;

/** The rule's save that is under way. */
export const findSave = (rule: Rule): Promise<boolean> | undefined => saving.get(rule);

/**
 * Sends what isn't saved yet, or says what keeps it. True when the editor can be left: a change of
 * the Active switch alone isn't waited for.
 */
export async function saveRule(rule: Rule): Promise<boolean> {
  if (saving.has(rule)) return false;
  const obstacle = findObstacle(rule);
  if (obstacle === "repeatedName" && lostRule.find(rule.getContent())) {
    lostRule.clear();
    rules.remove(rule);
    return true;
  }
  if (obstacle) {
    showMessage(texts.rules.popups[obstacle]);
    return false;
  }
  const own = askAndSend(rule);
  saving.set(rule, own);
  try {
    return await own;
  } finally {
    saving.delete(rule);
  }
}

async function askAndSend(rule: Rule): Promise<boolean> {
  const letsDisarm = rule.disarms() && (hasNewContent(rule) || isSwitchedOn(rule));
  if (letsDisarm && !(await pincodeService.mayDisarm())) {
    if (isSwitchedOn(rule)) rule.set({ activeChoice: undefined });
    return false;
  }
  return send(rule);
}

async function send(rule: Rule): Promise<boolean> {
  if (!hasNewContent(rule)) {
    void saveChoice(rule, getChoice(rule));
    return true;
  }
  return rule.isNew() ? createRule(rule) : modifyRule(rule);
}

/** The status that the Active switch asks for, where it isn't the rule's own. */
function getChoice(rule: Rule): number | undefined {
  const choice = rule.get("activeChoice");
  const status = choice ? active : disabled;
  return choice === undefined || status === rule.get("Status") ? undefined : status;
}

/** What has been said of the change before it isn't said of the switch once more. */
async function saveChoice(
  rule: Rule,
  status: number | undefined,
  toldCode: number | undefined = codes.errors.OK,
): Promise<void> {
  rule.set({ activeChoice: undefined });
  if (status === undefined) return;
  const outcome = await updateStatus(rule, status, pending);
  if (outcome.kind !== "reply" || outcome.reply.Response !== toldCode) isTaken(outcome);
  else takeBackExplanation(outcome);
}

async function createRule(rule: Rule): Promise<boolean> {
  const content = rule.getContent();
  const Rule = writeRule(0, pending, content);
  const outcome = await lostRule.add(content, {
    find: searchNew(
      () => rules.models,
      (each) => isMadeFrom(each.getContent(), content),
    ),
    duplicate: codes.errors.RuleNameIsInUse,
    send: () => post("rules/AddRule", { ...hubAccountFields(), Rule }, { spinner: true }),
  });
  if (!isTaken(outcome) || outcome.kind !== "reply") return false;
  const { RuleId } = outcome.reply;
  // A poll may have been quicker than the reply.
  if (!RuleId || rules.get(RuleId)) rules.remove(rule);
  else rule.set({ Id: RuleId });
  rule.keep(content);
  return true;
}

async function modifyRule(rule: Rule): Promise<boolean> {
  const content = rule.getContent();
  const ruleId = rule.get("Id") ?? 0;
  const choice = getChoice(rule);
  const status = choice ?? rule.getReportedStatus();
  if (status !== pending) askedStatus.set(rule, status);
  const Rule = writeRule(ruleId, status, content);
  const outcome = await whileShowing(rule, pending, () =>
    post("rules/ModifyRule", { ...hubAccountFields(), ruleId, Rule }, { spinner: true }),
  );
  const isChanged = isTaken(outcome);
  if (isChanged) rule.keep(content);
  if (outcome.kind === "reply") void saveChoice(rule, choice, outcome.reply.Response);
  return isChanged;
}

function updateStatus(rule: Rule, status: number, mark: number): Promise<Outcome<Reply>> {
  askedStatus.set(rule, status);
  const ruleId = rule.get("Id") ?? 0;
  return whileShowing(rule, mark, () =>
    post("rules/UpdateRuleStatus", { ...hubAccountFields(), ruleId, status }),
  );
}

/** Asks again for the status of a rule that stays pending. */
export async function refreshStatus(rule: Rule): Promise<void> {
  const status = askedStatus.get(rule) ?? active;
  if (!rule.checkPendingStatus()) return;
  if (status === active && rule.disarms() && !(await pincodeService.mayDisarm())) return;
  isTaken(await updateStatus(rule, status, reloading));
}

/** The rule stays in the list until a poll tells that it is gone. */
export async function deleteRule(rule: Rule): Promise<void> {
  if (rule.get("Status") === deletingStatus) return;
  const ruleId = rule.get("Id") ?? 0;
  isTaken(
    await whileShowing(rule, deletingStatus, () =>
      post("rules/DeleteRule", { ...hubAccountFields(), ruleId }),
    ),
  );
}

/** Runs the rule now, whatever its trigger. Polls tell how it went. */
export async function executeRule(rule: Rule): Promise<boolean> {
  if (rule.disarms() && !(await pincodeService.mayDisarm())) return false;
  const count = (change: number) =>
    rule.set({ runRequests: (rule.get("runRequests") ?? 0) + change });
  count(1);
  const outcome = await post("rules/ExecuteRule", {
    ...hubAccountFields(),
    RuleId: rule.get("Id") ?? 0,
  });
  count(-1);
  return isTaken(outcome);
}

export async function stopRule(rule: Rule): Promise<boolean> {
  return isTaken(
    await post("rules/StopExecuteRule", { ...hubAccountFields(), RuleId: rule.get("Id") ?? 0 }),
  );
}

/** Marks the rule until a poll tells its new status. What is refused or lost gives the old one back. */
async function whileShowing(
  rule: Rule,
  mark: number,
  send: () => Promise<Outcome<Reply>>,
): Promise<Outcome<Reply>> {
  rule.set({ Status: mark });
  const outcome = await send();
  if (!isAccepted(outcome) && rule.get("Status") === mark) {
    rule.set({ Status: rule.getReportedStatus() });
  }
  return outcome;
}

/** Whether the server did as asked. If not, it has been said why. */
const isTaken = (outcome: Outcome<Reply>): boolean =>
  isDone(outcome, {
    ActionInvalidByServicePackage: () => {
      displayFeaturesLimitationsMessage();
    },
  });
