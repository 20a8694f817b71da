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
 */
export function currentLanguage(): string {
  return (
    languageChoices.getAppLanguage() ?? underscored(storage.get(storedKey) ?? navigator.language)
  );
}

/** Returns the language's name in the language itself, or an empty text for an unknown code. */
export function languageName(code: string): string {
  const [, names] = Object.entries(languageLocale).find(([key]) => sameText(key, code)) ?? [];
  return names?.localName ?? "";
}

/**
 * Returns the name of the current language, or that of the app's texts if there are none in that
 * language, or if its region has no name.
 */
export function currentLanguageName(): string {
  const current = currentLanguage();
  const shown = chooseLocale(current).slice(0, 2);
  return (current.startsWith(shown) && languageName(current)) || languageName(shown);
}

/** Stores the app's language, which is used from the next start on. */
export function storeLanguage(code: string): void {
  storage.set(storedKey, code.replace("_", "-"));
}
