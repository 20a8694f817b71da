import { codes } from "@/codes";
import type { PermissionName } from "./restriction";

const { deviceTypes, userRole } = codes;

/** `Type` of the device list's row that stands for the thermostats' account. */
export const nestAccountConst = -100;

/** Looked up for the role that is asked about; all others hold for the whole hub. */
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

/** The roles that some permissions are about. */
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

/** What masters who make themselves standard users lose before the next poll tells it. */
export const closedToStandardUsers: readonly PermissionName[] = [
  "ManageSecurityTagDevices",
  "ManageSecurityDevicesExceptTag",
  "ManageZWaveDevices",
  ...managementOfRules,
  "ManageUsers",
  "OtherMasterActions",
];
