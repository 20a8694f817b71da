import { PubSubService } from "@/base/bus";
import { codes } from "@/codes";
import { findErrorText } from "@/common/refusals";
import { getApplicationLocale, texts } from "@/i18n/manager";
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

/** Forgets a running registration, so that the next user can start another one. */
whenSessionEnds(() => {
  running = undefined;
});

/**
 * Registers the hub for its owner, with a new or an existing account, then sets its name and time
 * zone. If only that fails, the hub is registered all the same. Meanwhile the user can leave the
 * page only with the browser's back button. If they return and try again, they wait for the same
 * registration.
 */
export function registerHub(hubName: string): Promise<void> {
  const registration = running ?? register(hubName);
  running = registration;
  const end = () => {
    if (running === registration) running = undefined;
  };
  return withSpinner(() => registration.finally(end), { mustStay: true });
}

/** Registers the hub, and sets its name even if its owner has left the registration meanwhile. */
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

/**
 * Looks for the hub among those of its owner. The registration may have succeeded although its
 * answer got lost, and then the next try is refused.
 */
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

/**
 * Returns the code of the app's language, in which the server will write to the owner. The server
 * may know it only from another country ("es-ES" for "es-CL").
 */
function ownLanguage(): number | undefined {
  const locale = getApplicationLocale();
  const find = (start: string) =>
    languagesManager.languagesCode?.find(({ cultureName }) =>
      new RegExp(`^${start}\\b`, "i").test(cultureName),
    );
  return (find(locale) ?? find(locale.slice(0, 2)))?.code;
}

function tell(refusal: Ending, title: string, message: string, next?: () => void): void {
  explain(refusal, { title, message, button: texts.popupClose }, next);
}

function tellOfRegistration(
  reply: Reply & { apiMethod: string },
  isNew: boolean,
  goTo: Here["goTo"],
): void {
  const { Response } = reply;
  const { errorPopupTitle, GenericErrorRegistration } = texts.errors;
  const text = isNew && findErrorText(reply);
  // The dialog about an expired password is there already.
  if (Response === PasswordExpired && !isNew) return;
  if (Response === AppIsOutdated) askForUpdate();
  else if (!text) tell({ reply }, errorPopupTitle, GenericErrorRegistration, () => goTo("#login"));
  else if (Response === UserNameError) {
    tell({ reply }, texts.popupErrorTitle, text, () => goTo("#registerNewUser"));
  } else tell({ reply }, texts.AddNewUserError.title, text);
}

/**
 * Leads on even if the user has gone back to another step: the hub is registered, so no step can be
 * repeated.
 */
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

/** Goes to another address, unless a user has logged in meanwhile. */
function leadTo(address: string): void {
  if (!sessionState.alreadyLoggedIn()) location.hash = address;
}

function askForUpdate(): void {
  PubSubService.publish("displayStoreApplicationUpdateMessage", false);
}
