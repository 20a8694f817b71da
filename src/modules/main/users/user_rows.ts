/*
 * Builds the rows for a user's level, rights and notifications from the user's fields and the
 * limits of the plan. The rows hold no state: a switch writes its new value to the draft, and the
 * rows have to be built again to show it.
 */
import type { SettingRow } from "@/common/templates";
import { texts } from "@/i18n/manager";
import { hasSmokeCannon } from "@/services/devices/smoke_cannon";
import { panelsSynchronizationService } from "@/services/hub/panels_synchronization_service";
import { panelServicePackage } from "@/services/plan/panel_service_package";
import type { Role } from "@/services/plan/roles";
import {
  isCurrentUser,
  isMaster,
  levelText,
  type rightsOf,
  type UserDraft,
  type UserFields,
} from "@/services/users/edited_user";
import { notificationGroups, notificationMethods, permissionFor } from "./notification_groups";

/**
 * Without an href the row still shows the level but leads nowhere.
 */
export function levelRow(user: UserFields, canChange = true): SettingRow {
  return {
    label: texts.users.userLevel,
    value: levelText(user),
    href: canChange ? "#userLevel" : undefined,
  };
}

/** The switches for what a user may do. They are disabled for masters. */
export function rightsRows(
  draft: UserDraft,
  rights: ReturnType<typeof rightsOf>,
  canChange = true,
): SettingRow[] {
  const user = draft.value;
  const isDisabled = !canChange || isMaster(user);
  // For the logged-in user no role is passed, so the restrictions are asked for without a level.
  const restrictions = panelServicePackage.getUserRestrictedActions(
    isCurrentUser(user) ? undefined : user.roleId,
  );
  return [
    {
      label: texts.users.canSeeVideo,
      isDisabled,
      flag: {
        isOn: rights.canViewComfortVideo,
        // Changes just this one field of the draft.
        onChange: (canViewComfortVideo) => draft.change({ canViewComfortVideo }),
      },
    },
    {
      label: texts.users.canFireSmokeCannon,
      isShown: hasSmokeCannon() && (restrictions?.SmokeCannon ?? null) === null,
      isDisabled,
      flag: {
        isOn: rights.canAccessSmokeCannon,
        onChange: (canAccessSmokeCannon) => draft.change({ canAccessSmokeCannon }),
      },
    },
  ];
}

/**
 * The row that opens a user's notifications. It is hidden if the plan allows none for this user.
 */
export function notificationsRow(user: UserFields, href: string | undefined): SettingRow {
  // Gives one flag per group, in the order of the groups. A group is closed only if every method
  // is restricted: one that allows a single method is still open.
  const isClosed = (level?: Role) =>
    notificationGroups.map((group) =>
      notificationMethods.every((method) =>
        panelServicePackage.isActionOrUserOperationRestricted(permissionFor(group, method), level),
      ),
    );
  const forLevel = isClosed(user.roleId ?? "standard");
  // For other users the list is empty, so each lookup in it gives undefined and closes nothing.
  // For the logged-in user, a group must be open in both lists: [true, false] and [false, true]
  // leave no open group, and the row is hidden.
  const forHub = isCurrentUser(user) ? isClosed() : [];
  return {
    label: texts.users.notificationOptions,
    isShown:
      panelsSynchronizationService.isSystemSynced() &&
      forLevel.some((isGroupClosed, index) => !isGroupClosed && !forHub[index]),
    href,
  };
}
