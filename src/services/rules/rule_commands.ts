import { codes } from "@/codes";
import { texts } from "@/i18n/manager";
import { showMessage } from "@/lib/messages";
import { fromHere } from "@/lib/screen_router";
import { displayFeaturesLimitationsMessage } from "@/services/plan/limitation_popups";
import { updateAgent } from "@/services/polling/update_agent";
import { takeBackExplanation } from "@/services/requests/explanations";
import { LostAddition, searchNew } from "@/services/requests/lost_addition";
import { isDone } from "@/services/requests/refusal_table";
import { isAccepted, type Outcome, post } from "@/services/requests/sync";
import { withSpinner } from "@/services/requests/waits";
import { hubAccountFields } from "@/services/session/data_model";
import { forHub } from "@/services/session/lifetime";
import { pincodeService } from "@/services/session/pincode_service";
import type { Reply } from "@/wire/reply";
import { isMadeFrom } from "./made_from";
import { deletingStatus, type Rule } from "./rule";
import { hasLostDevice } from "./rule_parts";
import { applyEdits, type RuleContent, writeRule } from "./rule_record";
import { rules } from "./rules";

const { active, disabled, pending, reloading } = codes.ruleStatus;
/** In minutes. */
const shortestRange = 20;

/** The status that this phone last requested for each rule. */
const askedStatus = new WeakMap<Rule, number>();
const saving = new WeakMap<Rule, Promise<boolean>>();
const lostRule = forHub(new LostAddition<Rule>());

/** Whether a rule that only a schedule starts ends too soon after its start for the hub. */
export function isTooShort(rule: Rule): boolean {
  const { schedule, triggerArmMode, triggerDevice } = rule.attributes;
  if (!schedule || triggerArmMode || triggerDevice) return false;
  return schedule.Duration < shortestRange;
}

/** Returns why a rule can't be saved, as the key of the message in `rules.popups`. */
function findObstacle(rule: Rule) {
  const trigger = rule.get("triggerDevice");
  if (rule.getActions().some(hasLostDevice)) return "unableEditRule";
  if (!rule.hasActions()) return "noActionsForRule";
  const nameProblem = rule.isNew() && rules.validateName(rule.get("name") ?? "", rule);
  if (nameProblem) return nameProblem;
  // If the trigger's device was removed, the rule can't be changed, but it can still be switched
  // off.
  return hasNewContent(rule) && trigger && hasLostDevice(trigger) ? "unableEditRule" : undefined;
}

const hasNewContent = (rule: Rule) => rule.isNew() || rule.isDirty();

const isSwitchedOn = (rule: Rule) => getChoice(rule) === active;

/** Returns the promise of the rule's save while one is under way. */
export const findSave = (rule: Rule): Promise<boolean> | undefined => saving.get(rule);

/**
 * Sends what isn't saved yet, or shows why it can't be saved. Resolves to true if the editor can be
 * closed. If only the Active switch has changed, that happens without waiting for the answer.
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
  return rule.isNew() ? createRule(rule) : withSpinner(() => modifyRule(rule));
}

/**
 * Returns the status that the user has chosen with the Active switch, unless the rule has it
 * already.
 */
function getChoice(rule: Rule): number | undefined {
  const choice = rule.get("activeChoice");
  const status = choice ? active : disabled;
  return choice === undefined || status === rule.get("Status") ? undefined : status;
}

/**
 * Saves the state of the Active switch. `toldCode` is the answer to the rule's change just before:
 * the same refusal isn't shown twice.
 */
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
  // A poll may have added the saved rule before this reply came.
  if (!RuleId || rules.get(RuleId)) rules.remove(rule);
  else rule.set({ Id: RuleId });
  rule.keep(content);
  return true;
}

/**
 * After a pause, waits for a poll and returns the edits as they apply to the rule that it has
 * brought. If they don't, the editor shows the rule as it is by now, and a message says why.
 */
async function catchUp(rule: Rule): Promise<RuleContent | undefined> {
  const [before, edited] = [rule.getServedContent(), rule.getContent()];
  const { isHere } = fromHere();
  if (!(await updateAgent.catchUp())) return undefined;
  const content = applyEdits(before, edited, rule.getServedContent());
  const { popupSmartRulesFailedTitle: title, exitConfiguration: message } = texts;
  if (!content) showMessage({ title, message });
  // The poll may have replaced the edits. They have to be there if the server refuses them.
  else if (isHere()) rule.set({ ...content, dirty: true });
  return content;
}

async function modifyRule(rule: Rule): Promise<boolean> {
  const choice = getChoice(rule);
  const content = await catchUp(rule);
  if (!content) return false;
  const ruleId = rule.get("Id") ?? 0;
  const status = choice ?? rule.getReportedStatus();
  if (status !== pending) askedStatus.set(rule, status);
  const Rule = writeRule(ruleId, status, content);
  const outcome = await whileShowing(rule, pending, () =>
    post("rules/ModifyRule", { ...hubAccountFields(), ruleId, Rule }),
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

/**
 * Sends the status change of a pending rule once more: the one that this phone last requested,
 * otherwise "active".
 */
export async function refreshStatus(rule: Rule): Promise<void> {
  const status = askedStatus.get(rule) ?? active;
  if (!rule.checkPendingStatus()) return;
  if (status === active && rule.disarms() && !(await pincodeService.mayDisarm())) return;
  isTaken(await updateStatus(rule, status, reloading));
}

/** Deletes a rule. It stays in the list until a poll shows that it was deleted. */
export async function deleteRule(rule: Rule): Promise<void> {
  if (rule.get("Status") === deletingStatus) return;
  const ruleId = rule.get("Id") ?? 0;
  isTaken(
    await whileShowing(rule, deletingStatus, () =>
      post("rules/DeleteRule", { ...hubAccountFields(), ruleId }),
    ),
  );
}

/** Runs the rule now, whatever its trigger. Later polls show the result. */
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

/**
 * Sets the rule's status to `mark` until a poll returns the new one. After a refusal or a lost
 * request, the last reported status is shown again.
 */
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

/** Whether the server did as asked. If it refused, the user is shown why. */
const isTaken = (outcome: Outcome<Reply>): boolean =>
  isDone(outcome, {
    ActionInvalidByServicePackage: () => {
      displayFeaturesLimitationsMessage();
    },
  });
