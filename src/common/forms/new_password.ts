import { html } from "lit-html";
import { iconButton, type PasswordOptions, passwordField } from "@/common/templates";
import { getText } from "@/i18n/manager";
import {
  checkIfPasswordMatch,
  checkPassowrdStrength,
  getPasswordPolicy,
} from "@/lib/input_validation";
import { showMessage } from "@/lib/messages";

type NewPasswordOptions = Omit<PasswordOptions, "action"> & {
  /** What the screen asks for besides the policy. */
  isAllowed?: (text: string) => boolean;
};

/** A password to be chosen: a mark shows while it is good, and a button tells the rules. */
export function newPasswordField(options: NewPasswordOptions) {
  const { isAllowed = () => true, ...fieldOptions } = options;
  const isGood = (value: string) => checkPassowrdStrength(value) && isAllowed(value);
  const mark = ({ target }: Event) => {
    const { value, parentElement } = target as HTMLInputElement;
    parentElement?.querySelector(".password-mark")?.toggleAttribute("hidden", !isGood(value));
  };
  return html`<div class="new-password" @input=${mark}>
    ${passwordField({
      autocomplete: "new-password",
      hint: describePolicy(),
      ...fieldOptions,
      action: html`<span class="password-mark" role="status" ?hidden=${!isGood(options.value ?? "")}
          >OK</span>
        ${iconButton("info", getText(["PasswordPolicyStrengthMessage", "title"]), {
          onTap: showPasswordPolicy,
        })}`,
    })}
  </div>`;
}

function describePolicy(): string {
  const { PasswordMinimumLength: min = 5, PasswordMaximumLength: max = 20 } =
    getPasswordPolicy() ?? {};
  return getText(["PasswordPolicyStrengthMessage", "message"], { min, max });
}

export function showPasswordPolicy(): void {
  const title = getText(["PasswordPolicyStrengthMessage", "title"]);
  showMessage({ title, message: describePolicy() });
}

/** Says what is wrong with a new password or its repetition. Gives the fields to mark, if any. */
export function findPasswordFaults(
  newPassword: string,
  confirmPassword: string,
  title = getText("popupErrorTitle"),
): ("newPassword" | "confirmPassword")[] {
  if (!checkPassowrdStrength(newPassword)) {
    showPasswordPolicy();
    return ["newPassword"];
  }
  if (!checkIfPasswordMatch(newPassword, confirmPassword)) {
    showMessage({ title, message: getText(["errors", "ConfirmPasswordNoMatch"]) });
    return ["newPassword", "confirmPassword"];
  }
  return [];
}
