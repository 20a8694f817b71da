import { codes } from "@/codes";
import { sameId } from "@/lib/ids";
import { Draft } from "@/services/navigation/draft";
import { panelServicePackage } from "@/services/plan/panel_service_package";
import { type Role, roleIdOf } from "@/services/plan/roles";
import { forHub } from "@/services/session/lifetime";
import type { Id } from "@/wire/reply";
import type { NotificationSetting, UserRecord } from "@/wire/users";
import { builtInSettings, readNotificationText } from "./notification_settings";
import { userManager } from "./user_manager";
import type { UserChange } from "./user_requests";

/** The fields of a user while the form and its sub-screens edit them. */
export interface UserFields extends Partial<Omit<UserRecord, "roleId">> {
  roleId?: Role;
  /** Only for a new account. */
  password?: string;
  confirmPassword?: string;
  /** Replaces the user's own password. */
  newPassword?: string;
}

export type UserDraft = Draft<UserFields>;

/**
 * The id of a known user. For a user who is being added: whether the account is new or exists
 * already.
 */
type Subject = Id | "new" | "existing";

const isEnabled = (setting: "UserCanViewComfortVideo" | "UserCanAccessSmokeCannon") =>
  panelServicePackage.defaultToggleSetting(setting) === "enabled";

/** Holds the user that is being edited in the form and its sub-screens. */
class EditedUser {
  #draft: UserDraft | undefined;
  #subject: Subject | undefined;
  /**
   * E-mail address of the user who was added last. The screen that asks for its confirmation shows
   * it.
   */
  addedEmail: string | undefined;

  clearData(): void {
    this.#draft = undefined;
    this.addedEmail = undefined;
  }

  get draft(): UserDraft | undefined {
    return this.#draft;
  }

  /** Returns the present draft if it has unsaved edits of the same user, otherwise a new one. */
  begin(subject: Subject): UserDraft {
    if (this.#draft?.isChanged && sameId(this.#subject, subject)) {
      this.followPoll();
      return this.#draft;
    }
    this.#subject = subject;
    const user = userManager.getUser(subject);
    this.#draft = new Draft<UserFields>(user ? readUser(user) : {});
    if (!user) {
      this.#draft.change({
        canViewComfortVideo: isEnabled("UserCanViewComfortVideo"),
        canAccessSmokeCannon: isEnabled("UserCanAccessSmokeCannon"),
      });
    }
    return this.#draft;
  }

  /** Updates the draft with what polls have returned, except for the fields that were edited. */
  followPoll(): void {
    const user = this.#subject !== undefined && userManager.getUser(this.#subject);
    if (user) this.#draft?.follow(readUser(user));
  }
}

export const editedUser = forHub(new EditedUser());

/** Replaces missing texts with "". Otherwise an empty field would count as an edit. */
const readUser = (user: UserRecord): UserFields => ({
  ...user,
  name: user.name ?? "",
  email: user.email ?? "",
  phoneNumber: user.phoneNumber ?? "",
});

export const isMaster = ({ roleId }: UserFields): boolean =>
  roleIdOf(roleId) === codes.userRole.master;

export const isCurrentUser = ({ id }: UserFields): boolean =>
  sameId(id, userManager.getCurrentUser()?.id);

/**
 * Whether the user's level is known. Without it the user can't be saved, since every save sends the
 * level, too.
 */
export const hasLevel = <User extends UserFields>(
  user: User | undefined,
): user is User & { roleId: Role } => (user?.roleId ?? undefined) !== undefined;

/**
 * Returns the name of the user's level, or `undefined` if the level of a known user hasn't been
 * received. A new user begins as a standard user.
 */
export function levelText(user: UserFields): string | undefined {
  const isUnknown = user.id !== undefined && !hasLevel(user);
  return isUnknown ? undefined : panelServicePackage.getUserRoleNameByRoleId(user.roleId);
}

/** What a user may do. Masters may always see the videos, whatever is stored for them. */
export const rightsOf = (user: UserFields) => ({
  canViewComfortVideo: isMaster(user) || Boolean(user.canViewComfortVideo),
  canAccessSmokeCannon: Boolean(user.canAccessSmokeCannon),
});

/**
 * Returns what a user is notified about. The default depends on the service plan and the user's
 * level.
 */
export function getUserNotificationOptions(user: UserFields): NotificationSetting[] {
  if (user.userNotificationsSettings) return user.userNotificationsSettings.filter(Boolean);
  const text = isMaster(user)
    ? panelServicePackage.getDefaultMasterNotificationSettings()
    : panelServicePackage.getDefaultStandardNotificationSettings();
  return typeof text === "string" ? readNotificationText(text) : builtInSettings();
}

/**
 * Returns a user's change in the form of the request, with all fields, changed or not. Only the
 * users themselves may change their name, address, phone number and password. For another user
 * these are left out or "", which the server takes for no change. Returns `undefined` if the user's
 * level isn't known, since the request would remove it.
 */
export function describeChange(user: UserRecord, edits: UserFields): UserChange | undefined {
  const after: UserFields = { ...user, ...edits };
  if (!hasLevel(after)) return undefined;
  const { name, email, phoneNumber, newPassword } = isCurrentUser(user) ? after : {};
  const { canViewComfortVideo, canAccessSmokeCannon } = rightsOf(after);
  return {
    existingUserName: user.email,
    newName: name,
    newUserName: email ?? "",
    newPassword: newPassword ?? "",
    newPhoneNumber: phoneNumber ?? "",
    newUserRole: after.roleId,
    newLanguageCode: after.languageCode ?? 1,
    newPanelUserNotificationSettings: after.userNotificationsSettings,
    newCanViewComfortVideo: canViewComfortVideo,
    newCanAccessSmokeCannon: canAccessSmokeCannon,
  };
}
