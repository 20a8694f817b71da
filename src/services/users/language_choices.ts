/*
 * Keeps the language choices in memory and sends nothing itself. The setters don't touch the
 * "changed" flags, so a screen has to set a choice and its flag separately, and `clearLanguage`
 * resets all four values together.
 */
import type { Id } from "@/wire/reply";
import type { UserRecord } from "@/wire/users";
import { UserRequests } from "./user_requests";

/** The languages that the settings' screens have chosen and not applied yet. */
export abstract class LanguageChoices extends UserRequests {
  #notificationLanguage: Id | undefined;
  #appLanguage: string | undefined;
  #isNotificationLanguageChanged = false;
  #isAppLanguageChanged = false;

  abstract getCurrentUser(): UserRecord | undefined;

  setNotificationLanguage(code: Id): void {
    this.#notificationLanguage = code;
  }

  /**
   * Without a choice this is the current user's own language: with nothing set and a stored
   * `languageCode` of 2 it returns 2, also after `clearLanguage`.
   */
  getNotificationLanguage = () => this.#notificationLanguage ?? this.getCurrentUser()?.languageCode;

  setIsChangeNotificationLanguage(isChanged: boolean): void {
    this.#isNotificationLanguageChanged = isChanged;
  }

  getIsChangeNotificationLanguage = () => this.#isNotificationLanguageChanged;

  /** An entry of the setting `supportedLanguages`. */
  setAppLanguage(code: string): void {
    this.#appLanguage = code;
  }

  getAppLanguage = () => this.#appLanguage;

  setIsChangeAppLanguage(isChanged: boolean): void {
    this.#isAppLanguageChanged = isChanged;
  }

  getIsChangeAppLanguage = () => this.#isAppLanguageChanged;

  clearLanguage(): void {
    this.#notificationLanguage = undefined;
    this.#appLanguage = undefined;
    this.#isNotificationLanguageChanged = false;
    this.#isAppLanguageChanged = false;
  }

  /**
   * Returns a new object. Keys that differ only in case collapse, and the later value wins: `{ A:
   * 1, a: 2 }` becomes `{ a: 2 }`.
   */
  changeKeyToLowerCase<Value>(record: Readonly<Record<string, Value>>): Record<string, Value> {
    return Object.fromEntries(
      Object.entries(record).map(([key, value]) => [key.toLowerCase(), value]),
    );
  }
}
