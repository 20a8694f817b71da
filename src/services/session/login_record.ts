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
  /** Of a staff login. */
  accountId: string;
  /** Of a hub that a staff member resets. */
  hubSerialNumber: string;
  /** The user name that the last request carried. */
  dataUserName: string;
  responseData: PollingReply;
  panelId: Id;
  panelName: string;
  userReadTermsAndConditions: boolean;
  /** The hub chosen in the registration stays the current one. */
  doIIgnorePanelIdOverride: boolean;
}

const { errors, emailConfirmationStatus, userRole } = codes;

/** An address that a login takes. What follows it doesn't count. */
export const emailStart = /^[a-z\d._%+-]+@[a-z\d.-]+\.[a-z]{2,4}/i;

/** What somebody entered to log in, and what the server answered. */
class LoginRecord extends Model<LoginFields> {
  declare validationError: string[] | null;

  /** The terms and the address may have to be confirmed before there is a session. */
  getAccount(): Account {
    const { email: userName = "", password = "" } = this.attributes;
    return { userName, password };
  }

  getResponseData = () => this.get("responseData");
  getPanelId = () => this.get("panelId");

  /** Who logged in last, as the reply describes the hub's users. */
  getUser(): UserRecord | undefined {
    const name = this.get("dataUserName");
    return this.getResponseData()?.users?.find((user) => sameText(user?.email, name));
  }

  /** An offline hub's reply may tell nothing of its users; then the next login asks. */
  mustReadTerms(): boolean {
    return Boolean(this.getResponseData()?.users) && !this.get("userReadTermsAndConditions");
  }

  /** Staff answer for their addresses themselves. */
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

  /** Only the beginning must be an address: the server knows better than we do. */
  validateEmail(text: string): boolean {
    return emailStart.test(text);
  }
}

export const loginRecord = forHub(new LoginRecord());
