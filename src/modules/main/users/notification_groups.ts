import { codes } from "@/codes";
import { texts } from "@/i18n/manager";

const { comfort, safetyAndSecurity, system } = codes.customNotificationsProfiles;
const { email, pushNotification, sms } = codes.notificationMethods;

/**
 * The groups of events that users can be notified about. Arming isn't listed, since it uses the
 * same methods as safety.
 */
export const notificationGroups = [
  { id: safetyAndSecurity.Id, name: "SafetyAndSecurity", title: () => texts.users.safetyMessage },
  { id: system.Id, name: "System", title: () => texts.users.systemMessage },
  { id: comfort.Id, name: "Comfort", title: () => texts.users.comfortMessage },
] as const;

export const notificationMethods = [
  { id: email.Id, name: "Email", title: () => texts.users.email },
  { id: sms.Id, name: "Sms", title: () => texts.users.sms },
  { id: pushNotification.Id, name: "Push", title: () => texts.users.push },
] as const;

export type Group = (typeof notificationGroups)[number];
export type Method = (typeof notificationMethods)[number];

/** Returns the name of the service plan's permission for these notifications. */
export const permissionFor = (group: Group, method: Method) =>
  `Allow${group.name}${method.name}Notifications` as const;
