import { type Choice, ChoiceScreen } from "@/common/forms/choice_screen";
import { texts } from "@/i18n/manager";
import { navigationState } from "@/services/navigation/navigation_state";
import { languageChoices } from "@/services/settings/language_choices";
import { currentLanguage, isSameLanguage, languageName, offeredLanguages } from "./app_languages";

/** The language of the app's own texts. It counts once the language screen's OK is tapped. */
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
    return offeredLanguages().find((code) => isSameLanguage(code, current));
  }

  override choose(code: string): void {
    languageChoices.setAppLanguage(code);
    languageChoices.setIsChangeAppLanguage(true);
  }

  override leave(): void {
    navigationState.goUp("settings/language");
  }
}
