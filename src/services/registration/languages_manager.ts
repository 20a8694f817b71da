/*
 * Keeps the server's list of languages in one shared instance. Callers load it first and then look
 * up entries by code, while listeners learn from an event that a reply has arrived.
 */
import { Vent } from "@/base/vent";
import { sameId } from "@/lib/ids";
import { onceAtATime } from "@/lib/once_at_a_time";
import { post } from "@/services/requests/sync";
import type { Language } from "@/wire/registration";
import type { Id } from "@/wire/reply";

/** The languages in which the server can address a user. */
class LanguagesManager extends Vent {
  languagesCode: readonly Language[] | undefined;

  /** Loads the list, then triggers "getLanguagesCompleted". */
  recoverData = onceAtATime(async () => {
    const outcome = await post("settings/GetLanguages", {}, { outlivesSession: true });
    // After a failure the earlier list stays and no event is triggered.
    if (outcome.kind !== "reply") return;
    const languages = outcome.reply.languages?.filter((language) => language?.localName);
    // A reply without a list keeps the earlier one, but an empty list replaces it.
    this.languagesCode = languages ?? this.languagesCode;
    this.trigger("getLanguagesCompleted");
  });

  getLanguageByCode(code: Id | undefined): Language | undefined {
    return this.languagesCode?.find((each) => sameId(each.code, code));
  }
}

export const languagesManager = new LanguagesManager();
