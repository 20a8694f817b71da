import type { EmailConfirmationStatus } from "./account";
import type { HubAccount, JsonText, NumericHubAccount, Reply, Time } from "./reply";

export interface UserRecord {
  id: number;
  name: string;
  /** The e-mail address, which is also the account's name. */
  email: string;
  phoneNumber: string;
  /** 1 master, 2 standard, 5 guard, 6 installer. Some replies leave it out. */
  roleId?: number;
  languageCode: number;
  /** Keypad code, "" none; guards only. */
  accessCode: string;
  canViewComfortVideo: boolean;
  canAccessSmokeCannon: boolean;
  passwordExpirationDays: number;
  userReadTermsAndConditions: boolean;
  eulaLastUpdatedTime: Time;
  emailConfirmationStatus: EmailConfirmationStatus;
  /** Some servers send this spelling, too. */
  EmailConfirmationStatus?: EmailConfirmationStatus;
  /** Some replies leave it out. */
  userNotificationsSettings?: NotificationSetting[];
  userStorages: StorageEntry[];
  PackageOfferings: PackageOffering[];
}

export interface NotificationSetting {
  /** 4 safety and security, 5 system, 6 comfort, 9 arm and disarm. */
  eventGroupTypeId: number;
  /** 1 e-mail, 2 SMS, 3 push. */
  notificationMethodsId: number;
}

/**
 * Data that the app stores for a user, either for one hub or for all. The server spells
 * `appLicationId` with a capital L.
 */
export interface StorageEntry {
  appLicationId: string;
  /** True for data about this hub, false for data that applies to all hubs of the user. */
  isPanelLevel: boolean;
  value: JsonText;
}

export interface PackageOffering {
  Id: number;
  Title: string;
  Body: string;
  SentTime: Time;
}

/** Groups and methods as text: "4:1,3;5:1,3;6:3". */
export type NotificationText = string;

interface NewUserFields {
  /** 1 master, 2 standard. */
  userRole: number;
  languageCode: number;
  canViewComfortVideo: boolean;
  canAccessSmokeCannon: boolean;
  panelUserNotificationSettings: NotificationText;
}

export interface UserRequests {
  "Panels/AddNewUserToExistingPanel": {
    body: NewUserFields & {
      username: string;
      password: string;
      panelId: number;
      /** The new account's e-mail address. */
      newUserName: string;
      newPassword: string;
      name: string;
      phoneNumber: string;
    };
    reply: Reply;
  };
  "Panels/AddExistingUserToExistingPanel": {
    body: NewUserFields & NumericHubAccount & { existingUserName: string };
    reply: Reply;
  };
  /** An empty `newUserName`, `newPassword` or `newPhoneNumber` leaves the present one unchanged. */
  "Panels/ModifyUser": {
    body: {
      username: string;
      password: string;
      panelId: number;
      existingUserName: string;
      newName?: string;
      newUserName: string;
      newPassword: string;
      newLanguageCode: number;
      newUserRole: number;
      newPanelUserNotificationSettings: NotificationText;
      newPhoneNumber: string;
      newCanViewComfortVideo: boolean;
      newCanAccessSmokeCannon: boolean;
    };
    reply: Reply;
  };
  "Panels/RemoveUser": {
    body: HubAccount & { userNameToRemove: string; methodToInvoke: "deleteUser" };
    reply: Reply;
  };
  "users/SetQb7AccessCode": {
    body: HubAccount & { accessCode: string; userId: number };
    reply: Reply;
  };
}
