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

/** A user as the form and its further screens fill it in. */
export interface UserFields extends Partial<Omit<UserRecord, "roleId">> {
  roleId?: Role;
  /** Of a new account. */
  password?: string;
  confirmPassword?: string;
  /** Replaces the user's own password. */
  newPassword?: string;
}

export type UserDraft = Draft<UserFields>;

/** A user's id, or somebody to be added: with a new account, or with one that exists. */
type Subject = Id | "new" | "existing";

const isEnabled = (setting: "UserCanViewComfortVideo" | "UserCanAccessSmokeCannon") =>
  panelServicePackage.defaultToggleSetting(setting) === "enabled";

/** The user that the form and its further screens are about. */
class EditedUser {
  #draft: UserDraft | undefined;
  #subject: Subject | undefined;
  /** Address of the user who was added last, for the screen that has it confirmed. */
  addedEmail: string | undefined;

  clearData(): void {
    this.#draft = undefined;
    this.addedEmail = undefined;
  }

  get draft(): UserDraft | undefined {
    return this.#draft;
  }

  /** Goes on with the edits of this user; without any the draft is a fresh one. */
  begin(subject: Subject): UserDraft {
    if (this.#draft?.isChanged && sameId(this.#subject, subject)) return this.#draft;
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

  /** Takes over what polls have changed meanwhile, but for the fields that are edited. */
  followPoll(): void {
    const user = this.#subject !== undefined && userManager.getUser(this.#subject);
    if (user) this.#draft?.follow(readUser(user));
  }
}

export const editedUser = forHub(new EditedUser());

/** An empty field is no edit where the server has nothing. */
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

/** A save sends the level, too: who has none that we know can't be saved. */
export const hasLevel = <User extends UserFields>(
  user: User | undefined,
): user is User & { roleId: Role } => (user?.roleId ?? undefined) !== undefined;

/** Nothing for somebody whose level no poll has told. Who is new begins as a standard user. */
export function levelText(user: UserFields): string | undefined {
  const isUnknown = user.id !== undefined && !hasLevel(user);
  return isUnknown ? undefined : panelServicePackage.getUserRoleNameByRoleId(user.roleId);
}

/** Masters see the videos whatever their switch says. */
export const rightsOf = (user: UserFields) => ({
  canViewComfortVideo: isMaster(user) || Boolean(user.canViewComfortVideo),
  canAccessSmokeCannon: Boolean(user.canAccessSmokeCannon),
});

/** What a user is told of, by default as the plan has it for their level. */
export function getUserNotificationOptions(user: UserFields): NotificationSetting[] {
  if (user.userNotificationsSettings) return user.userNotificationsSettings.filter(Boolean);
  const text = isMaster(user)
    ? panelServicePackage.getDefaultMasterNotificationSettings()
    : panelServicePackage.getDefaultStandardNotificationSettings();
  return text === undefined ? builtInSettings() : readNotificationText(text);
}

/**
 * A user's change as it is sent: as a whole, but for what only its owner may change, which "" leaves as
 * it is. Undefined where that would take away a level that we don't know.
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
