import { PubSubService } from "@/base/bus";
import { codes } from "@/codes";
import { setPasswordPolicy } from "@/lib/input_validation";
import { tabStorage } from "@/platform/storage";
import { type Outcome, post } from "@/services/requests/sync";
import { forSession } from "@/services/session/lifetime";
import type { EmailConfirmationStatus, ValidateCredentialsReply } from "@/wire/account";
import type { NewPanelReply, PanelReadyReply } from "@/wire/registration";
import type { Id, Reply } from "@/wire/reply";

/** Data about the new hub and its owner, as far as the registration has collected it. */
interface WizardData {
  panelSerialNumber: string;
  registerType: "new" | "existing";
  /** The account's email address. */
  userName: string;
  password: string;
  confirmPasword: string;
  /** The owner's full name. */
  name: string;
  phoneNumber: string;
  languageCode: Id;
  emailConfirmationStatus: EmailConfirmationStatus;
}

/**
 * Rules for the owner's account, from the server's reply to the check of the hub's serial number.
 */
type HubCheck = Pick<PanelReadyReply, "IsEmailConfirmationEnabled" | "Policy">;

export interface NewHub {
  panelId: Id;
  userName: string;
  password: string;
}

const english = 1;
const serialKey = "panelSerialNumber";
const sentKey = "sentSerialNumber";
const checkKey = "checkedHub";
const { Confirmed, ConfirmationNotRequired, NotConfirmed } = codes.emailConfirmationStatus;

/**
 * The answers count even after the session has ended, since a registered hub still needs its name.
 */
const registration = { outlivesSession: true };

/**
 * A lost answer isn't reported here, since the hub may have been registered all the same. The
 * caller checks that, and shows a message if it wasn't.
 */
const registerOptions = { ...registration, doNotThrowErrorIn: [undefined] };

/**
 * The registration of a hub that has no owner yet. Its data is deleted when the new owner has
 * logged in, or when the user goes back to the login screen. A reload keeps the hub's serial
 * number, but not the owner's data.
 */
class FtrManager {
  #data: Partial<WizardData> = {};
  #isBegun = false;
  #newHub: NewHub | undefined;
  #hubName = "";
  #check: HubCheck = {};
  #sendEulaEmail: boolean | undefined;

  start(): void {
    PubSubService.subscribe("loginService:setCredentials", () => this.clearData());
    // Restores the rules for the owner's account, so that a registration can go on after a reload.
    this.#takeCheck(JSON.parse(tabStorage.get(checkKey) ?? "{}"));
  }

  getFtrData = () => this.#data;

  addData(data: Omit<Partial<WizardData>, "panelSerialNumber">): void {
    this.#data = { ...data, panelSerialNumber: this.getSerial() };
  }

  clearFtrData(): void {
    this.#data = {};
    this.#sendEulaEmail = undefined;
  }

  clearData(): void {
    this.clearFtrData();
    this.#isBegun = false;
    this.#newHub = undefined;
    this.#hubName = "";
    this.setSerial();
    this.noteSent();
  }

  /** Called when a screen of the registration opens. */
  begin(): void {
    this.#isBegun = true;
  }

  /**
   * Whether there may be data of a registration. After a reload, only the serial number shows that.
   */
  isUnderWay = () => this.#isBegun || this.getSerial() !== "";

  /** Returns the serial number of the hub to be registered, or "" if none was accepted yet. */
  getSerial = () => tabStorage.get(serialKey) ?? "";

