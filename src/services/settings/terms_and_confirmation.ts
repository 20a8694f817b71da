/*
 * Handles the terms of use and the confirmation of an e-mail address, working from session, login
 * or registration data, whichever is there. Credentials announced during a login are stored in the
 * view model, and the request bodies fall back on them while the session has no password. Each
 * request returns its outcome to the caller, and a successful one is also announced on the bus.
 * The terms themselves are stored in the view model for the screens to read.
 */
import { PubSubService } from "@/base/bus";
import { getText } from "@/i18n/manager";
import { storage } from "@/platform/storage";
import { explain } from "@/services/requests/explanations";
import { post } from "@/services/requests/sync";
import { accountFields, dataModel } from "@/services/session/data_model";
import type { ConfirmationEmailBody, EmailConfirmationReply } from "@/wire/account";
import type { Account, HubAccount, NumericHubAccount, Reply } from "@/wire/reply";
import { buildEulaContent } from "./eula_content";
import { SettingsState } from "./state";

/**
 * Merges these topics into the bus's own interface, which ties each name to the payload that
 * publish and subscribe expect. The topic with undefined carries no payload: its listeners read
 * the terms from the view model.
 */
declare module "@/base/bus" {
  interface Topics {
    "general_service:eulaSectionUpdated": undefined;
    "general_service:sendEulaEmail": Reply;
    "general_service:acceptEula": Reply;
    "general_service:sendConfirmationEmail": Reply;
    "general_service:isUserEmailConfirmed": EmailConfirmationReply;
  }
}

/** The terms of use and the e-mail confirmation. Both may come before there is a session. */
export class TermsAndConfirmation extends SettingsState {
  start(): void {
    // These three values must stay until the session has its own password, because #loginAccount
    // and #hubAccount read them for requests sent before that.
    PubSubService.subscribe("loginService:setCredentials", ({ panelId, email, password }) =>
      this.viewModel.set({
        loginUserPanelId: panelId,
        loginUserEmail: email,
        loginUserPassword: password,
      }),
    );
    PubSubService.subscribe("session:logout", () => this.forgetAll());
  }

  unsetCredentialsFromLogin(): void {
    this.viewModel.unset("loginUserPanelId");
    this.viewModel.unset("loginUserEmail");
    this.viewModel.unset("loginUserPassword");
  }

  /** Loads the terms; true when there is something to show. */
  async getEula(bySerial = false): Promise<boolean> {
    const body = bySerial
      ? { panelData: { panelSerial: storage.get("panelSerialNumber") ?? "" } }
      : { userData: this.#numericHubAccount() };
    const outcome = await post("Panels/GetEula", body);
    if (outcome.kind !== "reply") return false;
    const eulaSection = buildEulaContent(outcome.reply.eulaSections);
    if (eulaSection) {
      // The content is stored before the topic is published, so that a listener which reads the
      // view model at once finds the new terms.
      this.viewModel.set({ eulaSection });
      PubSubService.publish("general_service:eulaSectionUpdated");
    } else {
      const message = getText(["errors", "Unknown"]);
      explain(outcome, { title: getText("popupErrorTitle"), message });
    }
    return Boolean(eulaSection);
  }

  async sendEulaEmail() {
    const outcome = await post("Users/SendEulaEmail", this.#numericHubAccount());
    // Only a reply is announced. Every other kind of outcome reaches just the caller, through the
    // returned value.
    if (outcome.kind === "reply") {
      PubSubService.publish("general_service:sendEulaEmail", outcome.reply);
    }
    return outcome;
  }

  async acceptEula() {
    const outcome = await post("Users/AcceptEula", this.#hubAccount());
    if (outcome.kind === "reply") {
      PubSubService.publish("general_service:acceptEula", outcome.reply);
    }
    return outcome;
  }

  /** For an account that is being registered, for a user of the hub, or for the account itself. */
  async sendConfirmationEmail(fromRegistration = false, userEmail?: string) {
    const body = this.#confirmationBody(fromRegistration, userEmail);
    const outcome = await post("Users/SendConfirmationEmail", body);
    if (outcome.kind === "reply") {
      PubSubService.publish("general_service:sendConfirmationEmail", outcome.reply);
    }
    return outcome;
  }

  #confirmationBody(fromRegistration: boolean, userEmail?: string): ConfirmationEmailBody {
    const wizard = this.#wizardData();
    if (fromRegistration) {
      // Only name and languageCode get defaults here, since #wizardData already supplies the other
      // two. In this case the account is identified by the panel's serial number, and no password
      // is sent.
      const { panelSerialNumber, userName, name = "", languageCode = "" } = wizard;
      return {
        panelData: {
          panelSerial: panelSerialNumber,
          userEmail: userName,
          userName: name,
          languageCode: String(languageCode),
        },
      };
    }
    // The order is the priority: session, then registration, then login. The first account with a
    // password wins; if none has one, the session's fields are sent as they are.
    const known = [accountFields(), wizard, this.#loginAccount()];
    const { userName, password } = known.find((account) => account.password) ?? accountFields();
    // Without userEmail the mail is for the account itself. With it, the account only authorises
    // the request, and the panel id tells which hub the other user belongs to.
    if (!userEmail) return { userData: { userName, password } };
    const panelId = dataModel.session.get("panelId") ?? "";
    return { userPanelData: { userName, password, panelId, userEmail } };
  }

  async isUserEmailConfirmed() {
    const { userName: userEmail, panelSerialNumber } = this.#wizardData();
    const outcome = await post("Users/IsUserEmailConfirmed", { userEmail, panelSerialNumber });
    if (outcome.kind === "reply") {
      PubSubService.publish("general_service:isUserEmailConfirmed", outcome.reply);
    }
    return outcome;
  }

  #wizardData() {
    const data = this.neighbours.registration?.getFtrData();
    // The defaults come first so that registration data overrides them. If there is no
    // registration neighbour or no data, spreading undefined adds nothing and the defaults remain.
    return { panelSerialNumber: "", userName: "", password: "", ...data };
  }

  #loginAccount(): Account {
    const { loginUserEmail = "", loginUserPassword = "" } = this.viewModel.attributes;
    return { userName: loginUserEmail, password: loginUserPassword };
  }

  /** The session's, or during a login the one that logs in. */
  #hubAccount(): HubAccount {
    const panelId =
      dataModel.session.get("panelId") ?? this.viewModel.get("loginUserPanelId") ?? "";
    const account = accountFields();
    // The password decides for the whole account, so a user name from the session is never paired
    // with a password from the login. The panel id has its own order of sources.
    return { ...(account.password ? account : this.#loginAccount()), panelId };
  }

  #numericHubAccount(): NumericHubAccount {
    const { panelId, ...account } = this.#hubAccount();
    return { ...account, panelId: Number(panelId) };
  }
}
