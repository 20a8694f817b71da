import { codes } from "@/codes";
import type { PermissionName } from "./restriction";

const { deviceTypes, userRole } = codes;

/** `Type` of the device list's row that stands for the thermostats' account. */
export const nestAccountConst = -100;

/** Permissions that can differ between roles. All others apply to the whole hub. */
export const rolePermissions = new Set<PermissionName>([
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
export const neverRestricted = new Set<PermissionName>([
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

/** The role that a permission is about, for those that are about one. */
export const boundRoles: { [Name in PermissionName]?: number } = {
  PairChangeGuardTagWithAccessCode: userRole.guard,
  AllowGuardManagement: userRole.guard,
  AllowInstallerOwnTag: userRole.installer,
  AllowDisplayInstallerInApplication: userRole.installer,
};

export const managementOfDevices = [
  "ManageSecurityTagDevices",
  "ManageSecurityDevicesExceptTag",
  "ManageZWaveDevices",
  "ManageNestDevices",
  "ManageHdCameraDevices",
] as const;

export const managementByType: Record<number, PermissionName> = {
  [deviceTypes.ZWave]: "ManageZWaveDevices",
  [deviceTypes.CameramanagerCamera]: "ManageHdCameraDevices",
  [deviceTypes.ProvisionCamera]: "ManageHdCameraDevices",
  [deviceTypes.NestThermostat]: "ManageNestDevices",
  [nestAccountConst]: "ManageNestDevices",
  [deviceTypes.Tag]: "ManageSecurityTagDevices",
};

export const managementOfRules = [
  "ManageRulesExceptScheduleTrigger",
  "ManageRulesOnlyWithScheduleTrigger",
] as const;

/**
 * Permissions that a master user loses at once on becoming a standard user, before the next poll.
 */
export const closedToStandardUsers: readonly PermissionName[] = [
  "ManageSecurityTagDevices",
  "ManageSecurityDevicesExceptTag",
  "ManageZWaveDevices",
  ...managementOfRules,
  "ManageUsers",
  "OtherMasterActions",
];
