import { Model } from "@/base/model";
import { codes } from "@/codes";
import { getText } from "@/i18n/manager";
import type { PlanRecord, Restrictions } from "@/wire/plan";
import { countOf, type PermissionName, type Restriction, readRestriction } from "./restriction";
import { type Role, roleIdOf } from "./roles";

interface PlanFields extends PlanRecord {
  /** Of the logged-in user, once they have changed it themselves. */
  roleId: Role;
}

const { deviceTypes, userRole, userRestrictedActions } = codes;

/** `Type` of the device list's row that stands for the thermostats' account. */
export const nestAccountConst = -100;

/** Looked up for the role that is asked about; all others hold for the whole hub. */
const rolePermissions = new Set<PermissionName>([
  "AllowSafetyAndSecurityEmailNotifications",
  "AllowSafetyAndSecurityPushNotifications",
  "AllowSafetyAndSecuritySmsNotifications",
  "AllowSystemEmailNotifications",
  "AllowSystemPushNotifications",
  "AllowSystemSmsNotifications",
  "AllowComfortEmailNotifications",
  "AllowComfortPushNotifications",
  "AllowComfortSmsNotifications",
]);

/** Allowed whatever the plan says. */
const neverRestricted = new Set<PermissionName>([
  "AddPasscodeToTag",
  "CanLockTrKpd",
  "AllowGetAvailableServicePackages",
  "AllowSetServicePackage",
  "ChangeTemperatureDefaultDevice",
  "ShowTemperatureSetting",
  "ShowDelayArmingSetting",
  "ChangeTimeZone",
  "ChangePlaceName",
  "ChangeAPN",
  "ShowZWaveSetting",
  "ShowNestSetting",
  "ShowIFTTTSetting",
  "ShowQB7AccessCodeSetting",
  "GoBack",
  "ShowDevices",
  "ShowRules",
  "ShowUsers",
  "ShowPlaces",
  "ShowSystemInformation",
]);

/** The roles that some permissions are about. */
const boundRoles: { [Name in PermissionName]?: number } = {
  PairChangeGuardTagWithAccessCode: userRole.guard,
  AllowGuardManagement: userRole.guard,
  AllowInstallerOwnTag: userRole.installer,
  AllowDisplayInstallerInApplication: userRole.installer,
};

const managementOfDevices = [
  "ManageSecurityTagDevices",
  "ManageSecurityDevicesExceptTag",
  "ManageZWaveDevices",
  "ManageNestDevices",
  "ManageHdCameraDevices",
] as const;

const managementByType: Record<number, PermissionName> = {
  [deviceTypes.ZWave]: "ManageZWaveDevices",
  [deviceTypes.CameramanagerCamera]: "ManageHdCameraDevices",
  [deviceTypes.ProvisionCamera]: "ManageHdCameraDevices",
  [deviceTypes.NestThermostat]: "ManageNestDevices",
  [nestAccountConst]: "ManageNestDevices",
  [deviceTypes.Tag]: "ManageSecurityTagDevices",
};

const managementOfRules = [
  "ManageRulesExceptScheduleTrigger",
  "ManageRulesOnlyWithScheduleTrigger",
] as const;

/** What masters who make themselves standard users lose before the next poll tells it. */
const closedToStandardUsers: readonly PermissionName[] = [
  "ManageSecurityTagDevices",
  "ManageSecurityDevicesExceptTag",
  "ManageZWaveDevices",
  ...managementOfRules,
  "ManageUsers",
  "OtherMasterActions",
];

const defaultLimits = { MaxMasterUsers: 2, MaxStandardUsers: 30, MaxRepeaters: 2 };
const defaultContacts = 4;

/** The plan's answers to what may be shown, used and added. */
export class Permissions extends Model<PlanFields> {
  /** For the whole hub. Most callers only ask whether there is any restriction. */
  isActionRestricted(name: PermissionName): Restriction {
    return this.isActionOrUserOperationRestricted(name);
  }

  isActionAllowed = (name: PermissionName): boolean => !this.isActionRestricted(name);

  isActionOrUserOperationRestricted(name: PermissionName, role?: Role): Restriction {
    if (!Object.hasOwn(userRestrictedActions, name)) return true;
    if (neverRestricted.has(name)) return false;
    return this.responseHasActionRestriction(name, rolePermissions.has(name) ? role : undefined);
  }

  responseHasActionRestriction(name: string, role?: Role): Restriction {
    return readRestriction(this.getUserRestrictedActions(role), name);
  }

  getUserRestrictedActions(role?: Role): Restrictions | undefined {
    const roleId = roleIdOf(role);
    if (roleId === undefined) return this.get("userRestrictedActions");
    const { Master, Standard } = this.get("userOperationsRestrictions") ?? {};
    return { [userRole.master]: Master, [userRole.standard]: Standard }[roleId];
  }

  isManageDeviceAllowedByDeviceType(type: number): boolean {
    return this.isActionAllowed(managementByType[type] ?? "ManageSecurityDevicesExceptTag");
  }

  isManageAnyDeviceTypesAllowed = () => managementOfDevices.some(this.isActionAllowed);
  isManageAnyRuleTypesAllowed = () => managementOfRules.some(this.isActionAllowed);

  isViewAllVideoTypesRestricted(): boolean {
    return !this.isActionAllowed("ComfortVideo") && !this.isActionAllowed("SecurityVideo");
  }

  getUserRolesOfRestrictedAction(name: PermissionName): number[] {
    const role = boundRoles[name];
    return role === undefined ? [] : [role];
  }

  getUserRoleNameByRoleId(role?: Role): string {
    const roleId = roleIdOf(role);
    const named = (["master", "guard", "installer"] as const).find(
      (key) => userRole[key] === roleId,
    );
    return getText(["users", named ?? "standard"]);
  }

  /** The logged-in user has changed their own level. */
  setUserRoleId(role: Role): void {
    this.set({ roleId: role });
    const restrictions = this.get("userRestrictedActions");
    if (roleIdOf(role) !== userRole.standard || !restrictions) return;
    // In place: polls without news hand over the same record again.
    for (const name of closedToStandardUsers) restrictions[name] = "";
  }

  getMaxMasterUsersRestriction = () => this.#limitOf("MaxMasterUsers");
  getMaxStandardUsersRestriction = () => this.#limitOf("MaxStandardUsers");
  getMaxRepeatersRestriction = () => this.#limitOf("MaxRepeaters");

  getMaxAllUsersRestriction(): number {
    return this.getMaxMasterUsersRestriction() + this.getMaxStandardUsersRestriction();
  }

  getNumberOfAvailableUserRoles(): number {
    const limits = [this.getMaxMasterUsersRestriction(), this.getMaxStandardUsersRestriction()];
    return limits.filter((limit) => limit > 0).length;
  }

  /** None when the plan has restrictions but names no number of contacts. */
  getMaxEmergencyContact(): number | undefined {
    const restrictions = this.get("userRestrictedActions");
    if (!restrictions) return defaultContacts;
    const value = restrictions.MaxEmergencyContact ?? undefined;
    return value === undefined ? undefined : Number.parseInt(value, 10) || 0;
  }

  #limitOf(name: keyof typeof defaultLimits): number {
    const restriction = this.isActionRestricted(name);
    return restriction ? countOf(restriction) : defaultLimits[name];
  }
}