  /** Stores the serial number, or deletes it. Without one, the registration starts over. */
  setSerial(serial?: string): void {
    keep(serialKey, serial);
    keep(checkKey, serial && JSON.stringify(this.#check));
  }

  /**
   * Whether the registration of this hub was sent and not refused. It may have succeeded although
   * the answer got lost, for example by a reload.
   */
  wasSent = (serial: string) => tabStorage.get(sentKey) === serial;

  noteSent(serial?: string): void {
    keep(sentKey, serial);
  }

  /** Returns the address where the user starts again when a reload has lost a screen's data. */
  getRestart = () => (this.getSerial() ? "#ftrStepTwo" : "#login");

  getHubName = () => this.#hubName;

  setHubName(name: string): void {
    this.#hubName = name;
  }

  /**
   * Notes that the user wants the terms by email. The server sends them when the hub is registered.
   */
  setSendEulaEmailFlag(): void {
    this.#sendEulaEmail = true;
  }

  /** Whether the server wants new accounts to confirm their address. */
  isEmailConfirmationEnabled = () => this.#check.IsEmailConfirmationEnabled ?? false;

  /** Whether the screen about confirming the email address comes before the hub is set up. */
  mustConfirmEmail(): boolean {
    const { emailConfirmationStatus: status } = this.#data;
    return status === NotConfirmed || status === ConfirmationNotRequired;
  }

  /** Returns the hub that was just registered, with its owner's credentials for the first login. */
  getNewHub = () => this.#newHub;

  setNewHub(hub: NewHub): void {
    this.#newHub = hub;
  }

  async isPanelReadyforRegistation(serial: string): Promise<Outcome<PanelReadyReply>> {
    const outcome = await post("Panels/IsPanelReadyForRegistration", {
      panelSerialNumber: serial,
      methodToInvoke: "IsPanelReadyForRegistration",
    });
    if (outcome.kind === "reply") this.#takeCheck(outcome.reply);
    return outcome;
  }

  #takeCheck({ IsEmailConfirmationEnabled, Policy }: HubCheck): void {
    this.#check = { IsEmailConfirmationEnabled, Policy };
    setPasswordPolicy(Policy ?? {});
  }

  /**
   * Asks the server whether an existing account may own the hub, and whether its user still has to
   * confirm the email address or accept the terms.
   */
  async validateCredentials(): Promise<Outcome<ValidateCredentialsReply>> {
    const { userName = "", password = "" } = this.#data;
    const body = { userName, password, panelSerialNumber: this.getSerial() };
    const outcome = await post("Users/ValidateCredentials", body);
    if (outcome.kind === "reply") {
      const { emailConfirmationStatus = Confirmed, userName: name = "" } = outcome.reply;
      this.#data = { ...this.#data, emailConfirmationStatus, name };
    }
    return outcome;
  }

  addNewUserToNewPanel(languageCode = english): Promise<Outcome<NewPanelReply>> {
    const { name = "", phoneNumber = "", userName = "", password = "" } = this.#data;
    const body = {
      panelSerialNumber: this.getSerial(),
      name,
      phoneNumber,
      languageCode,
      userName,
      password,
      SendEulaEmail: this.#sendEulaEmail,
      methodToInvoke: "AddNewUserToNewPanel",
    } as const;
    return post("Panels/AddNewUserToNewPanel", body, registerOptions);
  }

  addExistingUserToNewPanel(): Promise<Outcome<NewPanelReply>> {
    const { userName = "", password = "" } = this.#data;
    const body = {
      userName,
      password,
      panelSerialNumber: this.getSerial(),
      SendEulaEmail: this.#sendEulaEmail,
      methodToInvoke: "AddExistingUserToNewPanel",
    } as const;
    return post("Panels/AddExistingUserToNewPanel", body, registerOptions);
  }

  /**
   * Sets the new hub's name and time zone. A lost answer isn't reported here, since the caller has
   * its own message for it: the hub is registered all the same. If the owner has left the
   * registration, no error is reported.
   */
  setPanelConfiguration(hub: NewHub, timeZoneId: Id, panelName: string): Promise<Outcome<Reply>> {
    const { panelId, userName, password } = hub;
    return post(
      "Panels/SetPanelData",
      {
        panelId,
        userName,
        password,
        timeZoneSettings: { timeZoneId },
        panelGeneralSettings: { panelName },
      },
      { ...registration, doNotThrowErrorIn: [undefined], doNotThrowError: hub !== this.#newHub },
    );
  }
}

function keep(key: string, text?: string): void {
  if (text) tabStorage.set(key, text);
  else tabStorage.remove(key);
}

export const ftrManager = forSession(new FtrManager());
