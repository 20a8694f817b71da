import { codes } from "@/codes";
import type { NotificationSetting, NotificationText } from "@/wire/users";

const { arm, comfort, safetyAndSecurity, system } = codes.customNotificationsProfiles;
const { email, pushNotification } = codes.notificationMethods;

/** The order in which they are written. */
const groups = [safetyAndSecurity.Id, system.Id, comfort.Id, arm.Id];

const setting = (eventGroupTypeId: number, notificationMethodsId: number) => ({
  eventGroupTypeId,
  notificationMethodsId,
});

/** For plans without a default of their own. */
export const builtInSettings = (): NotificationSetting[] => [
  setting(safetyAndSecurity.Id, email.Id),
  setting(safetyAndSecurity.Id, pushNotification.Id),
  setting(system.Id, email.Id),
  setting(system.Id, pushNotification.Id),
  setting(comfort.Id, pushNotification.Id),
];

/** Reads "4:1,3;6:3"; what isn't a group with methods is passed over. */
export function readNotificationText(text: NotificationText): NotificationSetting[] {
  return text.split(";").flatMap((part) => {
    const [group = "", methods = ""] = part.split(":");
    return methods
      .split(",")
      .map((method) => setting(Number.parseInt(group, 10), Number.parseInt(method, 10)))
      .filter((entry) => !Object.values(entry).some(Number.isNaN));
  });
}

export function writeNotificationText(settings: NotificationSetting[] = []): NotificationText {
  return groups
    .map((group) => ({
      group,
      methods: settings
        .filter(({ eventGroupTypeId }) => eventGroupTypeId === group)
        .map(({ notificationMethodsId }) => notificationMethodsId),
    }))
    .filter(({ methods }) => methods.length)
    .map(({ group, methods }) => `${group}:${methods.join(",")}`)
    .join(";");
}
