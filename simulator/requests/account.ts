/*
 * Answers requests about passwords, credentials, terms of use and confirmation mails, and those of
 * vendor staff. Each handler gets the checked body and a context with the cloud and, where the
 * request needs one, the account. It returns a code from `refuse`, the fields of a reply, or
 * nothing if there is nothing to tell. Mails don't leave the simulator: they are collected in
 * `cloud.mails`.
 */
import type { PasswordPolicy } from "../../src/wire/account";
import { either, record, text } from "../checks";
import { type Account, type Cloud, confirmationSubject } from "../cloud";
import { refuse } from "../codes";
import { account, hubAccount, numericHubAccount, request } from "../endpoint";

/**
 * `Policies/GetPasswordPolicy` sends this object and `changePassword` reads its lengths from it,
 * so a new length takes effect in both places.
 */
export const passwordPolicy: PasswordPolicy = {
  PasswordMinimumLength: 8,
  PasswordMaximumLength: 20,
  CharGroupsActive: true,
};

/**
 * The last group is whatever the others leave over, so a space or a letter such as "é" counts as a
 * special character.
 */
const groups = [/[a-z]/, /[A-Z]/, /\d/, /[^a-zA-Z\d]/];

/** Sets a new password, or returns the code that refuses it. */
export function changePassword(account: Account, password: string) {
  const { PasswordMinimumLength, PasswordMaximumLength } = passwordPolicy;
  const isLongEnough = password.length >= PasswordMinimumLength;
  // Three of the four groups are enough: "Simulator1" has upper case, lower case and a digit,
  // while "simulator1" has only two groups and is refused.
  const isMixed = groups.filter((group) => group.test(password)).length >= 3;
  if (!isLongEnough || password.length > PasswordMaximumLength || !isMixed) {
    return refuse.NewPasswordInvalidByPolicy;
  }
  // The current password isn't in the history yet, so it is compared separately. Without it, an
  // account could set the same password again.
  if ([account.password, ...account.formerPasswords].includes(password)) {
    return refuse.NewPasswordInvalidByHistory;
  }
  // This has to come before the assignment, which overwrites `account.password`. Otherwise the new
  // password would land in the history and the old one would be lost.
  account.formerPasswords.push(account.password);
  // Also ends the expiry, so that `Users/ValidateCredentials` no longer answers with
  // `PasswordExpired`.
  Object.assign(account, { password, passwordExpired: false });
}

/**
 * Both reset requests, for users and for vendor staff, bring their own subject and body, with
 * placeholders that `sendReset` fills in.
 */
const resetMail = { email: text, emailDisplayName: text, subject: text, body: text };

/**
 * Without a body, the mail is kept with an empty text.
 */
export function sendMail(cloud: Cloud, to: string, subject: string, body = "") {
  cloud.mails.push({ to, subject, body });
}

/**
 * An undefined `name` means that the caller found nobody with this address. Then no mail is
 * written.
 */
function sendReset(cloud: Cloud, to: string, subject: string, body: string, name?: string) {
  if (name === undefined) return refuse.ResetEmailNotSent;
  // Replaces just the first "{0}" and the first "{1}". "Hello {0}: {1}" becomes "Hello Dana:
  // simulated-reset" for the name Dana.
  sendMail(cloud, to, subject, body.replace("{0}", name).replace("{1}", "simulated-reset"));
}

const staffAccount = { Email: text, Password: text, PanelId: text, MobileGroupToken: text };

/**
 * Both values must match exactly, including upper and lower case. The result doesn't tell which
 * one was wrong, so callers answer `WrongPassword` for either.
 */
function findStaff(cloud: Cloud, email: string, password: string) {
  return cloud.staff.find((person) => person.email === email && person.password === password);
}

/**
 * The position of a title is also the `type` of its section. Index 1 gets a date as its summary,
 * so the order matters.
 */
const eulaTitles = ["Terms of use", "Last update", "Privacy", "Your data"];

