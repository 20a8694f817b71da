import { languageLocale } from "@/i18n/language_locale";
import { sameText } from "@/lib/ids";
import { storage } from "@/platform/storage";
import { runtimeService } from "@/services/phone/runtime_service";
import { languageChoices } from "@/services/settings/language_choices";

const storedKey = "app-locale";

const underscored = (code: string) => code.replace("-", "_");

/** The app's languages, also those whose texts are still to come. */
export function offeredLanguages(): string[] {
  return (runtimeService.get("supportedLanguages") ?? []).map(underscored);
}

/** As it is chosen now, stored on the phone, or set in the phone's own settings. */
export function currentLanguage(): string {
  return (
    languageChoices.getAppLanguage() ?? underscored(storage.get(storedKey) ?? navigator.language)
  );
}

/** The language's name in the language itself; empty for one that nobody knows. */
export function languageName(code: string): string {
  const [, names] = Object.entries(languageLocale).find(([key]) => sameText(key, code)) ?? [];
  return names?.localName ?? "";
}

/** The app speaks it from its next start on. */
export function storeLanguage(code: string): void {
  storage.set(storedKey, code.replace("_", "-"));
}
