import { PubSubService } from "@/base/bus";
import { codes } from "@/codes";
import { findText, getApplicationLocale, texts } from "@/i18n/manager";
import { fromHere, type Here } from "@/lib/screen_router";
import { panelSettings } from "@/services/hub/panel_settings";
import { ftrManager, type NewHub } from "@/services/registration/ftr_manager";
import { languagesManager } from "@/services/registration/languages_manager";
import { type Ending, explain } from "@/services/requests/explanations";
import type { Outcome } from "@/services/requests/sync";
import { withSpinner } from "@/services/requests/waits";
import { whenSessionEnds, whileSessionLasts } from "@/services/session/lifetime";
import { sessionState } from "@/services/session/session_state";
import type { Reply } from "@/wire/reply";

const { AppIsOutdated, OK, PasswordExpired, UserNameError, WrongPassword } = codes.errors;

let running: Promise<void> | undefined;

/** The next person's registration is another one. */
whenSessionEnds(() => {
  running = undefined;
});

/**
 * Gives the hub to its owner, with a new account or an old one, then its name and time zone. Leads on
 * as soon as the hub is registered, whatever becomes of its name. The page can't be left meanwhile but
 * by the browser's own button, and whoever comes back that way waits for the same end.
 */
export function registerHub(hubName: string): Promise<void> {
  const registration = running ?? register(hubName);
  running = registration;
  const end = () => {
    if (running === registration) running = undefined;
  };
  return withSpinner(() => registration.finally(end), { mustStay: true });
}

/** A hub that was taken gets its name, though its owner may have left the registration meanwhile. */
async function register(hubName: string): Promise<void> {
  const { goTo } = fromHere();
  const { registerType, userName = "", password = "" } = ftrManager.getFtrData();
  const isNew = registerType === "new";
  const keep = whileSessionLasts((hub: NewHub) => ftrManager.setNewHub(hub));
  const tellOfRefusal = whileSessionLasts(tellOfRegistration);
  const goOn = whileSessionLasts(finish);
  const timeZoneId = panelSettings.getTimeZoneId() ?? "";
  const owned = await (isNew
    ? ftrManager.addNewUserToNewPanel(ownLanguage())
    : ftrManager.addExistingUserToNewPanel());
  // A lost request has been told, and where to turn.
  if (owned.kind !== "reply") return;
  if (owned.reply.Response !== OK) {
    tellOfRefusal(owned.reply, isNew, goTo);
    return;
  }
  const hub = { panelId: owned.reply.PanelId ?? "", userName, password };
  keep(hub);
  goOn(await ftrManager.setPanelConfiguration(hub, timeZoneId, hubName), hubName);
}

/** In which the server is to write to the owner. */
function ownLanguage(): number | undefined {
  const locale = getApplicationLocale();
  return languagesManager.languagesCode?.find(({ cultureName }) => cultureName === locale)?.code;
}

function tell(refusal: Ending, title: string, message: string, next?: () => void): void {
  explain(refusal, { title, message, button: texts.popupClose }, next);
}

function tellOfRegistration(reply: Reply, isNew: boolean, goTo: Here["goTo"]): void {
  const { Response, ResponseDescription = "" } = reply;
  const { errorPopupTitle, GenericErrorRegistration } = texts.errors;
  const text = isNew && findText(["errors", ResponseDescription]);
  // The dialog about an expired password is there already.
  if (Response === PasswordExpired && !isNew) return;
  if (Response === AppIsOutdated) askForUpdate();
  else if (!text) tell({ reply }, errorPopupTitle, GenericErrorRegistration, () => goTo("#login"));
  else if (Response === UserNameError) {
    tell({ reply }, texts.popupErrorTitle, text, () => goTo("#registerNewUser"));
  } else tell({ reply }, texts.AddNewUserError.title, text);
}

/** The hub has its owner: there is no way back from here, wherever they are in the registration. */
function finish(outcome: Outcome<Reply>, hubName: string): void {
  const { errorPopupTitle, GenericErrorSetPanel, WrongPassword: sessionEnded } = texts.errors;
  const code = outcome.kind === "reply" ? outcome.reply.Response : undefined;
  if (code === PasswordExpired) return;
  if (code === AppIsOutdated) askForUpdate();
  else if (code === WrongPassword) {
    tell(outcome, errorPopupTitle, sessionEnded, () => leadTo("#login"));
  } else if (code !== OK) {
    tell(outcome, errorPopupTitle, GenericErrorSetPanel, () => congratulate(hubName));
  } else congratulate(hubName);
}

function congratulate(hubName: string): void {
  ftrManager.setHubName(hubName);
  leadTo("#ftrStepFour");
}

/** Somebody else may have logged in meanwhile, and stays where they are. */
function leadTo(address: string): void {
  if (!sessionState.alreadyLoggedIn()) location.hash = address;
}

function askForUpdate(): void {
  PubSubService.publish("displayStoreApplicationUpdateMessage", false);
}
