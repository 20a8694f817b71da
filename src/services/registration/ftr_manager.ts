import { PubSubService } from "@/base/bus";
import { codes } from "@/codes";
import { setPasswordPolicy } from "@/lib/input_validation";
import { tabStorage } from "@/platform/storage";
import { type Outcome, post } from "@/services/requests/sync";
import { forSession } from "@/services/session/lifetime";
import type { EmailConfirmationStatus, ValidateCredentialsReply } from "@/wire/account";
import type { NewPanelReply, PanelReadyReply } from "@/wire/registration";
import type { Id, Reply } from "@/wire/reply";

/** Whose account the new hub belongs to, as far as the screens have asked. */
interface WizardData {
  panelSerialNumber: string;
  registerType: "new" | "existing";
  /** The account's address. */
  userName: string;
  password: string;
  confirmPasword: string;
  /** The person's. */
  name: string;
  phoneNumber: string;
  languageCode: Id;
  emailConfirmationStatus: EmailConfirmationStatus;
}

/** What the check of a hub's serial number says about its owner's account. */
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

/** A hub that has its owner gets its name as well, whoever has logged in since. */
const registration = { outlivesSession: true };

/** The hub may have been registered all the same. Whoever sends it looks, and tells of a loss. */
const taking = { ...registration, doNotThrowErrorIn: [undefined] };

/**
 * The registration of a hub that nobody owns yet. What it learns stays in memory, and is forgotten when
 * the new owner has logged in, or when somebody has gone back to the login.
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
    // A registration goes on after a reload.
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

  /** One of its screens is open. */
  begin(): void {
    this.#isBegun = true;
  }

  /** There may be something to forget. A serial number outlasts a reload. */
  isUnderWay = () => this.#isBegun || this.getSerial() !== "";

  /** Of the hub that the server lets be registered. */
  getSerial = () => tabStorage.get(serialKey) ?? "";

  /** Without one the registration begins anew. */
  setSerial(serial?: string): void {
    keep(serialKey, serial);
    keep(checkKey, serial && JSON.stringify(this.#check));
  }

  /** Its registration was sent and not refused. Nobody may know, since a reload loses the answer, too. */
  wasSent = (serial: string) => tabStorage.get(sentKey) === serial;

  noteSent(serial?: string): void {
    keep(sentKey, serial);
  }

  /** Where a step begins anew that a reload has left without what it is about. */
  getRestart = () => (this.getSerial() ? "#ftrStepTwo" : "#login");

  getHubName = () => this.#hubName;

  setHubName(name: string): void {
    this.#hubName = name;
  }

  /** The terms go by mail once the account is there. */
  setSendEulaEmailFlag(): void {
    this.#sendEulaEmail = true;
  }

  /** Whether the server wants new accounts to confirm their address. */
  isEmailConfirmationEnabled = () => this.#check.IsEmailConfirmationEnabled ?? false;

  /** Whether the screen about the address comes before the hub is set up. */
  mustConfirmEmail(): boolean {
    const { emailConfirmationStatus: status } = this.#data;
    return status === NotConfirmed || status === ConfirmationNotRequired;
  }

  /** Who is to own the hub, and can log in to it. */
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

  /** Whether an account that exists may take the hub, and what it still has to do. */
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
    return post("Panels/AddNewUserToNewPanel", body, taking);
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
    return post("Panels/AddExistingUserToNewPanel", body, taking);
  }

  /**
   * Tells the user nothing of a lost request: the hub is registered all the same. When its owner has left
   * the registration, nobody is told anything.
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
