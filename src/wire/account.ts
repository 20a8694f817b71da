import type { Account, HubAccount, Id, NumericHubAccount, Reply } from "./reply";

export interface PasswordPolicy {
  PasswordMinimumLength: number;
  PasswordMaximumLength: number;
  /**
   * Whether a password needs three of these: a digit, a capital letter, a small letter, a special
   * character.
   */
  CharGroupsActive: boolean;
}

interface PasswordPolicyReply extends Reply {
  Policy: PasswordPolicy;
}

/** Mail text with "{0}" for the person's name and "{1}" for the end of the reset link. */
export interface ResetEmailBody {
  email: string;
  emailDisplayName: string;
  subject: string;
  body: string;
}

/** 0 confirmed, 1 not confirmed, 2 not required. */
export type EmailConfirmationStatus = number;

export interface EmailConfirmationReply extends Reply {
  emailConfirmationStatus?: EmailConfirmationStatus;
}

export interface ValidateCredentialsReply extends EmailConfirmationReply {
  userReadTermsAndConditions?: boolean;
  /** The person's name. */
  userName?: string;
}

export interface EulaSection {
  /** 0 terms, 1 last update (`summary` is a date), 2 privacy, 3 to 8 further sections. */
  type: number;
  title: string;
  summary: string;
  url: string;
}

interface EulaReply extends Reply {
  eulaSections?: EulaSection[];
}

type EulaBody = { userData: NumericHubAccount } | { panelData: { panelSerial: string } };

export type ConfirmationEmailBody =
  | { userData: Account }
  | { userPanelData: HubAccount & { userEmail: string } }
  | {
      panelData: {
        panelSerial: string;
        userEmail: string;
        /** The person's name. */
        userName: string;
        languageCode: string;
      };
    };

interface StaffBody {
  Email: string;
  Password: string;
  PanelId: Id;
  MobileGroupToken: string;
}

/** The hub account that the staff member logs in with. */
export interface StaffReply extends Reply {
  ZolUserName?: string;
  ZolPassword?: string;
}

export interface AccountRequests {
  "Policies/GetPasswordPolicy": { body: { userName: string }; reply: PasswordPolicyReply };
  "Users/ChangePassword": { body: Account & { newPassword: string }; reply: Reply };
  "Users/SendResetEmail": { body: ResetEmailBody; reply: Reply };
  "Users/ValidateCredentials": {
    body: Account & { panelSerialNumber: string };
    reply: ValidateCredentialsReply;
  };
  "Panels/GetEula": { body: EulaBody; reply: EulaReply };
  "Users/AcceptEula": { body: HubAccount; reply: Reply };
  "Users/SendEulaEmail": { body: NumericHubAccount; reply: Reply };
  "Users/SendConfirmationEmail": { body: ConfirmationEmailBody; reply: Reply };
  "Users/IsUserEmailConfirmed": {
    body: { userEmail: string; panelSerialNumber: string };
    reply: EmailConfirmationReply;
  };
  "VendorStaff/ValidateUser": { body: StaffBody; reply: StaffReply };
  "VendorStaff/Logout": { body: StaffBody; reply: Reply };
  "VendorStaff/SendResetEmail": {
    body: ResetEmailBody & { MobileGroupToken: string };
    reply: Reply;
  };
  "VendorStaff/ResetPanelToFactory": {
    body: { Email: string; Password: string; SerialNumber: string; MobileGroupToken: string };
    reply: Reply;
  };
}
