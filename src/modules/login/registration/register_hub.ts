import { PubSubService } from "@/base/bus";
import { codes } from "@/codes";
import { findText, getApplicationLocale, texts } from "@/i18n/manager";
import { fromHere, type Here } from "@/lib/screen_router";
import { panelSettings } from "@/services/hub/panel_settings";
import { ftrManager, type NewHub } from "@/services/registration/ftr_manager";
import { languagesManager } from "@/services/registration/languages_manager";
import { findOwnHub } from "@/services/registration/own_hub";
import { errorManager, type TransportFailure } from "@/services/requests/error_manager";
import { type Ending, explain, takeBackExplanation } from "@/services/requests/explanations";
import { isAccepted, type Outcome } from "@/services/requests/sync";
import { withSpinner } from "@/services/requests/waits";
import { whenSessionEnds, whileSessionLasts } from "@/services/session/lifetime";
import { sessionState } from "@/services/session/session_state";
import type { Account, Id, Reply } from "@/wire/reply";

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
  const tellOfLoss = whileSessionLasts((failure: TransportFailure) =>
    errorManager.triggerGeneralError(failure, "", "AddNewUserToNewPanel"),
  );
  const tellOfRefusal = whileSessionLasts(tellOfRegistration);
  const goOn = whileSessionLasts(finish);
  const timeZoneId = panelSettings.getTimeZoneId() ?? "";
  const serial = ftrManager.getSerial();
  const isRepeated = ftrManager.wasSent(serial);
  ftrManager.noteSent(serial);
  const owned = await (isNew
    ? ftrManager.addNewUserToNewPanel(ownLanguage())
    : ftrManager.addExistingUserToNewPanel());
  const panelId = isAccepted(owned)
    ? (owned.reply.PanelId ?? "")
    : await findTaken(owned, serial, { userName, password }, isRepeated);
  if (panelId === undefined) {
    if (owned.kind === "reply") tellOfRefusal(owned.reply, isNew, goTo);
    else if (owned.kind === "failure") tellOfLoss(owned.failure);
    return;
  }
  const hub = { panelId, userName, password };
  keep(hub);
  goOn(await ftrManager.setPanelConfiguration(hub, timeZoneId, hubName), hubName);
}

/** The answer that got lost may have been a yes, for which the next try is refused. */
async function findTaken(
  owned: Outcome<Reply>,
  serial: string,
  owner: Account,
  isRepeated: boolean,
): Promise<Id | undefined> {
  if (owned.kind === "reply" && !isRepeated) {
    ftrManager.noteSent();
    return undefined;
  }
  const panelId = await findOwnHub(owner, serial);
  if (panelId !== undefined) takeBackExplanation(owned);
  return panelId;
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
