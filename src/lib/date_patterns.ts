import { getLocaleDatePattern, getLocaleTimePattern } from "@/platform/globalization";
import { isNative } from "@/platform/shell";
import { getSetting } from "./app_properties";
import { createDateObject, type DateInput, d2 } from "./dates";

let datePattern = "MM/DD/YYYY";
let timePattern = "hh:mm a";
let timeWithSecondsPattern = "hh:mm:ss a";
let twoDigitHours = false;
let isInitialized = false;

const tokens: Record<string, string> = { D: "DD", M: "MM", Y: "YYYY" };
const orders = new Set(["DMY", "MDY", "YMD", "YDM"]);

/**
 * Sets the date pattern to the order and the separator of a locale's pattern, such as "d.M.yyyy". A
 * pattern that can't be used is ignored.
 */
export function setFixedDatePattern(localePattern: string): void {
  initGlobalizationPlugin();
  // Some locales also write blanks or a word: "d. M. yyyy", "yyyy. MM. dd.", "d.MM.yyyy г.".
  const pattern = localePattern.toUpperCase().replace(/[^DMY/.-]/g, "");
  const split = (mark: string) => pattern.split(mark).filter(Boolean);
  const separator = ["/", ".", "-"].find((mark) => split(mark).length === 3);
  if (!separator) return;
  const letters = split(separator).map((part) => part.charAt(0));
  if (orders.has(letters.join(""))) {
    datePattern = letters.map((letter) => tokens[letter]).join(separator);
  }
}

export function setFixedTimePattern(localePattern: string): void {
  initGlobalizationPlugin();
  if (!localePattern) return;
  const words = localePattern.split(" ");
  const marker = words.length > 1 && words.includes("a") ? " a" : "";
  timePattern = `hh:mm${marker}`;
  timeWithSecondsPattern = `hh:mm:ss${marker}`;
  twoDigitHours = /hh:/i.test(words[0] ?? "");
}

export function getDesktopDatePattern(): string {
  return getLocaleDatePattern().toUpperCase().replace(/D+/, "DD").replace(/M+/, "MM");
}

export function getDesktopTimePattern(): string {
  return getLocaleTimePattern().endsWith(" a") ? "hh:mm a" : "hh:mm";
}

/**
 * Reads how the user writes dates and times. This is slow, so it happens only when a pattern is
 * needed for the first time.
 */
function initGlobalizationPlugin(): void {
  if (isInitialized) return;
  isInitialized = true;
  setFixedDatePattern(getSetting("defaultDatePattern") ?? "");
  setFixedTimePattern(getSetting("defaultTimePattern") ?? "");
  setFixedDatePattern(isNative() ? getLocaleDatePattern() : getDesktopDatePattern());
  setFixedTimePattern(isNative() ? getLocaleTimePattern() : getDesktopTimePattern());
}

/** In the order of the codes of `dateTimePatternTypes`. */
const patterns = [
  () => `${datePattern}, ${timePattern}`,
  () => `${datePattern}, ${timeWithSecondsPattern}`,
  () => datePattern,
  () => timePattern,
  () => timeWithSecondsPattern,
  () => "YYYY-MM-DD",
  () => "YYYY-MM-DD hh:mm:ss",
  () => "MM-DD-YYYY_hh-mm-ss",
  () => "DD-MM-YYYY",
  () => "hh:mm:ss",
  () => `${datePattern} - ${timePattern}`,
];

/** The pattern of a code of `dateTimePatternTypes`. */
export function getDateTimePatternByType(type?: number): string {
  initGlobalizationPlugin();
  return patterns[type ?? -1]?.() ?? "YYYY-MM-DD";
}

function writeHours(hours: number, twelve: boolean): string {
  const shown = twelve ? hours % 12 || 12 : hours;
  return twoDigitHours ? d2(shown) : String(shown);
}

/**
 * Formats a date in local time, with the pattern of a type. Without a date, it formats the present
 * time.
 */
export function getFormattedDateTimeByPattern(date?: DateInput, type?: number): string {
  const pattern = getDateTimePatternByType(type);
  const value = createDateObject(date);
  if (Number.isNaN(value.getTime())) return "";
  const hours = value.getHours();
  const written: Record<string, string> = {
    DD: d2(value.getDate()),
    MM: d2(value.getMonth() + 1),
    YYYY: String(value.getFullYear()).padStart(4, "0"),
    hh: writeHours(hours, pattern.includes(" a")),
    mm: d2(value.getMinutes()),
    ss: d2(value.getSeconds()),
    " a": hours < 12 ? " AM" : " PM",
  };
  return pattern.replace(/DD|MM|YYYY|hh|mm|ss| a/g, (token) => written[token] ?? token);
}

/**
 * The same for a text from the server: shows the day and time that are written in it, whatever the
 * phone's time zone is.
 */
export function getFormattedDateTimeUTCByPattern(date?: DateInput, type?: number): string {
  const isDay = typeof date === "string" && date !== "" && !date.includes("T");
  return getFormattedDateTimeByPattern(isDay ? `${date}T00:00:00` : date, type);
}
