/*
 * Holds fixed lists of languages, countries and time zones, and works out how far a zone is from
 * UTC. The offset comes from the runtime's own time zone data, looked up by `OlsonName`, so it
 * follows daylight saving time at the given moment.
 */
import type { Country, Language, TimeZone } from "../src/wire/registration";

export const languages: Language[] = [
  { code: 1, englishName: "English", localName: "English", cultureName: "en-US" },
  { code: 2, englishName: "German", localName: "Deutsch", cultureName: "de-DE" },
  { code: 3, englishName: "French", localName: "Français", cultureName: "fr-FR" },
  { code: 4, englishName: "Spanish", localName: "Español", cultureName: "es-ES" },
];

export const countries: Country[] = [
  { id: 1, name: "United Kingdom", code: "GB" },
  { id: 2, name: "Germany", code: "DE" },
  { id: 3, name: "United States", code: "US" },
];

export const timeZones: TimeZone[] = [
  zone(1, "GB", "Europe/London", "London"),
  zone(2, "DE", "Europe/Berlin", "Berlin"),
  zone(3, "US", "America/New_York", "New York"),
  zone(4, "US", "America/Chicago", "Chicago"),
  zone(5, "US", "America/Los_Angeles", "Los Angeles"),
];

function zone(TimeZoneId: number, CountryCode: string, OlsonName: string, Name: string) {
  return { CountryCode, TimeZoneId, OlsonName, IsEnabled: true, Name };
}

/** Minutes that a zone is ahead of UTC at that time. */
export function offsetOf({ OlsonName }: TimeZone, time: number) {
  // Gives a name such as "GMT-05:00", or just "GMT" when there is no offset.
  const format = new Intl.DateTimeFormat("en", { timeZone: OlsonName, timeZoneName: "longOffset" });
  const name = format.formatToParts(time).find((part) => part.type === "timeZoneName")?.value;
  // "GMT-05:00" yields "-", "05" and "00", thus -300. A plain "GMT" doesn't match, so the empty
  // array leaves all parts undefined and the result is 0.
  const [, sign, hours, minutes] = /([+-])(\d\d):(\d\d)/.exec(name ?? "") ?? [];
  return (sign === "-" ? -1 : 1) * (Number(hours ?? 0) * 60 + Number(minutes ?? 0));
}
