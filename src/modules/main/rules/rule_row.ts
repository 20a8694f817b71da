/*
 * Turns a rule into the content of its row in the list, deriving words, colours and controls from
 * the rule's state at each call. `ruleRow` combines a badge from `getStatus` with one line of
 * detail: the problem found by `getProblem` in red or, without one, the plan from `getPlan`.
 * `isWorking` decides separately whether the row looks idle, but it shares `getPastEnd` with
 * `getProblem`, so a rule whose schedule has ended is both idle and explained. The schedule of a
 * rule is read only after `isUnrecognized` has been ruled out, and changes have to keep that
 * order.
 */
import { html, nothing } from "lit-html";
import { codes } from "@/codes";
import {
  badge,
  type Content,
  classes,
  iconButton,
  listRow,
  type RowOptions,
  renewed,
  type Tone,
} from "@/common/templates";
import { getText, texts } from "@/i18n/manager";
import { getFormattedDateTimeByPattern } from "@/lib/util";
import { deletingStatus, type Rule } from "@/services/rules/rule";
import { getEnd, getStart, isOver, readSchedule } from "@/services/rules/schedules";

const { dateAndTime, dateOnly } = codes.dateTimePatternTypes;
const { active, disabled, pending, reloading } = codes.ruleStatus;
const { UserActionTrigger } = codes.triggerTypes;

interface Beside extends Pick<RowOptions, "before" | "after"> {
  /** Highlights the row for a moment. */
  isSaved: boolean;
  /**
   * Sends the status change of a pending rule once more. If false, the row has no button for this.
   */
  refresh: false | ((rule: Rule) => void);
}

/**
 * The row of a rule in the list. `before` and `after` are shown beside it while the list is edited.
 */
export function ruleRow(rule: Rule, { before, after, isSaved, refresh }: Beside): Content {
  const isPending = rule.checkPendingStatus();
  const isUnrecognized = rule.isUnrecognized();
  const name = rule.get("name") ?? "";
  const problem = getProblem(rule);
  const [status, tone] = getStatus(rule);
  // A defined `before` means that the list is being edited. The row then neither opens the rule
  // nor offers the refresh button.
  const opens = !isPending && !isUnrecognized && before === undefined;
  return listRow({
    key: rule.cid,
    icon:
      rule.get("triggerArmMode")?.TypeId === UserActionTrigger
        ? "icon-ic_tap_action"
        : "icon-ic_smart_rules",
    class: classes("", { "is-idle": !isWorking(rule), "is-lit": isSaved }),
    title: isUnrecognized
      ? html`<span class="is-fault">${texts.rules.unrecognized} - ${name}</span>`
      : name,
    subtitle: problem ? html`<span class="is-fault">${renewed(problem)}</span>` : getPlan(rule),
    signs: badge(status, tone),
    href: `#rules/${rule.cid}`,
    still: !opens,
    before,
    after: html`${
      isPending && !isUnrecognized && refresh && before === undefined
        ? iconButton("refresh", `${getText("popupUpdate")} ${name}`, { onTap: () => refresh(rule) })
        : nothing
    }${after ?? nothing}`,
  });
}

/** Whether the rule does anything for now. */
export function isWorking(rule: Rule): boolean {
  const status = rule.get("Status");
  const trigger = rule.get("triggerDevice");
  // Only an explicit `false` counts as unknown, so a part without the flag passes. One known
  // action is enough for the rule to work, and a rule without actions never does.
  const isKnown = (part: object) => !("isSynchronized" in part && part.isSynchronized === false);
  return (
    status !== pending &&
    status !== disabled &&
    !rule.isUnrecognized() &&
    !rule.getAppState() &&
    !getPastEnd(rule) &&
    (!trigger || isKnown(trigger)) &&
    rule.getActions().some(isKnown)
  );
}

function getStatus(rule: Rule): [word: string, tone: Tone] {
  const { triggering } = texts.rules;
  // The order decides which word wins: a missing device is reported even if the rule is also
  // unrecognized, and both hide the rule's own status.
  if (rule.getAppState() === "missingActionDevice") return [triggering.fail, "alarm"];
  if (rule.isUnrecognized()) return [triggering.newerVersion, "warning"];
  switch (rule.get("Status")) {
    case pending:
      return [triggering.pending, "warning"];
    case active:
      return [rule.isRunning() ? triggering.running : triggering.on, "ok"];
    case deletingStatus:
      return [triggering.deleting, "warning"];
    case reloading:
      return [triggering.reloading, "warning"];
    default:
      return [triggering.off, "neutral"];
  }
}

/** Returns why the rule can't do everything that it should. */
function getProblem(rule: Rule): string | undefined {
  // The title already says in red that the rule is unrecognized, so no second reason is given.
  if (rule.isUnrecognized()) return undefined;
  const hubName = rule.hubNameOfNotSynchronizedRule();
  // The hub's name comes first, then the app state, and a past end is reported only if neither
  // applies.
  if (hubName) return getText(["rules", "status", "pendingDevice"], { hubName });
  const state = rule.getAppState();
  return state ? texts.rules.status[state] : getPastEnd(rule);
}

/** Returns when the rule's schedule has ended, or `undefined` if it hasn't. */
function getPastEnd(rule: Rule): string | undefined {
  const trigger = rule.get("schedule");
  const schedule = trigger && readSchedule(trigger);
  if (!schedule || !isOver(schedule)) return undefined;
  return `${texts.endDate}: ${getFormattedDateTimeByPattern(getEnd(schedule), dateOnly)}`;
}

function getPlan(rule: Rule): string {
  const { status, triggering } = texts.rules;
  // This has to come before the schedule is read. A running rule shows that it runs rather than
  // its start, and one without a schedule waits for its trigger.
  if (rule.isUnrecognized()) return triggering.upgradeNow;
  if (rule.isRunning()) return status.running;
  const schedule = rule.get("schedule");
  if (!schedule) return status.uponTrigger;
  return getFormattedDateTimeByPattern(getStart(readSchedule(schedule)), dateAndTime);
}
