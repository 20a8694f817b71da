import { customNotificationsProfiles, notificationMethods, userRole } from "@/codes/users";
import { codeByName } from "./find";

export const getUserRoleCode = codeByName(userRole);
export const getUserRole = () => userRole;
export const getCustomNotificationsProfiles = () => customNotificationsProfiles;
export const getNotificationMethods = () => notificationMethods;

/** The notification method, not the group, with this id. */
export const getCustomNotificationsProfilesById = (id: number | string) =>
  Object.values(notificationMethods).find((method) => String(method.Id) === String(id));
