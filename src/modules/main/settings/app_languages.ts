import { languageLocale } from "@/i18n/language_locale";
import { chooseLocale } from "@/i18n/locale";
import { sameText } from "@/lib/ids";
import { storage } from "@/platform/storage";
import { runtimeService } from "@/services/phone/runtime_service";
import { languageChoices } from "@/services/settings/language_choices";

const storedKey = "app-locale";

const underscored = (code: string) => code.replace("-", "_");

/** Whether the app shows the same texts for both codes, as for "da" and "da_DK". */
export const isSameLanguage = (one: string, other: string): boolean =>
  chooseLocale(one) === chooseLocale(other);

/**
 * The languages that the app can be switched to. The phone's own is one of them: the app begins in
 * it, so there has to be a way back to it.
 */
export function offeredLanguages(): string[] {
  const supported = (runtimeService.get("supportedLanguages") ?? []).map(underscored);
  const own = underscored(chooseLocale(navigator.language));
  const isListed = supported.some((code) => isSameLanguage(code, own));
  return supported.length > 1 && !isListed ? [...supported, own] : supported;
}

/**
 * Returns the language that the user has just chosen, or else the stored one, or else the phone's.
 * Without texts in that language the app is in English.
 */
export function currentLanguage(): string {
  const wanted =
    languageChoices.getAppLanguage() ?? underscored(storage.get(storedKey) ?? navigator.language);
  const shown = chooseLocale(wanted);
  return shown.slice(0, 2) === wanted.slice(0, 2) ? wanted : underscored(shown);
}

/**
 * Returns the language's name in the language itself, such as "español (México)", or "español" for a
 * region without a name of its own. Returns an empty text for an unknown code.
 */
export function languageName(code: string): string {
  const [language = ""] = code.split(/[-_]/);
  const find = (name: string) =>
    Object.entries(languageLocale).find(([key]) => sameText(key, name))?.[1].localName;
  return find(code) ?? find(language) ?? "";
}

/** Stores the app's language, which is used from the next start on. */
export function storeLanguage(code: string): void {
  storage.set(storedKey, code.replace("_", "-"));
}