export const accounts = [
  request("Policies/GetPasswordPolicy", "open", { userName: text }, () => ({
    Policy: passwordPolicy,
  })),
  request(
    "Users/ChangePassword",
    "account",
    { ...account, newPassword: text },
    ({ newPassword }, { account }) => changePassword(account, newPassword),
  ),
  request("Users/SendResetEmail", "open", resetMail, ({ email, subject, body }, { cloud }) =>
    sendReset(cloud, email, subject, body, cloud.findAccount(email)?.name),
  ),
  request(
    "Users/ValidateCredentials",
    "account",
    { ...account, panelSerialNumber: text },
    (_, { account }) => ({
      emailConfirmationStatus: account.emailConfirmation,
      userReadTermsAndConditions: account.readTerms,
      userName: account.name,
      ...(account.passwordExpired && { Response: refuse.PasswordExpired }),
    }),
  ),
  request(
    "Panels/GetEula",
    "open",
    either(
      record({ userData: record(numericHubAccount) }),
      record({ panelData: record({ panelSerial: text }) }),
    ),
    () => ({
      eulaSections: eulaTitles.map((title, type) => ({
        type,
        title,
        summary: type === 1 ? "2026-01-01" : `${title}: invented for the simulator.`,
        url: `https://provider.example/legal/${type}`,
      })),
    }),
  ),
  request("Users/AcceptEula", "hub", hubAccount, (_, { account }) => {
    // Belongs to the account, not to the hub, so it holds for each hub that the account is a
    // member of. Polls report it in the user's record.
    account.readTerms = true;
  }),
  request("Users/SendEulaEmail", "hub", numericHubAccount, (_, { cloud, account }) => {
    // Here 1 stands for an address that isn't confirmed yet. `Users/IsUserEmailConfirmed` uses the
    // same values, with 0 for a confirmed one.
    if (account.emailConfirmation === 1) return refuse.EmailNotConfirmed;
    sendMail(cloud, account.email, "Terms of use");
  }),
  request(
    "Users/SendConfirmationEmail",
    "open",
    either(
      record({ userData: record(account) }),
      record({ userPanelData: record({ ...hubAccount, userEmail: text }) }),
      record({
        panelData: record({
          panelSerial: text,
          userEmail: text,
          userName: text,
          languageCode: text,
        }),
      }),
    ),
    (body, { cloud }) => {
      // The body has one of three shapes, told apart by their outer key. In the first one the user
      // name serves as the mail address.
      const to =
        "userData" in body
          ? body.userData.userName
          : "userPanelData" in body
            ? body.userPanelData.userEmail
            : body.panelData.userEmail;
      // The mail is written whether or not an account has this address.
      sendMail(cloud, to, confirmationSubject);
    },
  ),
  request(
    "Users/IsUserEmailConfirmed",
    "open",
    { userEmail: text, panelSerialNumber: text },
    ({ userEmail }, { cloud }) => ({
      ...(cloud.findAccount(userEmail) && { Response: refuse.UserNameError }),
      emailConfirmationStatus: cloud.confirmedAddresses.has(userEmail.toLowerCase()) ? 0 : 1,
    }),
  ),

  request("VendorStaff/ValidateUser", "open", staffAccount, (body, { cloud }) => {
    // The credentials are checked before the hub is looked up, so a wrong password gets the same
    // answer for existing and unknown hubs.
    const person = findStaff(cloud, body.Email, body.Password);
    if (!person) return refuse.WrongPassword;
    const hub = cloud.findHub(body.PanelId);
    if (!hub) return refuse.PanelNotExist;
    // Staff reach a hub through their linked `hubAccount`. It must be the same object as a
    // member's account, since a copy with equal fields wouldn't match.
    if (!hub.members.some((member) => member.account === person.hubAccount)) {
      return refuse.PanelNotInProfessionalPackage;
    }
    // The reply contains the login of the linked account, not the one that the staff person has
    // just sent.
    const { email, password } = person.hubAccount;
    return { ZolUserName: email, ZolPassword: password };
  }),
  request("VendorStaff/Logout", "open", staffAccount, () => undefined),
  request(
    "VendorStaff/SendResetEmail",
    "open",
    { ...resetMail, MobileGroupToken: text },
    ({ email, subject, body }, { cloud }) => {
      // The mail goes to the staff person's address but greets them by the name of the linked
      // account. An unknown address leaves the name undefined, which `sendReset` refuses.
      const person = cloud.staff.find((each) => each.email === email);
      return sendReset(cloud, email, subject, body, person?.hubAccount.name);
    },
  ),
  request(
    "VendorStaff/ResetPanelToFactory",
    "open",
    { Email: text, Password: text, SerialNumber: text, MobileGroupToken: text },
    ({ Email, Password, SerialNumber }, { cloud }) => {
      if (!findStaff(cloud, Email, Password)) return refuse.WrongPassword;
      // This request identifies the hub by its serial number, unlike `VendorStaff/ValidateUser`,
      // which passes a `PanelId`.
      const hub = cloud.hubs.find((each) => each.serialNumber === SerialNumber);
      if (!hub) return refuse.PanelNotExist;
      cloud.hubs = cloud.hubs.filter((each) => each !== hub);
      // The serial number moves from the hubs to the free ones. `callRepeater` looks through both
      // lists, so it still recognizes the number as that of a hub.
      cloud.freeSerials.push(SerialNumber);
    },
  ),
];
