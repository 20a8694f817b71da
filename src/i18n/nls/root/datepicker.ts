/**
 * English labels of a date range filter, with separate messages for a date in the future and for a
 * start later than the end.
 */
export const datepicker = {
  wrongDateRange: "Wrong date ranges",
  filter: "Date Filter",
  start: "From:",
  end: "To:",
  accept: "OK",
  cancel: "Cancel",
  cannotSetForwardDate: "The date can't be in the future.",
  startDateForwardThanEndDate:
    "Please check your selected dates and make sure you chose a period of time in the past.",
} as const;
