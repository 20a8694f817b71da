/** The locale's short date as a pattern, such as "d/M/yyyy" or "dd.MM.yyyy". */
export function getLocaleDatePattern(): string {
  return new Intl.DateTimeFormat()
    .formatToParts(new Date(2001, 1, 3))
    .map(({ type, value }) => {
      if (type === "day") return "d".repeat(value.length);
      if (type === "month") return "M".repeat(value.length);
      return type === "year" ? "y".repeat(value.length) : value;
    })
    .join("");
}

/** The locale's short time as a pattern, such as "h:mm a" or "HH:mm". */
export function getLocaleTimePattern(): string {
  const parts = new Intl.DateTimeFormat(undefined, { timeStyle: "short" }).formatToParts(
    new Date(2001, 1, 3, 9, 5),
  );
  const twelveHours = parts.some(({ type }) => type === "dayPeriod");
  const hours = parts.find(({ type }) => type === "hour")?.value.length === 2 ? 2 : 1;
  return twelveHours ? `${"h".repeat(hours)}:mm a` : `${"H".repeat(hours)}:mm`;
}
