/*
 * Builds the table that says how each refusal is answered when a user is saved. An entry is either
 * the content of a message or a function that acts or returns such content. The texts and the
 * password limits are read when the table is built, so a table that is kept doesn't follow later
 * changes of the policy.
 */
import { findText, getText, texts } from "@/i18n/manager";
import { getPasswordPolicy } from "@/lib/input_validation";
import type { Here } from "@/lib/screen_router";
import { displayFeaturesLimitationsMessage } from "@/services/plan/limitation_popups";
import type { RefusalTable } from "@/services/requests/refusal_table";

/** The messages for refusals in all forms that add or change a user. */
export function userRefusals({ goTo }: Pick<Here, "goTo">): RefusalTable {
  const { AddNewUser, AddNewUserError, PasswordPolicyStrengthMessage, PasswordUsed } = texts;
  // Each limit has its own default: without a policy they are 5 and 20, and a policy with just a
  // minimum of 8 gives 8 and 20.
  const { PasswordMinimumLength: min = 5, PasswordMaximumLength: max = 20 } =
    getPasswordPolicy() ?? {};
  return {
    TooManyMasterUsers: { ...AddNewUser, button: texts.popupClose },
    UserNameError: {
      title: AddNewUserError.title,
      message: texts.users.UserNameError,
      button: texts.popupClose,
    },
    NewPasswordInvalidByHistory: { ...PasswordUsed, button: texts.popupClose },
    NewPasswordInvalidByPolicy: {
      title: PasswordPolicyStrengthMessage.title,
      message: getText(["PasswordPolicyStrengthMessage", "message"], { min, max }),
    },
    AccessDenied: {
      title: texts.popupErrorTitle,
      message: texts.errors.AccessDenied,
      button: texts.popupClose,
    },
    InsufficientMemory: texts.maximumReached,
    ActionInvalidByServicePackage: () => {
      displayFeaturesLimitationsMessage();
    },
    EmailNotConfirmed: () => {
      goTo("#emailConfirmation");
    },
    other: ({ ResponseDescription = "" }) => {
      // The error's name serves as the key of its text. If no text is found, no message is built.
      const message = findText(["errors", ResponseDescription]);
      return message && { title: AddNewUserError.title, message, button: texts.popupClose };
    },
  };
}
