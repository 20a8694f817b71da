import Backbone from "backbone";
import { attempt } from "@/base/attempt";
import { PubSubService } from "@/base/bus";
import { reportError } from "@/base/report_error";
import { Vent } from "@/base/vent";
import { codes } from "@/codes";
import { getText, texts } from "@/i18n/manager";
import { showMessage } from "@/lib/messages";
import { setLoggedIn } from "@/lib/plugins_util";
import { closeCurrentPopup, openPopup } from "@/lib/popups";
import { waitUnless } from "@/lib/wait";
import { getDevice } from "@/platform/device";
import { visitWebPage } from "@/platform/web_page";
import { runtimeService } from "@/services/phone/runtime_service";
import { lastPopup } from "@/services/popups/modal_layers";
import { ftrManager } from "@/services/registration/ftr_manager";
import { errorManager } from "@/services/requests/error_manager";
import { withSpinner } from "@/services/requests/waits";
import { dataModel, type SessionRecord } from "./data_model";
import { dropWhatIsUnderWay, endSession } from "./lifetime";
import { staffService } from "./serviceprovider_staff_service";

declare module "@/base/bus" {
  interface Topics {
    eraseDefaultFilterValuesOnLogout: undefined;
    /** Whether its buttons log out. */
    displayStoreApplicationUpdateMessage: boolean;
    "logout:storeApplicationUpdate": undefined;
  }
}

interface Neighbours {
  /** The HD cameras' service takes its texts with the first login. */
  provisionedCameras: { initConfig(): void };
  pushToken: { clearPushToken(): Promise<unknown>; takeBackClearing(): Promise<unknown> };
  installation: {
    isInInstallationMode(): boolean;
    stopInstallationMode(withReport: boolean): unknown;
  };
}

const endings = ["WrongPassword", "NoAssociatedPanel", "Lockout", "ServiceSuspended"] as const;

const changePassword = "#changePasswordExpired";

/** How long a server that can't be reached may hold a logout. */
const longestFarewell = 5000;

/** Who may enter, and how a session ends. */
class SessionState extends Vent {
  #neighbours: Partial<Neighbours> = {};
  /** Of the last logout. */
  #farewell = new AbortController();

  connect(neighbours: Partial<Neighbours>): void {
    Object.assign(this.#neighbours, neighbours);
  }

  start(): void {
    for (const name of endings) {
      errorManager.registerHandler(codes.errors[name], this, () =>
        this.#tellOfEnd(getText(["errors", name])),
      );
    }
    // An installer has taken over the hub from another phone.
    PubSubService.subscribe("handleInInstallationMode", () =>
      this.#tellOfEnd(getText(["installationTool", "popups", "sessionEnd", "message"])),
    );
    errorManager.registerHandler(codes.errors.AppIsOutdated, this, () => this.#askForUpdate());
    errorManager.registerHandler(codes.errors.PasswordExpired, this, () =>
      this.#askForNewPassword(),
    );
    PubSubService.subscribe("logout:storeApplicationUpdate", () => this.logout());
  }

  alreadyLoggedIn(): boolean {
    return Boolean(dataModel.session.get("logged"));
  }

  /** Runs what only a logged-in user may see; anybody else lands on the login screen. */
  requiresLogin<Args extends unknown[]>(show: (...args: Args) => void, ...args: Args): void {
    if (this.alreadyLoggedIn()) show(...args);
    else Backbone.history.navigate("#login", { trigger: true });
  }

  setCredentials(record: Partial<SessionRecord>): void {
    this.#neighbours.provisionedCameras?.initConfig();
    setLoggedIn("true");
    PubSubService.publish("data.sessionData", record);
  }

  /**
   * The user logs out: other servers and the hub are told first, then the session ends. Gives false
   * when it was called off meanwhile.
   */
  async logoutFromApp(): Promise<boolean> {
    const { installation, pushToken } = this.#neighbours;
    this.#farewell = new AbortController();
    const { signal: calledOff } = this.#farewell;
    const wasStaff = staffService.logout().catch(reportError);
    attempt(() => {
      if (installation?.isInInstallationMode()) installation.stopInstallationMode(false);
    });
    const otherAccount = runtimeService.get("IFTTTUrl");
    if (getDevice() && otherAccount) visitWebPage(otherAccount);
    const tokenCleared = pushToken?.clearPushToken().catch(reportError);
    closeCurrentPopup();
    await withSpinner(() => Promise.race([tokenCleared, waitUnless(calledOff, longestFarewell)]), {
      mustStay: true,
    });
    // The provider's people have no account any more that they could stay with.
    if (calledOff.aborted && !(await wasStaff)) {
      pushToken?.takeBackClearing().catch(reportError);
      return false;
    }
    Backbone.history.navigate("#logout", { trigger: true });
    return true;
  }

  /** Somebody who was about to log out is needed here. */
  callOffLogout(): void {
    this.#farewell.abort();
  }

  /** Everybody has forgotten the session when the address changes. */
  logout(): void {
    this.forget();
    location.hash = "#login";
  }

  /** Ends the session, or a login that hasn't become one, and leaves the user on this page. */
  forget(): void {
    PubSubService.publish("setPollingStatus", "normal");
    PubSubService.publish("eraseDefaultFilterValuesOnLogout");
    this.#end();
  }

  /** Who clears up on the server gets the credentials, of which nobody else has any by then. */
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

  #tellOfEnd(message: string): void {
    if (!this.alreadyLoggedIn()) return;
    closeCurrentPopup();
    // Only its own button closes this message, for the logout hangs on it. Several requests may
    // have been refused, each with its message.
    const logout = () => {
      if (this.alreadyLoggedIn()) this.logout();
    };
    showMessage({ title: getText("popupSessionErrorTitle"), message }, logout, lastPopup());
  }

  #askForUpdate(): void {
    if (!this.alreadyLoggedIn()) return;
    closeCurrentPopup();
    PubSubService.publish("displayStoreApplicationUpdateMessage", true);
  }

  #askForNewPassword(): void {
    closeCurrentPopup();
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

  /** The screen for a new password knows users only; staff get theirs by the login screen's mail. */
  #tellStaffOfExpiry(): void {
    const { title, message } = texts.popupExpiredPassword;
    const logout = () => {
      if (this.alreadyLoggedIn()) this.logout();
    };
    showMessage({ title, message }, logout, lastPopup());
  }

  /** The password's change needs the user's name, and nothing else of the session. */
  #clearExpiredSession(): void {
    const username = dataModel.session.get("username") ?? "";
    if (this.alreadyLoggedIn()) this.#end();
    else dropWhatIsUnderWay();
    PubSubService.publish("data.old_username", username);
  }
}

export const sessionState = new SessionState();
