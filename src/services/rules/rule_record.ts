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

/** What the user makes a rule of. */
export interface RuleContent {
  name: string;
  schedule: ScheduleTrigger | undefined;
  /** An arm mode or the tap on the rule's name. */
  triggerArmMode: HouseTrigger | undefined;
  triggerDevice: AnyDeviceTrigger | undefined;
  /** Second ones of a kind, which only others make. This app doesn't show them. */
  furtherTriggers: readonly RuleTrigger[];
  actions: readonly RuleAction[];
}

export type TriggerSlot = "schedule" | "triggerArmMode" | "triggerDevice";

const { SchedulerDateTrigger, SchedulerWeekTrigger, SysStateTrigger, UserActionTrigger } =
  codes.triggerTypes;

/** Kinds that this app doesn't know stand among the device triggers. */
export function getSlot({ TypeId }: RuleTrigger): TriggerSlot {
  if (TypeId === SchedulerDateTrigger || TypeId === SchedulerWeekTrigger) return "schedule";
  if (TypeId === SysStateTrigger || TypeId === UserActionTrigger) return "triggerArmMode";
  return "triggerDevice";
}

/** An empty part becomes one that the app doesn't recognize, since nobody knows what it was to do. */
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

/** Whatever the user hasn't replaced goes back as it came. */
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

/** Whether the hub, too, would call them the same. */
export function isSameContent(a: RuleContent, b: RuleContent): boolean {
  const [first, second] = [a, b].map((content) => JSON.stringify(writeRule(0, 0, content)));
  return first === second;
}
