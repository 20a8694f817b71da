import { PubSubService } from "@/base/bus";
import { findText, getApplicationLocale, texts } from "@/i18n/manager";
import { codes } from "@/services/codes";
import { ftrManager } from "@/services/ftr/ftr_manager";
import { languagesManager } from "@/services/ftr/languages_manager";
import { panelSettings } from "@/services/hub/panel_settings";
import { type Ending, explain } from "@/services/requests/explanations";
import type { Outcome } from "@/services/requests/sync";
import type { Reply } from "@/wire/reply";

const { AppIsOutdated, OK, PasswordExpired, UserNameError, WrongPassword } = codes.errors;

/**
 * Gives the hub to its owner, with a new account or an old one, then its name and time zone. Leads on
 * as soon as the hub is registered, whatever becomes of its name.
 */
export async function registerHub(hubName: string, ended: AbortSignal): Promise<void> {
  const isNew = ftrManager.getFtrData().registerType === "new";
  const owned = await (isNew
    ? ftrManager.addNewUserToNewPanel(ownLanguage())
    : ftrManager.addExistingUserToNewPanel());
  // A lost request has been told, and where to turn.
  if (owned.kind !== "reply" || ended.aborted) return;
  if (owned.reply.Response !== OK) {
    tellOfRegistration(owned.reply, isNew);
    return;
  }
  const timeZoneId = panelSettings.getTimeZoneId() ?? "";
  const named = await ftrManager.setPanelConfiguration(timeZoneId, hubName);
  if (!ended.aborted) finish(named);
}

/** In which the server is to write to the owner. */
function ownLanguage(): number | undefined {
  const locale = getApplicationLocale();
  return languagesManager.languagesCode?.find(({ cultureName }) => cultureName === locale)?.code;
}

function tell(refusal: Ending, title: string, message: string, next?: string): void {
  explain(refusal, { title, message, button: texts.popupClose }, () => {
    if (next) location.hash = next;
  });
}

function tellOfRegistration(reply: Reply, isNew: boolean): void {
  const { Response, ResponseDescription = "" } = reply;
  const { errorPopupTitle, GenericErrorRegistration } = texts.errors;
  const text = isNew && findText(["errors", ResponseDescription]);
  // The dialog about an expired password is there already.
  if (Response === PasswordExpired && !isNew) return;
  if (Response === AppIsOutdated) askForUpdate();
  else if (!text) tell({ reply }, errorPopupTitle, GenericErrorRegistration, "#login");
  else if (Response === UserNameError) {
    tell({ reply }, texts.popupErrorTitle, text, "#registerNewUser");
  } else tell({ reply }, texts.AddNewUserError.title, text);
}

function finish(outcome: Outcome<Reply>): void {
  const { errorPopupTitle, GenericErrorSetPanel, WrongPassword: sessionEnded } = texts.errors;
  const code = outcome.kind === "reply" ? outcome.reply.Response : undefined;
  if (code === PasswordExpired) return;
  if (code === AppIsOutdated) askForUpdate();
  else if (code === WrongPassword) tell(outcome, errorPopupTitle, sessionEnded, "#login");
  else if (code !== OK) tell(outcome, errorPopupTitle, GenericErrorSetPanel, "#ftrStepFour");
  else location.hash = "#ftrStepFour";
}

function askForUpdate(): void {
  PubSubService.publish("displayStoreApplicationUpdateMessage", false);
}
