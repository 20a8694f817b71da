/*
 * Sends the requests that add, change and remove the hub's users. Both ways of adding a user go
 * through `add`, which hands the request to a shared `LostAddition` with a search in the list of
 * `userManager` by which the new user can be recognised. A removal marks the address in
 * `userManager` before its request and takes the mark back if the server refuses. None of these
 * functions changes the list of users itself.
 */
import { codes } from "@/codes";
import { sameText } from "@/lib/ids";
import { type Role, roleIdOf } from "@/services/plan/roles";
import { LostAddition, searchNew } from "@/services/requests/lost_addition";
import { type Outcome, post } from "@/services/requests/sync";
import {
  dataModel,
  hubAccountFields,
  numericHubAccountFields,
} from "@/services/session/data_model";
import { forHub } from "@/services/session/lifetime";
import type { Account, Id, Reply } from "@/wire/reply";
import type { NotificationSetting, UserRecord } from "@/wire/users";
import { writeNotificationText } from "./notification_settings";
import { userManager } from "./user_manager";

interface Rights {
  canViewComfortVideo: boolean;
  canAccessSmokeCannon: boolean;
}

interface ExistingUser extends Rights {
  existingUserName: string;
  userRole: Role;
  userNotificationsSettings?: NotificationSetting[];
}

/**
 * `email` is the address that the account signs in with, and `username` is sent as `name`. The
 * request's own `username` field is that of the signed-in account.
 */
interface NewUser extends Rights {
  email: string;
  password: string;
  /** The person's name. */
  username: string;
  phoneNumber: string;
  userRole: Role;
  languageCode: Id;
  newPanelUserNotificationSettings?: NotificationSetting[];
}

/**
 * `existingUserName` names the account to change, and the fields that begin with `new` hold its
 * values after the change. They are sent as a set, and only an empty or absent `newName` is left
 * out of the request.
 */
export interface UserChange extends Partial<Account> {
  existingUserName: string;
  newName?: string;
  newUserName: string;
  newPassword: string;
  newLanguageCode: Id;
  newUserRole: Role;
  newPanelUserNotificationSettings?: NotificationSetting[];
  newPhoneNumber: string;
  newCanViewComfortVideo: boolean;
  newCanAccessSmokeCannon: boolean;
  /** Like `userName` and `password`, only used where there is no session yet. */
  panelId?: Id;
}

/**
 * Sent for an account that exists already, since `ExistingUser` has no language.
 */
const english = 1;
const lostUser = forHub(new LostAddition<UserRecord>());

/** The server may store a text without the blanks around it. */
const isSameEntry = (stored: string | null | undefined, typed: string): boolean =>
  (stored ?? "").trim() === typed.trim();

/**
 * Builds the search for the new user and passes it on with the request. A record matches if its
 * address and role are those of the added user and `isSameAccount` agrees. Without that last
 * check, address and role are enough.
 */
function add<User extends { userRole: Role }>(
  user: User,
  address: string,
  send: () => Promise<Outcome<Reply>>,
  isSameAccount: (record: UserRecord) => boolean = () => true,
) {
  // Gets the getter and not the list, because `userManager` puts a new array in place of the old
  // one on a reset or a full poll. Both roles go through `roleIdOf`, so that they are compared in
  // the same form.
  const find = searchNew(
    userManager.getUsers,
    (record) =>
      sameText(record.email, address) &&
      roleIdOf(record.roleId) === roleIdOf(user.userRole) &&
      isSameAccount(record),
  );
  return lostUser.add(user, { find, duplicate: codes.errors.UserNameError, send });
}

/** Adds an account that exists already to the hub. */
export function addExistingUserToExistingPanel(user: ExistingUser) {
  // There is no further check of the account here, because an `ExistingUser` has neither a name
  // nor a phone number to compare.
  return add(user, user.existingUserName, () =>
    post(
      "Panels/AddExistingUserToExistingPanel",
      {
        existingUserName: user.existingUserName,
        userRole: roleIdOf(user.userRole),
        languageCode: english,
        panelUserNotificationSettings: writeNotificationText(user.userNotificationsSettings),
        canViewComfortVideo: user.canViewComfortVideo,
        canAccessSmokeCannon: user.canAccessSmokeCannon,
        ...numericHubAccountFields(),
      },
      { spinner: true },
    ),
  );
}

/** Creates an account and adds it to the hub. */
export function AddNewUserToExistingPanel(user: NewUser) {
  // Read once, before the request is built, so each call of `send` uses the same hub and account.
  // `userName` is renamed because the request spells this field `username`.
  const { userName: username, password, panelId } = numericHubAccountFields();
  // Compares these fields, too: after a lost answer, another user may have added the same e-mail
  // address, but with another name or phone number.
  const isSameAccount = ({ name, phoneNumber }: UserRecord) =>
    isSameEntry(name, user.username) && isSameEntry(phoneNumber, user.phoneNumber);
  const send = () =>
    post("Panels/AddNewUserToExistingPanel", {
      newUserName: user.email,
      newPassword: user.password,
      name: user.username,
      phoneNumber: user.phoneNumber,
      userRole: roleIdOf(user.userRole),
      languageCode: Number(user.languageCode),
      canViewComfortVideo: user.canViewComfortVideo,
      canAccessSmokeCannon: user.canAccessSmokeCannon,
      panelUserNotificationSettings: writeNotificationText(user.newPanelUserNotificationSettings),
      password,
      username,
      panelId,
    });
  return add(user, user.email, send, isSameAccount);
}

/**
 * Only sends the change and returns the outcome. The record in `userManager` stays as it is.
 */
export function editUserToExistingPanel(change: UserChange) {
  // The session's values come first, and each one falls back on its own to that of `change` if it
  // is empty or missing.
  const { username, password } = dataModel.session.attributes;
  const panelId = dataModel.session.get("panelId");
  return post("Panels/ModifyUser", {
    ...(change.newName && { newName: change.newName }),
    existingUserName: change.existingUserName,
    password: password || change.password || "",
    username: username || change.userName || "",
    newUserName: change.newUserName.toLowerCase(),
    newPassword: change.newPassword,
    newLanguageCode: Number(change.newLanguageCode),
    newUserRole: roleIdOf(change.newUserRole),
    newPanelUserNotificationSettings: writeNotificationText(
      change.newPanelUserNotificationSettings,
    ),
    newPhoneNumber: change.newPhoneNumber,
    newCanViewComfortVideo: change.newCanViewComfortVideo,
    newCanAccessSmokeCannon: change.newCanAccessSmokeCannon,
    panelId: Number(panelId || change.panelId),
  });
}

/**
 * Removes a user from the hub. The address can't be added again until the user is gone from the
 * list, or the server has refused the removal.
 */
export async function deleteUserFromPanel(email: string) {
  // Marked before the request, so that the address already counts as being removed while the
  // answer is awaited. A poll that arrives in the meantime clears the mark if the user is gone.
  userManager.setDeleteCandidUserId(email);
  const outcome = await post("Panels/RemoveUser", {
    ...hubAccountFields(),
    userNameToRemove: email,
    methodToInvoke: "deleteUser",
  });
  // Only a reply with another code than OK is a refusal. After any other failure the server may
  // still have removed the user, so the mark stays until `userManager` clears it.
  const isRefused = outcome.kind === "reply" && outcome.reply.Response !== codes.errors.OK;
  // Another removal may have been started during the wait. If the one for a@x is refused after b@x
  // was marked, the mark of b@x has to stay.
  if (isRefused && userManager.getDeleteCandidUserId() === email) {
    userManager.setDeleteCandidUserId(undefined);
  }
  return outcome;
}
