import { codes } from "@/codes";
import type { Rule } from "./rule";
import { getEnd, getStart, readSchedule, type Schedule, weekdays } from "./schedules";

interface NextRun {
  rule: Rule;
  start: Date;
}

/** The active rule whose schedule starts it next. */
export function getNextRule(rules: readonly Rule[]): NextRun | undefined {
  const now = new Date();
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
  const day = new Date(Math.max(Number(first), Number(now)));
  day.setHours(first.getHours(), first.getMinutes(), 0, 0);
  // A week and a day: today's time may have passed.
  for (let step = 0; step <= weekdays.length && day < getEnd(schedule); step += 1) {
    const name = weekdays[(day.getDay() + 6) % 7];
    if (day > now && name && schedule.weekdays.includes(name)) return day;
    day.setDate(day.getDate() + 1);
  }
  return undefined;
}
