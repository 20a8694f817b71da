import { codes } from "@/codes";
import type { NotificationSetting, NotificationText } from "@/wire/users";

const { arm, comfort, safetyAndSecurity, system } = codes.customNotificationsProfiles;
const { email, pushNotification } = codes.notificationMethods;

/** The groups of events, in the order in which they are sent. */
const groups = [safetyAndSecurity.Id, system.Id, comfort.Id, arm.Id];

const setting = (eventGroupTypeId: number, notificationMethodsId: number) => ({
  eventGroupTypeId,
  notificationMethodsId,
});

/** The default where the service plan has none. */
export const builtInSettings = (): NotificationSetting[] => [
  setting(safetyAndSecurity.Id, email.Id),
  setting(safetyAndSecurity.Id, pushNotification.Id),
  setting(system.Id, email.Id),
  setting(system.Id, pushNotification.Id),
  setting(comfort.Id, pushNotification.Id),
];

/** Reads a text like "4:1,3;6:3". Parts that aren't a group with its methods are skipped. */
export function readNotificationText(text: NotificationText): NotificationSetting[] {
  return text.split(";").flatMap((part) => {
    const [group = "", methods = ""] = part.split(":");
    return methods
      .split(",")
      .map((method) => setting(Number.parseInt(group, 10), Number.parseInt(method, 10)))
      .filter((entry) => !Object.values(entry).some(Number.isNaN));
  });
}

export function writeNotificationText(settings?: NotificationSetting[]): NotificationText {
  // Some records have null in place of the list, or in it.
  const known = settings?.filter(Boolean) ?? [];
  return groups
    .map((group) => ({
      group,
      methods: known
        .filter(({ eventGroupTypeId }) => eventGroupTypeId === group)
        .map(({ notificationMethodsId }) => notificationMethodsId),
    }))
    .filter(({ methods }) => methods.length)
    .map(({ group, methods }) => `${group}:${methods.join(",")}`)
    .join(";");
}
