import { getText } from "@/i18n/manager";
import { setPasswordPolicy } from "@/lib/input_validation";
import { explain } from "@/services/requests/explanations";
import { post } from "@/services/requests/sync";
import { accountFields, dataModel } from "@/services/session/data_model";

/**
 * Loads the account's rules for new passwords, so that the forms can check what the user enters.
 * Also works after a session has ended because the password expired. Returns whether the server has
 * answered.
 */
export async function loadPasswordPolicy(): Promise<boolean> {
  const { username, old_username } = dataModel.session.attributes;
  const userName = username || old_username || "";
  const outcome = await post("Policies/GetPasswordPolicy", { userName });
  if (outcome.kind !== "reply") return false;
  if (outcome.reply.Policy) setPasswordPolicy(outcome.reply.Policy);
  return true;
}

export function changePassword(newPassword: string) {
  const { userName, password } = accountFields();
  return changePasswordForUser(userName, password, newPassword);
}

export async function changePasswordForUser(
  userName: string,
  password: string,
  newPassword: string,
) {
  const outcome = await post("Users/ChangePassword", { userName, password, newPassword });
  if (
    outcome.kind === "reply" &&
    outcome.reply.ResponseDescription === "NewPasswordInvalidByHistory"
  ) {
    explain(outcome, {
      title: getText(["PasswordUsed", "title"]),
      message: getText(["PasswordUsed", "message"]),
      button: getText("popupClose"),
    });
  }
  return outcome;
}
