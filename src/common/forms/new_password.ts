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
  /** A condition of the screen, besides the password rules. */
  isAllowed?: (text: string) => boolean;
};

/**
 * A field for a new password. A mark shows whether the password is allowed, and a button shows the
 * rules.
 */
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

/**
 * Checks a new password and its repetition, and tells the user what is wrong. Returns the fields to
 * mark.
 */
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
