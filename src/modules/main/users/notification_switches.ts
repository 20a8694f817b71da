import { codes } from "@/codes";
import type { NotificationSetting } from "@/wire/users";
import { notificationGroups, notificationMethods } from "./notification_groups";

const { arm, safetyAndSecurity } = codes.customNotificationsProfiles;

export interface Switches {
  on: NotificationSetting[];
  /** Whether the user is notified when the house is armed. This uses the same methods as safety. */
  isArmOn: boolean;
  isArmShown: boolean;
}

interface Source {
  settings: readonly NotificationSetting[];
  /**
   * Whether the settings are the plan's default, and not the user's own. The default doesn't
   * mention arming.
   */
  isDefault: boolean;
  /** Whether the user's e-mail address is confirmed. Otherwise no mail is sent to it. */
  canMail: boolean;
  isSafetyOpen(methodId: number): boolean;
}

const pair = (eventGroupTypeId: number, notificationMethodsId: number): NotificationSetting => ({
  eventGroupTypeId,
  notificationMethodsId,
});

export const isOn = (
  settings: readonly NotificationSetting[],
  groupId: number,
  methodId: number,
): boolean =>
  settings.some(
    ({ eventGroupTypeId, notificationMethodsId }) =>
      eventGroupTypeId === groupId && notificationMethodsId === methodId,
  );

/**
 * Returns the settings of a group that are on, in the order in which they are sent. Unknown methods
 * are left out.
 */
const findOn = (settings: readonly NotificationSetting[], groupId: number) =>
  notificationMethods
    .filter(({ id }) => isOn(settings, groupId, id))
    .map(({ id }) => pair(groupId, id));

export function readSwitches({ settings, isDefault, canMail, isSafetyOpen }: Source): Switches {
  const on = notificationGroups
    .flatMap(({ id }) => findOn(settings, id))
    .filter((each) => canMail || each.notificationMethodsId !== codes.notificationMethods.email.Id);
  const isSafetyTold = findOn(settings, safetyAndSecurity.Id).some((each) =>
    isSafetyOpen(each.notificationMethodsId),
  );
  const isArmOn = isDefault ? isSafetyTold : findOn(settings, arm.Id).length > 0;
  return { on, isArmOn, isArmShown: isArmOn || isSafetyTold };
}

export function turn(
  settings: readonly NotificationSetting[],
  groupId: number,
  methodId: number,
): NotificationSetting[] {
  if (!isOn(settings, groupId, methodId)) return [...settings, pair(groupId, methodId)];
  return settings.filter(
    (each) => each.eventGroupTypeId !== groupId || each.notificationMethodsId !== methodId,
  );
}

export function writeSwitches({ on, isArmOn }: Pick<Switches, "on" | "isArmOn">) {
  return notificationGroups.flatMap(({ id }) => {
    const settings = findOn(on, id);
    if (id !== safetyAndSecurity.Id || !isArmOn) return settings;
    return [
      ...settings,
      ...settings.map(({ notificationMethodsId }) => pair(arm.Id, notificationMethodsId)),
    ];
  });
}
