import { codes } from "@/services/codes";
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
  actions: readonly RuleAction[];
}

const { SchedulerDateTrigger, SchedulerWeekTrigger, SysStateTrigger, UserActionTrigger } =
  codes.triggerTypes;

const isSchedule = ({ TypeId }: RuleTrigger) =>
  TypeId === SchedulerDateTrigger || TypeId === SchedulerWeekTrigger;
const isOfHouse = ({ TypeId }: RuleTrigger) =>
  TypeId === SysStateTrigger || TypeId === UserActionTrigger;

/** Kinds that this app doesn't know stand among the device triggers. */
export function readContent({ Name, Triggers, Actions }: RuleRecord): RuleContent {
  const triggers = Triggers ?? [];
  return {
    name: Name,
    schedule: triggers.find(isSchedule) as ScheduleTrigger | undefined,
    triggerArmMode: triggers.find(isOfHouse) as HouseTrigger | undefined,
    triggerDevice: triggers.find((trigger) => !isSchedule(trigger) && !isOfHouse(trigger)) as
      | AnyDeviceTrigger
      | undefined,
    actions: Actions ?? [],
  };
}

/** Whatever the user hasn't replaced goes back as it came. */
export function writeRule(Id: number, Status: number, content: RuleContent): RuleToSave {
  const { name, schedule, triggerArmMode, triggerDevice, actions } = content;
  const triggers = [schedule, triggerArmMode, triggerDevice].filter((each) => each !== undefined);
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
