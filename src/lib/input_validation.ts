import { getText } from "@/i18n/manager";
import { showMessage } from "./messages";

/** The password rules of the account's server. */
interface PasswordPolicy {
  PasswordMinimumLength?: number;
  PasswordMaximumLength?: number;
  CharGroupsActive?: boolean;
}

let policy: PasswordPolicy | undefined;

export function setPasswordPolicy(newPolicy: PasswordPolicy): void {
  policy = newPolicy;
}

export function getPasswordPolicy(): PasswordPolicy | undefined {
  return policy;
}

const characterGroups = [/[0-9]/, /[A-Z]/, /[a-z]/, /[!#$%&()*,\-.?@^_~]/];

/** Checks a password against the policy. */
export function checkPassowrdStrength(text: string): boolean {
  const length = text.trim().length;
  if (length === 0 || length < (policy?.PasswordMinimumLength ?? 5)) return false;
  if (text.length > (policy?.PasswordMaximumLength ?? 20)) return false;
  if (!(policy?.CharGroupsActive ?? true)) return true;
  const groups = characterGroups.filter((group) => group.test(text)).length;
  // Letters of other alphabets belong to none of these groups. A password made of nothing but such
  // letters is accepted.
  return groups === 0 ? /\p{L}/u.test(text) : groups >= 3;
}

export function checkIfPasswordMatch(a: string, b: string): boolean {
  return a === b && a !== "";
}

export function checkEmail(text: string): boolean {
  return /^[\w-]+(\.[\w-]+)*@([\w-]+\.)*\w[\w-]{0,66}\.[a-z]{2,6}(\.[a-z]{2})?$/i.test(text);
}

export function checkPhoneNumber(text: string): boolean {
  const number = text.trim().replace("+", "").replaceAll("-", "").replace("(", "").replace(")", "");
  return /^(?=.{7,15}$)\d*\.?\d*$/.test(number);
}

export function checkEmergencyPhoneNumber(text: string): boolean {
  const trimmed = text.trim();
  const joined = trimmed.startsWith("-") ? trimmed : trimmed.replaceAll("-", "");
  return /^(?=.{8,16}$)\+?\d*\.?\d*$/.test(joined.replace("(", "").replace(")", ""));
}

const nameMaxLength = 51;

/** One more than the length of the longest name that is accepted. */
export function getNameMaxLength(): number {
  return nameMaxLength;
}

/** Checks a user's name. Unless `silent`, shows a message that says what is wrong with it. */
export function checkUserFullName(name: string, silent = false): boolean {
  const valid = name.length >= 3 && name.length < nameMaxLength;
  if (!valid && !silent) {
    showMessage({
      title: getText(["UserNameRequerd", "title"]),
      message: getText(["UserNameRequerd", "message"], { max: nameMaxLength }),
    });
  }
  return valid;
}
