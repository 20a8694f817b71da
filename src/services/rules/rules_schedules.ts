/** On one day: a1 at a time, a2 within a range. Every week: a3 at a time, a4 within a range. */
export type ScheduleCode = "a1" | "a2" | "a3" | "a4";

interface ScheduleKind {
  /** Text key in `rules.schedules`. */
  name: "Day/Time" | "Week/Day/Time";
  /** Text key in `rules.durations`. */
  duration: "specific" | "defined duration";
  icon: "icon-ic_day_specific" | "icon-ic_day_defined" | "icon-ic_week_specific";
  /** The last part of its own editor's address. */
  fragment: "day-specific" | "day-range" | "week-specific" | "week-range";
}

export const rulesSchedules: Readonly<Record<ScheduleCode, ScheduleKind>> = {
  a1: {
    name: "Day/Time",
    duration: "specific",
    icon: "icon-ic_day_specific",
    fragment: "day-specific",
  },
  a2: {
    name: "Day/Time",
    duration: "defined duration",
    icon: "icon-ic_day_defined",
    fragment: "day-range",
  },
  a3: {
    name: "Week/Day/Time",
    duration: "specific",
    icon: "icon-ic_week_specific",
    fragment: "week-specific",
  },
  a4: {
    name: "Week/Day/Time",
    duration: "defined duration",
    icon: "icon-ic_week_specific",
    fragment: "week-range",
  },
};
