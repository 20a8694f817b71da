/*
 * Adds, changes and removes the users of a hub and sets their access codes. A user is an
 * `Account`, which belongs to the cloud and can join several hubs, plus a member record in
 * `hub.members` with the role and rights on this hub. The handlers look up the account or member,
 * make their checks and then write; both ways of adding a user end in `join`.
 */
import { bool, int, just, optional, text } from "../checks";
import { type Account, confirmationSubject, notificationsOf } from "../cloud";
import { refuse, roles } from "../codes";
import { hubAccount, numericHubAccount, type Resident, request } from "../endpoint";
import type { Hub } from "../hub";
import { changePassword, sendMail } from "./account";

const adminAccount = { username: text, password: text, panelId: int };
const rights = {
  userRole: just(1, 2),
  languageCode: int,
  canViewComfortVideo: bool,
  canAccessSmokeCannon: bool,
  panelUserNotificationSettings: text,
};

interface NewUser {
  userRole: number;
  canViewComfortVideo: boolean;
  canAccessSmokeCannon: boolean;
  panelUserNotificationSettings: string;
}

/**
 * Limits by role id, for hubs whose plan has no entry under `name`.
 */
const limits: Record<number, { name: string; standard: number }> = {
  [roles.master]: { name: "MaxMasterUsers", standard: 2 },
  [roles.standard]: { name: "MaxStandardUsers", standard: 30 },
};

/**
 * The plan's own limit takes precedence over the standard one. With the standard limit of 2
 * masters, a hub with one has room and a hub with two is full. A role outside `limits` falls back
 * to 0 and counts as full at once, which keeps `ModifyUser` from assigning it.
 */
function isFull(hub: Hub, roleId: number) {
  const { name, standard } = limits[roleId] ?? { name: "", standard: 0 };
  const limit = Number(hub.plan.userRestrictedActions[name] ?? standard);
  return hub.members.filter((member) => member.roleId === roleId).length >= limit;
}

const findMember = (hub: Hub, email: string) =>
  hub.members.find((member) => member.account.email.toLowerCase() === email.toLowerCase());

/** Makes an account a user of the hub, with the rights that the request names. */
function join({ cloud, hub }: Resident, account: Account, body: NewUser) {
  cloud.addMember(hub, account, body.userRole === roles.master ? "master" : "standard", {
    canViewComfortVideo: body.canViewComfortVideo,
    canAccessSmokeCannon: body.canAccessSmokeCannon,
    notifications: notificationsOf(body.panelUserNotificationSettings),
  });
  hub.note(901, { user: account });
}

export const users = [
  request(
    "Panels/AddNewUserToExistingPanel",
    "hub",
    {
      ...adminAccount,
      ...rights,
      newUserName: text,
      newPassword: text,
      name: text,
      phoneNumber: text,
    },
    (body, context) => {
      if (context.cloud.findAccount(body.newUserName)) return refuse.UserNameError;
      // Checked before `addAccount`, so that a refusal leaves no account without a hub. A full
      // standard role gets the same code.
      if (isFull(context.hub, body.userRole)) return refuse.TooManyMasterUsers;
      const account = context.cloud.addAccount({
        email: body.newUserName,
        password: body.newPassword,
        name: body.name,
        phone: body.phoneNumber,
        languageCode: body.languageCode,
        emailConfirmation: 1,
      });
      sendMail(context.cloud, account.email, confirmationSubject);
      join(context, account, body);
    },
  ),
  request(
    "Panels/AddExistingUserToExistingPanel",
    "hub",
    { ...numericHubAccount, ...rights, existingUserName: text },
    (body, context) => {
      const account = context.cloud.findAccount(body.existingUserName);
      if (!account || findMember(context.hub, account.email)) return refuse.UserNameError;
      if (isFull(context.hub, body.userRole)) return refuse.TooManyMasterUsers;
      join(context, account, body);
    },
  ),
  request(
    "Panels/ModifyUser",
    "hub",
    {
      ...adminAccount,
      existingUserName: text,
      newName: optional(text),
      newUserName: text,
      newPassword: text,
      newLanguageCode: int,
      newUserRole: int,
      newPanelUserNotificationSettings: text,
      newPhoneNumber: text,
      newCanViewComfortVideo: bool,
      newCanAccessSmokeCannon: bool,
    },
    (body, { cloud, hub }) => {
      const member = findMember(hub, body.existingUserName);
      if (!member) return refuse.UserNameError;
      const { account } = member;
      const namesake = cloud.findAccount(body.newUserName);
      if (namesake && namesake !== account) return refuse.UserNameError;
      // Keeping the role takes no extra place, so members of a full hub can still be edited.
      if (body.newUserRole !== member.roleId && isFull(hub, body.newUserRole)) {
        return refuse.TooManyMasterUsers;
      }
      // An empty password means no change. This is the last step that can refuse, and it comes
      // before the other fields are written.
      const problem = body.newPassword && changePassword(account, body.newPassword);
      if (problem) return problem;
      if (body.newUserName && body.newUserName !== account.email.toLowerCase()) {
        account.email = body.newUserName;
        account.emailConfirmation = 1;
        sendMail(cloud, account.email, confirmationSubject);
      }
      // Name and phone keep their old values if the new ones are empty; the language is replaced
      // regardless. These account fields apply on all hubs of the user, those of `member` below on
      // this hub alone.
      account.name = body.newName || account.name;
      account.phone = body.newPhoneNumber || account.phone;
      account.languageCode = body.newLanguageCode;
      member.roleId = body.newUserRole;
      member.canViewComfortVideo = body.newCanViewComfortVideo;
      member.canAccessSmokeCannon = body.newCanAccessSmokeCannon;
      member.notifications = notificationsOf(body.newPanelUserNotificationSettings);
    },
  ),
  request(
    "Panels/RemoveUser",
    "hub",
    { ...hubAccount, userNameToRemove: text, methodToInvoke: just("deleteUser") },
    ({ userNameToRemove }, { hub }) => {
      const member = findMember(hub, userNameToRemove);
      if (!member) return refuse.UserNameError;
      // The membership goes, but the account stays in the cloud and can be added again.
      hub.members = hub.members.filter((each) => each !== member);
    },
  ),
  request(
    "users/SetQb7AccessCode",
    "command",
    { ...hubAccount, accessCode: text, userId: int },
    ({ accessCode, userId }, { hub }) => {
      const member = hub.members.find((each) => each.id === userId);
      if (!member) return refuse.UserNameError;
      // An empty code passes this test and skips the next one, so it clears the member's code, and
      // several members can be without one.
      if (/^0+$/.test(accessCode)) return refuse.Qb7AccessCodeOnlyZeros;
      // The member's own code is left out, so sending it again is accepted.
      const others = hub.members.filter((each) => each !== member);
      if (accessCode && others.some((each) => each.accessCode === accessCode)) {
        return refuse.AccessCodeExists;
      }
      member.accessCode = accessCode;
    },
  ),
];
