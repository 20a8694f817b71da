import Backbone from "backbone";
import { attempt } from "@/base/attempt";
import { PubSubService } from "@/base/bus";
import { reportError } from "@/base/report_error";
import { Vent } from "@/base/vent";
import { codes } from "@/codes";
import { getText, texts } from "@/i18n/manager";
import { showMessage } from "@/lib/messages";
import { setLoggedIn } from "@/lib/plugins_util";
import { closeCurrentPopup, noPopup, openPopup, type PopupHandle } from "@/lib/popups";
import { waitUnless } from "@/lib/wait";
import { getDevice } from "@/platform/device";
import { visitWebPage } from "@/platform/web_page";
import { runtimeService } from "@/services/phone/runtime_service";
import { lastPopup } from "@/services/popups/modal_layers";
import { ftrManager } from "@/services/registration/ftr_manager";
import { errorManager } from "@/services/requests/error_manager";
import { withSpinner } from "@/services/requests/waits";
import { dataModel, type SessionRecord } from "./data_model";
import { keptSession } from "./kept_session";
import { dropWhatIsUnderWay, endSession } from "./lifetime";
import { staffService } from "./serviceprovider_staff_service";

declare module "@/base/bus" {
  interface Topics {
    eraseDefaultFilterValuesOnLogout: undefined;
    /** Whether the message's buttons also log the user out. */
    displayStoreApplicationUpdateMessage: boolean;
    "logout:storeApplicationUpdate": undefined;
  }
}

interface Neighbours {
  /** `initConfig` passes texts to the HD cameras' plugin. Only its first call does so. */
  provisionedCameras: { initConfig(): void };
  pushToken: { clearPushToken(): Promise<unknown>; takeBackClearing(): Promise<unknown> };
  installation: {
    isInInstallationMode(): boolean;
    stopInstallationMode(withReport: boolean): unknown;
  };
}

const endings = ["WrongPassword", "NoAssociatedPanel", "Lockout", "ServiceSuspended"] as const;

const changePassword = "#changePasswordExpired";

/** How long a logout waits for a server that doesn't answer, in milliseconds. */
const longestLogout = 5000;

/**
 * Knows whether a user is logged in, and ends sessions. Triggers "shutOut" when the server has
 * ended one, and the user is told so.
 */
class SessionState extends Vent {
  #neighbours: Partial<Neighbours> = {};
  /** Cancels the last logout while it waits for the server. */
  #cancellation = new AbortController();

