/*
 * Lists the offered languages and hands the tapped one to languageChoices without storing it.
 * currentLanguage() looks there first, so the mark follows the tap.
 */
import { type Choice, ChoiceScreen } from "@/common/forms/choice_screen";
import { texts } from "@/i18n/manager";
import { navigationState } from "@/services/navigation/navigation_state";
import { languageChoices } from "@/services/settings/language_choices";
import { currentLanguage, isSameLanguage, languageName, offeredLanguages } from "./app_languages";

/**
 * The choice of the app's language. It is applied when the user taps "OK" on the language screen.
 */
export default class AppLanguage extends ChoiceScreen<string> {
  override async onShow(): Promise<void> {
    languageChoices.heldBy(this);
  }

  override intro() {
    return texts.users.notificationLanguageText;
  }

  override choices(): Choice<string>[] {
    return offeredLanguages().map((value) => ({ value, label: languageName(value) }));
  }

  override chosen(): string | undefined {
    const current = currentLanguage();
    // Compares the texts that the codes lead to, not the codes, so "da_DK" marks the row of "da".
    // Without a match no row is marked.
    return offeredLanguages().find((code) => isSameLanguage(code, current));
  }

  override choose(code: string): void {
    languageChoices.setAppLanguage(code);
    // Tells an actual choice apart from a language that was merely set.
    languageChoices.setIsChangeAppLanguage(true);
  }

  override leave(): void {
    navigationState.goUp("settings/language");
  }
}
