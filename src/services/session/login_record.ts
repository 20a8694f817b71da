import { Model } from "@/base/model";
import { codes } from "@/codes";
import { sameText } from "@/lib/ids";
import type { PollingReply } from "@/wire/polling";
import type { Account, Id } from "@/wire/reply";
import type { UserRecord } from "@/wire/users";
import { forHub } from "./lifetime";
import { staffService } from "./serviceprovider_staff_service";

interface LoginFields {
  email: string;
  password: string;
  /** The id of the hub that a staff member logs in to. */
  accountId: string;
  /** The serial number of the hub that a staff member resets. */
  hubSerialNumber: string;
  /** The user name that the last request carried. */
  dataUserName: string;
  responseData: PollingReply;
  panelId: Id;
  panelName: string;
  userReadTermsAndConditions: boolean;
  /**
   * Whether the hub that was just registered stays the current one, whatever the login's reply
   * says.
   */
  doIIgnorePanelIdOverride: boolean;
}

const { errors, emailConfirmationStatus, userRole } = codes;

/** Matches an email address at the beginning of a text. What follows it isn't checked. */
export const emailStart = /^[a-z\d._%+-]+@[a-z\d.-]+\.[a-z]{2,4}/i;

/** What the user entered to log in, and the server's reply. */
class LoginRecord extends Model<LoginFields> {
  declare validationError: string[] | null;

  /**
   * Returns the credentials of the login. Requests about the terms and the email address need them
   * before there is a session.
   */
  getAccount(): Account {
    const { email: userName = "", password = "" } = this.attributes;
    return { userName, password };
  }

  getResponseData = () => this.get("responseData");
  getPanelId = () => this.get("panelId");

  /** Returns the user who logged in last, from the list of the hub's users in the reply. */
  getUser(): UserRecord | undefined {
    const name = this.get("dataUserName");
    return this.getResponseData()?.users?.find((user) => sameText(user?.email, name));
  }

  /**
   * Whether the user still has to accept the terms. An offline hub's reply may lack its users. Then
   * the user is asked at the next login.
   */
  mustReadTerms(): boolean {
    return Boolean(this.getResponseData()?.users) && !this.get("userReadTermsAndConditions");
  }

  /** Whether the user still has to confirm the email address. Staff never have to. */
  mustConfirmEmail(): boolean {
    const user = this.getUser();
    const isStaff = user?.roleId === userRole.guard || user?.roleId === userRole.installer;
    const isOpen =
      this.getResponseData()?.Response === errors.EmailNotConfirmed ||
      user?.emailConfirmationStatus === emailConfirmationStatus.NotConfirmed ||
      user?.emailConfirmationStatus === emailConfirmationStatus.ConfirmationNotRequired;
    return isOpen && !isStaff;
  }

  validateCredentials(email: string, password: string): boolean {
    return this.#setValid({ email, password });
  }

  validateCredentialsIfStaff(email: string, password: string, accountId: string): boolean {
    return this.#setValid({ email, password, accountId });
  }

  validateCredentialsIfResetPanel(
    email: string,
    password: string,
    hubSerialNumber: string,
  ): boolean {
    return this.#setValid({ email, password, hubSerialNumber });
  }

  #setValid(fields: Partial<LoginFields>): boolean {
    const isValid = Boolean(this.set(fields, { validate: true }));
    if (isValid) this.validationError = null;
    return isValid;
  }

  override validate(fields: Partial<LoginFields>): string[] | undefined {
    const { email = "", password, accountId, hubSerialNumber } = fields;
    const problems: string[] = [];
    if (!email) problems.push("emailEmpty");
    else if (!this.validateEmail(email)) problems.push("email");
    if (!password) problems.push("passwordEmpty");
    if (staffService.getIfStaffMode()) {
      if (staffService.getIfResetPanelMode()) {
        if (!hubSerialNumber) problems.push("hubSerialNumberEmpty");
      } else if (!accountId) problems.push("accountIdEmpty");
    }
    return problems.length ? problems : undefined;
  }

  /** Checks only that the text begins with an email address. The server decides about the rest. */
  validateEmail(text: string): boolean {
    return emailStart.test(text);
  }
}

export const loginRecord = forHub(new LoginRecord());
