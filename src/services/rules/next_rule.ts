import { codes } from "@/codes";
import { addDays, dateFromString, getDateInput } from "@/lib/dates";
import { hubNow } from "@/services/hub/hub_clock";
import type { Rule } from "./rule";
import { getEnd, getStart, readSchedule, type Schedule, weekdays } from "./schedules";

interface NextRun {
  rule: Rule;
  /** A date whose local time is what the hub's clock shows. */
  start: Date;
}

/** Returns the rule that a schedule starts next. Only active rules count. */
export function getNextRule(rules: readonly Rule[]): NextRun | undefined {
  const now = hubNow();
  return rules
    .flatMap((rule): NextRun[] => {
      const schedule = rule.get("schedule");
      if (!schedule || rule.get("Status") !== codes.ruleStatus.active) return [];
      const start = getNextStart(readSchedule(schedule), now);
      return start ? [{ rule, start }] : [];
    })
    .reduce<NextRun | undefined>(
      (best, each) => (best && best.start <= each.start ? best : each),
      undefined,
    );
}

function getNextStart(schedule: Schedule, now: Date): Date | undefined {
  const first = getStart(schedule);
  if (schedule.code === "a1" || schedule.code === "a2") return first > now ? first : undefined;
  const day = getDateInput(first > now ? first : now);
  const end = getEnd(schedule);
  // Looks at today and the seven days after it, since today's time may have passed.
  for (let step = 0; step <= weekdays.length; step += 1) {
    const start = dateFromString(addDays(day, step), schedule.FromTime);
    const name = weekdays[(start.getDay() + 6) % 7];
    if (start > now && start < end && name && schedule.weekdays.includes(name)) return start;
  }
  return undefined;
}
