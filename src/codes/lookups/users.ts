import { customNotificationsProfiles, notificationMethods, userRole } from "@/codes/users";
import { codeByName } from "./find";

export const getUserRoleCode = codeByName(userRole);
export const getUserRole = () => userRole;
export const getCustomNotificationsProfiles = () => customNotificationsProfiles;
export const getNotificationMethods = () => notificationMethods;

/** Returns the notification method with this id, not a notification group as the name suggests. */
export const getCustomNotificationsProfilesById = (id: number | string) =>
  Object.values(notificationMethods).find((method) => String(method.Id) === String(id));
