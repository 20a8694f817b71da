/*
 * Keeps the picked notification language and app language until they are applied, each beside a
 * flag that says whether it was changed. Picking a language doesn't set its flag, so a caller has
 * to set both. `clearLanguage` drops all four values together; the shared stay gets it as its
 * callback, and it runs when the hub ends, too.
 */
import type { AnyView } from "@/base/view";
import { SharedStay } from "@/services/navigation/shared_stay";
import { whenHubEnds } from "@/services/session/lifetime";
import { userManager } from "@/services/users/user_manager";
import type { Id } from "@/wire/reply";

/** Languages that were chosen in the settings. They are only applied with "OK". */
class LanguageChoices {
  readonly #stay = new SharedStay(() => this.clearLanguage());
  #notificationLanguage: Id | undefined;
  #appLanguage: string | undefined;
  #isNotificationLanguageChanged = false;
  #isAppLanguageChanged = false;

  heldBy(screen: AnyView): void {
    this.#stay.heldBy(screen);
  }

  setNotificationLanguage(code: Id): void {
    this.#notificationLanguage = code;
  }

  /**
   * Falls back to the current user's language while nothing is chosen, and is undefined if there
   * is no user either.
   */
  getNotificationLanguage = () =>
    this.#notificationLanguage ?? userManager.getCurrentUser()?.languageCode;

  setIsChangeNotificationLanguage(isChanged: boolean): void {
    this.#isNotificationLanguageChanged = isChanged;
  }

  getIsChangeNotificationLanguage = () => this.#isNotificationLanguageChanged;

  /** Takes an entry of the build's setting `supportedLanguages`. */
  setAppLanguage(code: string): void {
    this.#appLanguage = code;
  }

  /**
   * Has no fallback: undefined means that nothing was chosen.
   */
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
}

export const languageChoices = new LanguageChoices();

whenHubEnds(() => languageChoices.clearLanguage());
