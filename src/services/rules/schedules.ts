import { codes } from "@/codes";
import { DAY, dateFromString, getTimeValue } from "@/lib/dates";
import { hubToday } from "@/services/hub/hub_clock";
import type { DayTrigger, ScheduleTrigger, WeeklyTrigger } from "@/wire/rules";
import type { ScheduleCode } from "./rules_schedules";

const { SchedulerDateTrigger, SchedulerWeekTrigger } = codes.triggerTypes;

/** In the order of the bits in `DaysOfWeek`: Monday is bit 6, Sunday is bit 0. */
export const weekdays = [
  "Monday",
  "Tuesday",
  "Wednesday",
  "Thursday",
  "Friday",
  "Saturday",
  "Sunday",
] as const;
export type Weekday = (typeof weekdays)[number];

const cyclic = 128;
const minute = 60_000;
const minutesOfDay = DAY / minute;

/**
 * When a rule runs, as the user enters it: days as "YYYY-MM-DD", times as "hh:mm". These are texts,
 * not dates, since they follow the hub's clock, and the phone's time zone must not shift them.
 */
export interface Schedule {
  code: ScheduleCode;
  FromDate: string;
  FromTime: string;
  /** For a weekly schedule the last day on which it runs, otherwise the day on which it ends. */
  UntilDate: string;
  /** Without a range the same as `FromTime`. */
  UntilTime: string;
  weekdays: readonly Weekday[];
}

export function getScheduleCode({ TypeId, Duration }: ScheduleTrigger): ScheduleCode {
  if (TypeId === SchedulerDateTrigger) return Duration === 0 ? "a1" : "a2";
  return Duration === 0 ? "a3" : "a4";
}

export function readSchedule(trigger: ScheduleTrigger): Schedule {
  const from = String(trigger.FromDate).slice(0, 16);
  const end = addMinutes(from, trigger.Duration);
  const isWeekly = trigger.TypeId === SchedulerWeekTrigger;
  return {
    code: getScheduleCode(trigger),
    FromDate: from.slice(0, 10),
    FromTime: from.slice(11),
    UntilDate: (isWeekly ? String(trigger.UntilDate) : end).slice(0, 10),
    UntilTime: end.slice(11, 16),
    weekdays: isWeekly ? weekdays.filter((_, index) => trigger.DaysOfWeek & bitOf(index)) : [],
  };
}

/**
 * Adds minutes to a time of the hub's clock. It calculates in UTC, so that no change to or from
 * summer time shifts the result.
 */
function addMinutes(time: string, minutes: number): string {
  const end = new Date(Date.parse(`${time}Z`) + minutes * minute);
  return Number.isNaN(Number(end)) ? time : end.toISOString();
}

const bitOf = (index: number) => 1 << (weekdays.length - 1 - index);

export function writeSchedule(schedule: Schedule): ScheduleTrigger {
  const { code, FromDate, FromTime, UntilDate, weekdays: chosen } = schedule;
  const isRange = code === "a2" || code === "a4";
  const UntilTime = isRange ? schedule.UntilTime : FromTime;
  const day: Omit<DayTrigger, "TypeId"> = {
    FromDate: `${FromDate}T${FromTime}:00.000`,
    Duration: (getTimeValue(UntilTime) - getTimeValue(FromTime) + minutesOfDay) % minutesOfDay,
  };
  if (code === "a1" || code === "a2") return { TypeId: SchedulerDateTrigger, ...day };
  const weekly: WeeklyTrigger = {
    TypeId: SchedulerWeekTrigger,
    ...day,
    UntilDate: `${UntilDate}T${UntilTime}:00.000`,
    DaysOfWeek: weekdays.reduce(
      (bits, name, index) => bits | (chosen.includes(name) ? bitOf(index) : 0),
      cyclic,
    ),
  };
  return weekly;
}

/** Whether a range is the whole day. */
export const isFullDay = ({ FromTime, UntilTime }: Schedule): boolean =>
  FromTime === "00:00" && UntilTime === "23:59";

/** Whether a weekly schedule has had its last day. */
export const isOver = ({ code, UntilDate }: Schedule): boolean =>
  (code === "a3" || code === "a4") && UntilDate < hubToday();

export const getStart = ({ FromDate, FromTime }: Schedule): Date =>
  dateFromString(FromDate, FromTime);
export const getEnd = ({ UntilDate, UntilTime }: Schedule): Date =>
  dateFromString(UntilDate, UntilTime);
