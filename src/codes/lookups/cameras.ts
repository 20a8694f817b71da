/*
 * Binds the camera code tables to lookup functions, some from name to code and others from code to
 * name.
 */
import {
  cameraManagerStreamerActionCodes,
  cameraManagerWizardErrorCodes,
  cameramanagerUpgadeStatusCodes,
  cameramanagerWifiBandModes,
  cameramanagerWifiEncryptionModes,
  cameramanagerZoneProfileModesCodes,
  provisionConnectErrorCodes,
  provisionWifiSecurityModes,
} from "@/codes/cameras";
import { codeByName, nameByCode } from "./find";

/**
 * "TIMER_TIMEOUT" and "PPPP_STATUS_CONNECTING" both give 0, so the code alone can't tell them
 * apart.
 */
export const getProvisionConnectErrorCodes = codeByName(provisionConnectErrorCodes);
export const getProvisionWifiSecurityModes = codeByName(provisionWifiSecurityModes);
export const getProvisionWifiSecurityModesString = nameByCode(provisionWifiSecurityModes);
export const getCameraManagerStreamerActionCode = codeByName(cameraManagerStreamerActionCodes);
export const getCameraManagerWizardErrorCode = codeByName(cameraManagerWizardErrorCodes);
export const getCameramanagerZoneProfileModesCodes = codeByName(cameramanagerZoneProfileModesCodes);
export const getCameramanagerUpgadeStatusCodes = codeByName(cameramanagerUpgadeStatusCodes);
/**
 * Looks up by value, unlike the two above. Names and values are equal in this table, so "Bgn"
 * gives "Bgn".
 */
export const getCameramanagerWifiBandModes = nameByCode(cameramanagerWifiBandModes);
export const getCameramanagerWifiEncryptionModes = nameByCode(cameramanagerWifiEncryptionModes);
