/*
 * Offers the languages that languagesManager holds as a single choice and stores the pick in
 * languageChoices, together with a flag that it was changed. Codes are turned into strings both
 * for the options and for the preselected value, so that the two can match.
 */
import { type Choice, ChoiceScreen } from "@/common/forms/choice_screen";
import { navigationState } from "@/services/navigation/navigation_state";
import { languagesManager } from "@/services/registration/languages_manager";
import { languageChoices } from "@/services/settings/language_choices";

const english = 1;

/**
 * The language in which the server writes to the user. The settings page that leads here sends the
 * choice.
 */
export default class NotificationLanguage extends ChoiceScreen<string> {
  override onShow(): Promise<void> {
    languageChoices.heldBy(this);
    return super.onShow();
  }

  override load() {
    return languagesManager.recoverData();
  }

  /**
   * Gives undefined, not an empty list, as long as languagesManager has no languagesCode.
   */
  override choices(): Choice<string>[] | undefined {
    return languagesManager.languagesCode?.map(({ code, localName }) => ({
      value: String(code),
      label: localName,
    }));
  }

  override chosen(): string {
    return String(languageChoices.getNotificationLanguage() ?? english);
  }

  override choose(code: string): void {
    languageChoices.setNotificationLanguage(code);
    languageChoices.setIsChangeNotificationLanguage(true);
  }

  override leave(): void {
    navigationState.goUp("settings/language");
  }
}
