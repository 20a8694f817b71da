import { Vent } from "@/base/vent";
import { post } from "@/services/requests/sync";
import type { Language } from "@/wire/registration";

/** The languages in which the server can address a user. */
class LanguagesManager extends Vent {
  languagesCode: readonly Language[] | undefined;

  /** Raises "getLanguagesCompleted" when the list is there. */
  async recoverData(): Promise<void> {
    const outcome = await post("settings/GetLanguages", {});
    if (outcome.kind !== "reply") return;
    this.languagesCode = outcome.reply.languages;
    this.trigger("getLanguagesCompleted");
  }

  getLanguageByCode = (code: number) => this.languagesCode?.find((each) => each.code === code);
}

export const languagesManager = new LanguagesManager();