  connect(neighbours: Partial<Neighbours>): void {
    Object.assign(this.#neighbours, neighbours);
  }

  start(): void {
    for (const name of endings) {
      errorManager.registerHandler(codes.errors[name], this, () =>
        this.tellOfEnd(getText(["errors", name])),
      );
    }
    errorManager.registerHandler(codes.errors.AppIsOutdated, this, () => this.#askForUpdate());
    errorManager.registerHandler(codes.errors.PasswordExpired, this, () =>
      this.#askForNewPassword(),
    );
    PubSubService.subscribe("logout:storeApplicationUpdate", () => this.logout());
  }

  alreadyLoggedIn(): boolean {
    return Boolean(dataModel.session.get("logged"));
  }

  /** Calls `show` if the user is logged in, and leads to the login otherwise. */
  requiresLogin<Args extends unknown[]>(show: (...args: Args) => void, ...args: Args): void {
    if (this.alreadyLoggedIn()) show(...args);
    else Backbone.history.navigate("#login", { trigger: true, replace: true });
  }

  setCredentials(record: Partial<SessionRecord>): void {
    this.#neighbours.provisionedCameras?.initConfig();
    setLoggedIn("true");
    PubSubService.publish("data.sessionData", record);
  }

  /**
   * Called when the user logs out. Notifies the servers and the hub, then ends the session.
   * Resolves to false if the logout was cancelled meanwhile.
   */
  async logoutFromApp(): Promise<boolean> {
    const { installation, pushToken } = this.#neighbours;
    this.#cancellation = new AbortController();
    const { signal: calledOff } = this.#cancellation;
    keptSession.dropPassword(dataModel.session.attributes);
    const wasStaff = staffService.logout().catch(reportError);
    attempt(() => {
      if (installation?.isInInstallationMode()) installation.stopInstallationMode(false);
    });
    const otherAccount = runtimeService.get("IFTTTUrl");
    if (getDevice() && otherAccount) visitWebPage(otherAccount);
    const tokenCleared = pushToken?.clearPushToken().catch(reportError);
    closeCurrentPopup();
    await withSpinner(() => Promise.race([tokenCleared, waitUnless(calledOff, longestLogout)]), {
      mustStay: true,
    });
    // A staff member's login has already ended on the server, so that logout can't be cancelled.
    if (calledOff.aborted && !(await wasStaff)) {
      keptSession.takeBackPassword(dataModel.session.attributes);
      pushToken?.takeBackClearing().catch(reportError);
      return false;
    }
    Backbone.history.navigate("#logout", { trigger: true });
    return true;
  }

  /** Cancels a logout that still waits for the server, since an alarm needs the user. */
  callOffLogout(): void {
    this.#cancellation.abort();
  }

  /**
   * Ends the session, then goes to the login screen. All services have cleared their data by then.
   */
  logout(): void {
    this.forget();
    // If "#logout" stayed in the browser's history, going back to it would log the next user out.
    location.replace("#login");
  }

  /** Ends the session, or an unfinished login, without going to another screen. */
  forget(): void {
    PubSubService.publish("setPollingStatus", "normal");
    PubSubService.publish("eraseDefaultFilterValuesOnLogout");
    this.#end();
  }

  /**
   * Ends the session. The event contains the session's data, which is deleted by then: the logout
   * of staff needs the hub's id.
   */
  #end(): void {
    const { session } = dataModel;
    const credentials = {
      username: session.get("username"),
      password: session.get("password"),
      panelId: session.get("panelId"),
    };
    endSession();
    PubSubService.publish("session:logout", credentials);
  }

  #shutOut(): void {
    closeCurrentPopup();
    this.trigger("shutOut");
  }

  /** Tells a logged-in user that the session has ended, and why. */
  tellOfEnd(message: string): PopupHandle {
    if (!this.alreadyLoggedIn()) return noPopup;
    this.#shutOut();
    // Only its own button closes the message, since that logs out. If several refused requests have
    // each opened a message, the first button has logged out already.
    const logout = () => {
      if (this.alreadyLoggedIn()) this.logout();
    };
    return showMessage({ title: getText("popupSessionErrorTitle"), message }, logout, lastPopup());
  }

  #askForUpdate(): void {
    if (!this.alreadyLoggedIn()) return;
    this.#shutOut();
    PubSubService.publish("displayStoreApplicationUpdateMessage", true);
  }

  #askForNewPassword(): void {
    this.#shutOut();
    if (location.hash === changePassword) return;
    if (staffService.getIfStaffMode()) {
      this.#tellStaffOfExpiry();
      return;
    }
    const leaveFor = (address: string) => () => {
      this.#clearExpiredSession();
      Backbone.history.navigate(address, { trigger: true });
    };
    const { cancel, ok } = texts.popupExpiredPasswordFTR;
    // Another tab may have logged in since this one's registration began.
    const isRegistering = !this.alreadyLoggedIn() && ftrManager.isUnderWay();
    const { title, message } = isRegistering
      ? texts.popupExpiredPasswordFTR
      : texts.popupExpiredPassword;
    openPopup("dialog", leaveFor(changePassword), leaveFor("#login"), {
      ...lastPopup(),
      modelParams: { title, message, buttonCancel: cancel, buttonOk: ok },
    });
  }

  /**
   * Tells staff that their password has expired. The screen for choosing a new one works only for
   * users. Staff get theirs by mail, from the login screen.
   */
  #tellStaffOfExpiry(): void {
    const { title, message } = texts.popupExpiredPassword;
    const logout = () => {
      if (this.alreadyLoggedIn()) this.logout();
    };
    showMessage({ title, message }, logout, lastPopup());
  }

  /**
   * Ends the session, if there is one. Only the user name is kept, for the screen that changes the
   * password.
   */
  #clearExpiredSession(): void {
    const username = dataModel.session.get("username") ?? "";
    if (this.alreadyLoggedIn()) this.#end();
    else dropWhatIsUnderWay();
    PubSubService.publish("data.old_username", username);
  }
}

export const sessionState = new SessionState();
