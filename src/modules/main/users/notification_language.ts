import { type Choice, ChoiceScreen } from "@/common/forms/choice_screen";
import { languagesManager } from "@/services/registration/languages_manager";
import { userManager } from "@/services/users/user_manager";

const english = 1;

/** In which language the server writes to the user. The page that leads here sends the choice. */
export default class NotificationLanguage extends ChoiceScreen<string> {
  override load() {
    return languagesManager.recoverData();
  }

  override choices(): Choice<string>[] | undefined {
    return languagesManager.languagesCode?.map(({ code, localName }) => ({
      value: String(code),
      label: localName,
    }));
  }

  override chosen(): string {
    return String(userManager.getNotificationLanguage() ?? english);
  }

  override choose(code: string): void {
    userManager.setNotificationLanguage(code);
    userManager.setIsChangeNotificationLanguage(true);
  }
}
