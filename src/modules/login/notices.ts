import { codes } from "@/codes";
import type { PlainFirstTextKey } from "@/i18n/text_types";

const fieldNames = ["email", "password", "accountId", "hubSerialNumber"] as const;
export type FieldName = (typeof fieldNames)[number];
export type Entries = Record<FieldName, string>;

/** What the login screen's banner says, and which fields it is about. */
export interface Notice {
  text: PlainFirstTextKey;
  fields?: readonly FieldName[];
  isGood?: boolean;
}

/** Messages about wrong entries, by the names that `loginRecord` returns for them. */
export const entryNotices = {
  emailEmpty: { text: "loginMsgEmailEmpty", fields: ["email"] },
  email: { text: "loginMsgEmailFormat", fields: ["email"] },
  passwordEmpty: { text: "loginMsgPwdEmpty", fields: ["password"] },
  accountIdEmpty: { text: "loginMsgAccountEmpty", fields: ["accountId"] },
  hubSerialNumberEmpty: { text: "loginMsgHubSerialNumberEmpty", fields: ["hubSerialNumber"] },
} satisfies Record<string, Notice>;

export const wrongLogin: Notice = { text: "loginMsgUserOrPwd", fields: ["email", "password"] };
export const wrongStaffLogin: Notice = { text: "loginMsgUserOrPwdOrAccount", fields: fieldNames };

const { errors } = codes;

/**
 * Messages for the codes with which the server refuses a login. The two codes without one open a
 * popup that says what to do.
 */
export const refusals: readonly [code: number, notice?: Notice][] = [
  [errors.WrongPassword, wrongLogin],
  [errors.ArgumentsParsingFailure, wrongLogin],
  [errors.NoAssociatedPanel, { text: "loginNoAssociatedPanel" }],
  [errors.Lockout, { text: "loginLockout" }],
  [errors.ServiceSuspended, { text: "loginSuspended" }],
  [errors.InstallerUserNotInitialized, wrongStaffLogin],
  [errors.GuardUserNotInitialized, wrongStaffLogin],
  [errors.PanelNotInProfessionalPackage, wrongStaffLogin],
  [
    errors.InPanelInstallationMode,
    { text: ["installationTool", "toasts", "installationInProgress"] },
  ],
  [errors.PasswordExpired],
  [errors.AppIsOutdated],
];
