import Backbone from "backbone";
import { PubSubService } from "@/base/bus";
import { Vent } from "@/base/vent";
import { codes } from "@/codes";
import { namesService } from "@/codes/names_service";
import { getText } from "@/i18n/manager";
import { isHubId } from "@/lib/ids";
import { showMessage } from "@/lib/messages";
import { stopMediaPlayer } from "@/lib/plugins_util";
import { closeCurrentPopup, closePopup } from "@/lib/popups";
import { fromHere } from "@/lib/screen_router";
import { wait } from "@/lib/wait";
import { onResume, untilLeft } from "@/platform/app_life";
import { isOnline } from "@/platform/network";
import { onlineService } from "@/services/hub/online_service";
import { panelSettings } from "@/services/hub/panel_settings";
import { appState } from "@/services/navigation/app_state";
import { pollingRecord } from "@/services/polling/polling_record";
import { sessionEndingCodes } from "@/services/polling/update_agent";
import { errorManager } from "@/services/requests/error_manager";
import { explain, takeBackExplanation } from "@/services/requests/explanations";
import { type PostOptions, post } from "@/services/requests/sync";
import { tellUnexplained } from "@/services/requests/unexplained";
import { withSpinner } from "@/services/requests/waits";
import { getEula } from "@/services/settings/terms";
import type { PollingReply } from "@/wire/polling";
import type { Account } from "@/wire/reply";
import { accountFields, currentHub, dataModel } from "./data_model";
import { forHub, sessionNumber } from "./lifetime";
import { loginRecord } from "./login_record";
import { sessionState } from "./session_state";

declare module "@/base/bus" {
  interface Topics {
    "loginService:setCredentials": undefined;
  }
}

interface Neighbours {
  pincode: { pincodePopupIsBeingShown(): boolean };
  popupManager: { setDashboardTutorialShown(showTutorial: boolean, isRepeater: boolean): void };
  /** Continues the debug log if the period that the user chose for it isn't over yet. */
  checkLogsStatusOnLogin(email: string): void;
}

type StateReply = PollingReply & { apiMethod: string };

const { errors } = codes;

/**
 * The codes with which a login succeeds. The hub may be offline, or the email address not confirmed
 * yet.
 */
export const welcomeCodes: number[] = [
  errors.OK,
  errors.PanelNotConnected,
  errors.EmailNotConfirmed,
];

/** The addresses where a login can begin: the login screen, and the end of a registration. */
const entrances = ["#login", "#ftrStepFour"];

const checkTimeout = 30_000;
const attemptsBeforeMessage = 3;
/**
 * The time before a closed message is shown again, in milliseconds. The user needs it to go to
 * another hub. Without it, a server that refuses each attempt at once would bring the message back
 * at once.
 */
const timeBetweenMessages = checkTimeout;
const timeBetweenQuietAttempts = 3000;

/**
 * Logs a user in. When the app starts again or returns from the background, checks that the session
 * is still valid.
 */
class LoginService extends Vent {
  #neighbours: Partial<Neighbours> = {};
  /** Whether a login has begun, but hasn't reached the home screen yet. */
  #isUnderWay = false;
  #lastCheck = 0;
  #quietUntil = 0;

