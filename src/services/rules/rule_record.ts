import { isEqual } from "underscore";
import { codes } from "@/codes";
import type {
  AnyDeviceTrigger,
  HouseTrigger,
  RuleAction,
  RuleRecord,
  RuleToSave,
  RuleTrigger,
  ScheduleTrigger,
} from "@/wire/rules";

/** The name, the triggers and the actions of a rule. */
export interface RuleContent {
  name: string;
  schedule: ScheduleTrigger | undefined;
  /** An arm mode, or "Tap": the user starts the rule by hand. */
  triggerArmMode: HouseTrigger | undefined;
  triggerDevice: AnyDeviceTrigger | undefined;
  /** Triggers beyond the first of each kind. This app neither makes nor shows them. */
  furtherTriggers: readonly RuleTrigger[];
  actions: readonly RuleAction[];
}

export type TriggerSlot = "schedule" | "triggerArmMode" | "triggerDevice";

const { SchedulerDateTrigger, SchedulerWeekTrigger, SysStateTrigger, UserActionTrigger } =
  codes.triggerTypes;

/**
 * Returns the field of `RuleContent` for a trigger. Unknown kinds are treated as device triggers.
 */
export function getSlot({ TypeId }: RuleTrigger): TriggerSlot {
  if (TypeId === SchedulerDateTrigger || TypeId === SchedulerWeekTrigger) return "schedule";
  if (TypeId === SysStateTrigger || TypeId === UserActionTrigger) return "triggerArmMode";
  return "triggerDevice";
}

/**
 * Replaces an empty entry by `{}`, which `isUnrecognized` finds: the app can't know what it was
 * for.
 */
const readParts = <Part>(parts: readonly Part[] | null): Part[] => (parts ?? []).map(Object);

export function readContent({ Name, Triggers, Actions }: RuleRecord): RuleContent {
  const triggers = readParts(Triggers);
  const first = (slot: TriggerSlot) => triggers.find((trigger) => getSlot(trigger) === slot);
  return {
    name: Name,
    schedule: first("schedule") as ScheduleTrigger | undefined,
    triggerArmMode: first("triggerArmMode") as HouseTrigger | undefined,
    triggerDevice: first("triggerDevice") as AnyDeviceTrigger | undefined,
    furtherTriggers: triggers.filter((trigger) => trigger !== first(getSlot(trigger))),
    actions: readParts(Actions),
  };
}

/**
 * Makes the record to send. Triggers and actions that the user hasn't replaced go back as they were
 * received, but without the hub's own field.
 */
export function writeRule(Id: number, Status: number, content: RuleContent): RuleToSave {
  const { name, schedule, triggerArmMode, triggerDevice, furtherTriggers, actions } = content;
  const triggers = [schedule, triggerArmMode, triggerDevice, ...furtherTriggers].filter(
    (each) => each !== undefined,
  );
  return {
    Id,
    Name: name,
    Status,
    Triggers: triggers.map(withoutHubsNote),
    Actions: actions.map(withoutHubsNote),
    LastExecuted: null,
    LastExecutionStoppped: null,
    LastPanelStatusResponse: null,
  };
}

function withoutHubsNote<Part extends object>(part: Part): Part {
  const { isSynchronized: _, ...sent } = part as Part & { isSynchronized?: boolean };
  return sent as Part;
}

/** Whether two contents make the same record for the hub. */
export function isSameContent(a: RuleContent, b: RuleContent): boolean {
  const [first, second] = [a, b].map((content) => JSON.stringify(writeRule(0, 0, content)));
  return first === second;
}

/**
 * Applies the user's edits of a rule to what the hub has by now, if somebody else has changed it
 * since `before`. Returns `undefined` if the two changes may not fit together: that is only certain
 * if one of them just removes actions or renames the rule, and an action is left.
 */
export function applyEdits(
  before: RuleContent,
  edited: RuleContent,
  now: RuleContent,
): RuleContent | undefined {
  const name = edited.name === before.name ? now.name : edited.name;
  const isIn = ({ actions }: RuleContent, action: RuleAction) =>
    actions.some((each) => isEqual(withoutHubsNote(each), withoutHubsNote(action)));
  /** Whether only the name has changed, and actions were removed. */
  const isReduced = (content: RuleContent) => {
    const actions = before.actions.filter((action) => isIn(content, action));
    return isSameContent({ ...before, name, actions }, { ...content, name });
  };
  /** Removes the same actions from the other content. */
  const reduce = (content: RuleContent, reduced: RuleContent) => {
    const actions = content.actions.filter((each) => isIn(reduced, each) || !isIn(before, each));
    return actions.length ? { ...content, name, actions } : undefined;
  };
  // An earlier save may have got through although its answer was lost.
  if (isSameContent(edited, now)) return edited;
  if (isReduced(now)) return reduce(edited, now);
  return isReduced(edited) ? reduce(now, edited) : undefined;
}
