import { codes } from "@/codes";
import type { NotificationSetting } from "@/wire/users";
import { notificationGroups, notificationMethods } from "./notification_groups";

const { arm, safetyAndSecurity } = codes.customNotificationsProfiles;

export interface Switches {
  on: NotificationSetting[];
  /** Armings are told in the same ways as what concerns safety. */
  isArmOn: boolean;
  isArmShown: boolean;
}

interface Source {
  settings: readonly NotificationSetting[];
  /** They are the plan's and not the user's own: armings aren't named in them. */
  isDefault: boolean;
  /** Addresses that nobody has confirmed get no mail. */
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

/** All that are known and on, in the order in which they are sent. */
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
