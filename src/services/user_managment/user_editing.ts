import { codes } from "@/services/codes";
import { panelServicePackage, type Role, roleIdOf } from "@/services/panel_service_package";
import type { Id } from "@/wire/reply";
import type { NotificationSetting, UserRecord } from "@/wire/users";
import {
  builtInSettings,
  readNotificationText,
  writeNotificationText,
} from "./notification_settings";
import { UserRequests } from "./user_requests";

/** The user being added or edited, as the form and its further screens fill it in. */
export interface EditRecord extends Partial<Omit<UserRecord, "roleId" | "languageCode">> {
  roleId?: Role;
  languageCode?: Id;
  /** The edited user's address before any change. */
  existingUserName?: string;
  Password?: string;
  ConfirmPassword?: string;
  newPassword?: string;
  /** Address and default of an account that exists already. */
  userName?: string;
  comfortVideo?: boolean;
}

/** What the screens of one edit, and those of the languages, leave for each other. */
export abstract class UserEditing extends UserRequests {
  #editRecord: EditRecord = {};
  #isDirty = false;
  #hasChangedNotifications = false;
  #notificationLanguage: Id | undefined;
  #appLanguage: string | undefined;
  #isNotificationLanguageChanged = false;
  #isAppLanguageChanged = false;

  abstract getUser(id: Id): UserRecord | undefined;

  getTmpUserData = () => this.#editRecord;

  /** Begins an edit; one that is under way goes on. */
  createTmpUserForChanges(id: Id): void {
    if (this.#editRecord.id !== undefined) return;
    this.#editRecord = structuredClone(this.getUser(id)) ?? {};
  }

  setTempDataForUser(_id: Id | undefined, fields: EditRecord): void {
    Object.assign(this.#editRecord, fields);
  }

  clearTmpUserData(): void {
    this.#isDirty = false;
    this.#editRecord = {};
  }

  setDirty(isDirty = true): void {
    this.#isDirty = isDirty;
  }

  isDirty = () => this.#isDirty;

  /** Whether the edited user's notifications were chosen in this edit. */
  setIfChangeNotificationOption(hasChanged: boolean): void {
    this.#hasChangedNotifications = hasChanged;
  }

  getIfChangeNotificationOption = () => this.#hasChangedNotifications;

  /** What the edited user is told of, by default as the plan has it for their level. */
  getUserNotificationOptions(): NotificationSetting[] {
    const { userNotificationsSettings, roleId } = this.#editRecord;
    if (userNotificationsSettings) return userNotificationsSettings;
    const text =
      roleIdOf(roleId) === codes.userRole.master
        ? panelServicePackage.getDefaultMasterNotificationSettings()
        : panelServicePackage.getDefaultStandardNotificationSettings();
    return text === undefined ? builtInSettings() : readNotificationText(text);
  }

  transformUserNotificationSettingsToServer = writeNotificationText;

  setNotificationLanguage(code: Id): void {
    this.#notificationLanguage = code;
  }

  getNotificationLanguage = () => this.#notificationLanguage ?? this.#editRecord.languageCode;

  setIsChangeNotificationLanguage(isChanged: boolean): void {
    this.#isNotificationLanguageChanged = isChanged;
  }

  getIsChangeNotificationLanguage = () => this.#isNotificationLanguageChanged;

  /** An entry of the setting `supportedLanguages`. */
  setAppLanguage(code: string): void {
    this.#appLanguage = code;
  }

  getAppLanguage = () => this.#appLanguage;

  setIsChangeAppLanguage(isChanged: boolean): void {
    this.#isAppLanguageChanged = isChanged;
  }

  getIsChangeAppLanguage = () => this.#isAppLanguageChanged;

  clearLanguage(): void {
    this.#notificationLanguage = undefined;
    this.#appLanguage = undefined;
    this.#isNotificationLanguageChanged = false;
    this.#isAppLanguageChanged = false;
  }

  changeKeyToLowerCase<Value>(record: Readonly<Record<string, Value>>): Record<string, Value> {
    return Object.fromEntries(
      Object.entries(record).map(([key, value]) => [key.toLowerCase(), value]),
    );
  }
}