  connect(neighbours: Partial<Neighbours>): void {
    Object.assign(this.#neighbours, neighbours);
  }

  start(): void {
    onResume(() => this.createFetchListener());
  }

  tryLogin(email: string, password: string, isRegistrationEnd = false): void {
    PubSubService.publish("data.sessionData", { username: email });
    // If the login at the end of a registration got no answer, its hub is still set as the current
    // one. It may belong to another account.
    if (!isRegistrationEnd) panelSettings.setCurrentPanelId("");
    loginRecord.set({ doIIgnorePanelIdOverride: isRegistrationEnd });
    appState.unset("passwordPolicyAlreadyHandled");
    if (loginRecord.validateCredentials(email, password)) {
      void withSpinner(() => this.#logIn(isRegistrationEnd));
    }
    this.#neighbours.checkLogsStatusOnLogin?.(email);
  }

  /**
   * Ends a login that the user has left before the home screen. Otherwise somebody else could go on
   * with it.
   */
  giveUp(): void {
    if (this.#isUnderWay) sessionState.forget();
  }

  clearData(): void {
    this.#isUnderWay = false;
    this.#quietUntil = 0;
  }

  /** Ends a failed login, and deletes what was entered, so that nobody can get in with it later. */
  #fail(): void {
    this.#isUnderWay = false;
    loginRecord.clear();
  }

  async #logIn(isRegistrationEnd: boolean): Promise<void> {
    this.#isUnderWay = true;
    const outcome = await this.#getState(loginRecord.getAccount(), {
      doNotThrowErrorIn: [errors.PanelNotConnected, errors.EmailNotConfirmed],
    });
    if (outcome.kind === "outdated") return;
    if (outcome.kind !== "reply") {
      this.#fail();
      return;
    }
    const { reply } = outcome;
    const isWelcome = welcomeCodes.includes(reply.Response);
    this.#takeReply(reply);
    if (isRegistrationEnd) {
      this.#keepNewHub();
      dataModel.setGeneralData({ check3rdPartyBillingParamsAfterFTR: true });
      if (!isWelcome) this.#tellOfFailedRegistration(reply);
    }
    if (!isWelcome) this.#fail();
    else if (entrances.includes(location.hash)) await this.#welcome();
  }

  #getState(account: Account, options: PostOptions) {
    const panelId = panelSettings.getCurrentPanelId();
    loginRecord.set({ dataUserName: account.userName });
    const request = { requestPanelId: panelId, requestedAt: Date.now() };
    pollingRecord.pollingModel.set(request, { silent: true });
    return post("systemstatus/getState", { ...account, ...(panelId && { panelId }) }, options);
  }

  #takeReply(reply: StateReply): void {
    const { panelInfo } = reply;
    loginRecord.set({
      responseData: reply,
      ...(isHubId(panelInfo?.PanelId) && {
        panelId: panelInfo.PanelId,
        panelName: panelInfo.Name || panelSettings.getCurrentPanelName(),
      }),
    });
    loginRecord.set({
      userReadTermsAndConditions: loginRecord.getUser()?.userReadTermsAndConditions,
    });
    this.trigger("sync", reply);
  }

  /** Enters the hub that was just registered, even if the reply doesn't name it. */
  #keepNewHub(): void {
    const panelId = panelSettings.getCurrentPanelId();
    if (!panelId || loginRecord.get("panelId") !== undefined) return;
    loginRecord.set({ panelId, panelName: panelSettings.getCurrentPanelName() });
  }

  /**
   * Opens what comes next: the terms, the confirmation of the email address, or the home screen.
   */
  async #welcome(): Promise<void> {
    const hasReadTerms = !loginRecord.mustReadTerms();
    PubSubService.publish("loginService:setCredentials");
    if (!hasReadTerms || location.hash === "#ftrStepFour") {
      this.#neighbours.popupManager?.setDashboardTutorialShown(true, false);
    }
    if (!hasReadTerms) {
      const { isHere } = fromHere();
      const isLoaded = (await this.#findHub()) && (await getEula());
      if (!isHere()) return;
      if (!isLoaded) {
        this.#fail();
        return;
      }
      dataModel.setGeneralData({ lastPageLogin: true });
      leadTo("#eulaAndPrivacyNoticeGeneric");
    } else if (location.hash === "#login" && loginRecord.mustConfirmEmail()) {
      leadTo("#emailConfirmationGeneric");
    } else {
      this.setCredentialsAfterLogin();
    }
  }

  #tellOfFailedRegistration(reply: StateReply): void {
    const startAgain = () => {
      loginRecord.clear();
      sessionState.logout();
    };
    explain({ reply }, { title: "", message: unknownError(reply) }, startAgain);
  }

  /** Called when the user has nothing left to accept or confirm before the home screen. */
  setCredentialsAfterLogin(): void {
    const enterListed = async () => {
      if (await this.#findHub()) this.#enter();
    };
    if (loginRecord.get("panelId") === undefined) void withSpinner(enterListed);
    else this.#enter();
  }

  /**
   * Takes a hub from the account's list if the login's reply hasn't named one, such as an offline
   * hub's. Resolves to whether there is a hub to enter.
   */
  async #findHub(): Promise<boolean> {
    if (loginRecord.get("panelId") !== undefined) return true;
    const outcome = await post("panels/GetUserPanels", loginRecord.getAccount());
    if (outcome.kind === "outdated") return false;
    const { Response, Panels } = outcome.kind === "reply" ? outcome.reply : {};
    const hubs = Panels ?? [];
    const hub = hubs.find(({ IsDefault }) => IsDefault) ?? hubs[0];
    if (hub) {
      loginRecord.set({ panelId: hub.PanelId, panelName: hub.Name });
      return true;
    }
    // On the screens about the terms and the email address, the user can try again with the same
    // button, so the login isn't ended there.
    if (entrances.includes(location.hash)) this.#fail();
    if (Response === errors.OK) errorManager.triggerError(errors.NoAssociatedPanel);
    else tellUnexplained(outcome);
    return false;
  }

  #enter(): void {
    this.#isUnderWay = false;
    this.trigger("user:logged");
    const { email: username, password, panelId, panelName } = loginRecord.attributes;
    sessionState.setCredentials({ username, password, panelId, panelName, logged: true });
    dataModel.setGeneralData({ lastPageLogin: false });
    this.#setInitialHub(false);
    loginRecord.unset("doIIgnorePanelIdOverride");
    leadTo("#dashboard");
  }

  #setInitialHub(isHubSwitch: boolean): void {
    const { panelId, panelName = "", doIIgnorePanelIdOverride } = loginRecord.attributes;
    if (panelId !== undefined) {
      const id = String(panelId);
      panelSettings.setDefaultPanelId(id);
      if (!isHubSwitch && !doIIgnorePanelIdOverride) {
        panelSettings.setCurrentPanelId(id);
        panelSettings.setCurrentPanelName(panelName);
      }
    }
    dataModel.setGeneralData({ isBLReadyForPushNotificationFromAnotherHub: true });
  }

  /**
   * Checks with the server that the session is still valid, and repeats this until there is an
   * answer. A new check replaces one that is still running. It stops when the session ends or the
   * user leaves the app, since each return begins a new one. With `isQuiet`, it tries only once and
   * says nothing. Such a check replaces another one only if it gets its answer first.
   */
  async createFetchListener(isQuiet = false): Promise<void> {
    stopMediaPlayer();
    const isHubSwitch = Boolean(appState.get("navigatedFromSwitchHub"));
    appState.unset("passwordPolicyAlreadyHandled");
    if (!sessionState.alreadyLoggedIn()) return;

    if (!isQuiet) this.#lastCheck += 1;
    const check = this.#lastCheck;
    const session = sessionNumber();
    const left = untilLeft();
    const isReplaced = () => (isQuiet ? appState.isPollingActive() : check !== this.#lastCheck);
    const isOver = () => isReplaced() || session !== sessionNumber() || left.aborted;
    let failures = 0;
    while (!isOver()) {
      const outcome = await this.#getState(accountFields(), {
        timeout: checkTimeout,
        doNotThrowErrorIn: [undefined, errors.PanelNotConnected, errors.UnkownError],
      });
      if (isOver()) return;
      const reply = outcome.kind === "reply" ? outcome.reply : undefined;
      if (reply) onlineService.setOnline();
      if (reply && reply.Response !== errors.UnkownError) {
        if (this.#mustNameHub(reply)) continue;
        if (isQuiet) this.#lastCheck += 1;
        this.#endCheck(reply, isHubSwitch);
        return;
      }
      if (isQuiet) return;
      // The loading popup would cover the menu and the choice of a hub, which the user needs if
      // this hub doesn't answer.
      closePopup("loading");
      failures = await this.#pauseCheck(reply, failures + 1);
    }
  }

  /**
   * Whether the check has to be repeated with the session's hub. The first one after a start names
   * no hub. If the answer doesn't either, it may be about another one.
   */
  #mustNameHub({ Response, panelInfo }: StateReply): boolean {
    const isNamed = isHubId(panelInfo?.PanelId) || panelSettings.getCurrentPanelId();
    if (isNamed || !currentHub() || sessionEndingCodes.includes(Response)) return false;
    panelSettings.setCurrentPanelId(currentHub());
    return true;
  }

  /**
   * Waits until the next attempt is due. Resolves to the number of failed attempts that still count
   * towards the message about a time-out.
   */
  async #pauseCheck(reply: StateReply | undefined, failures: number): Promise<number> {
    if (!reply && !isOnline()) {
      await this.#waitOffline();
      return 0;
    }
    const hasPrompt = Boolean(this.#neighbours.pincode?.pincodePopupIsBeingShown());
    // A message below the PIN prompt can't be closed, and the prompt may need the server's answer to
    // check the PIN.
    if (performance.now() < this.#quietUntil || (reply && hasPrompt)) {
      await wait(timeBetweenQuietAttempts);
      return failures;
    }
    if (!reply && failures < attemptsBeforeMessage) return failures;
    // Nor can one below the offline notice, which says the same.
    if (hasPrompt || onlineService.isOffline()) {
      await this.#waitOffline();
      return failures;
    }
    if (reply) await showAndWait(getText("popupArmFailedTitle"), unknownError(reply));
    else await showAndWait(getText("popupErrorTitle"), getText(["errors", "Timeout"]));
    this.#quietUntil = performance.now() + timeBetweenMessages;
    return 0;
  }

  #endCheck(reply: StateReply, isHubSwitch: boolean): void {
    this.#takeReply(reply);
    if (sessionEndingCodes.includes(reply.Response)) return;
    if (!isHubSwitch) {
      const { panelId, panelName } = loginRecord.attributes;
      sessionState.setCredentials({ panelId, panelName, logged: true });
    }
    this.#setInitialHub(isHubSwitch);
    this.#neighbours.checkLogsStatusOnLogin?.(accountFields().userName);
    this.trigger("validateCredentialsCompleted");
    // Polling has begun with this reply. If it is a refusal, that has told the user, too, and closes
    // the message when polling begins anew.
    takeBackExplanation({ reply });
  }

  #waitOffline(): Promise<void> {
    closeCurrentPopup({ doNotCloseDialog: true, doNotCloseConnectionOffline: true });
    onlineService.setOffline();
    return wait(1000);
  }
}

/**
 * Goes to the address at once. With `location.hash`, the route would change a moment later. If the
 * user went back before that, it wouldn't change at all, and the login would go on.
 */
function leadTo(address: string): void {
  Backbone.history.navigate(address, { trigger: true });
}

/** The next attempt waits for the message's button. */
function showAndWait(title: string, message: string): Promise<void> {
  const options = { preventClose: true, isUrgent: true };
  return new Promise((resolve) => {
    const { close } = showMessage({ title, message }, resolve, options);
    // The check after a later return has succeeded.
    loginService.once("validateCredentialsCompleted", close);
  });
}

function unknownError({ apiMethod }: StateReply): string {
  return getText(["errors", "UnkownError"], {
    errorId: namesService.getUnknownErrorCode(apiMethod),
  });
}

export const loginService = forHub(new LoginService());
