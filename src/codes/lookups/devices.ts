/*
 * Binds the device code tables to lookup functions. Most tables map names to codes and are
 * searched in either direction; the process-state and LED tables are keyed by code, so they are
 * read with `nameAt` instead. Z-Wave sub-types get a fallback name on top of the plain lookup.
 */
import {
  batteryLevels,
  deviceAddStatusCodes,
  deviceErrors,
  deviceRequestMode,
  deviceSecurityMode,
  deviceTypes,
  garageDoorControllerStates,
  installationModeTypeCodes,
  lockSensorLEDIndication,
  modifyDeviceTypes,
  receptionLevels,
  subdeviceTypes,
  universalTransmitterDeviceType,
  zWaveActivities,
  zWaveAddDeviceProcessState,
  zWaveNetworkRediscoveryProcessState,
  zwaveManufacturerSpecificDevicesInfo,
  zwaveNames,
} from "@/codes/devices";
import { codeByName, looseNameByCode, nameAt, nameByCode } from "./find";

export const getDeviceTypeCode = codeByName(deviceTypes);
export const getDeviceTypeEventCode = codeByName(deviceTypes);
export const getDeviceTypeString = nameByCode(deviceTypes);
export const getSubDeviceTypeCode = codeByName(subdeviceTypes);
/**
 * Gives a record of ids instead of a single code: "ZXT120" gives product type "257" and product
 * "33655". For "Somfy_Controller" the `productID` is undefined, so a caller can't count on all
 * three ids.
 */
export const getZaveManufacturerSpecificDeviceInfo = codeByName(
  zwaveManufacturerSpecificDevicesInfo,
);
export const getModifyDeviceTypeName = codeByName(modifyDeviceTypes);
/**
 * Goes from code to name: 3 gives "floodDetector".
 */
export const getUniversalTransmitterDeviceType = nameByCode(universalTransmitterDeviceType);
export const getDeviceSecurityMode = codeByName(deviceSecurityMode);
export const getDeviceSecurityModeKeyName = looseNameByCode(deviceSecurityMode);
export const getDeviceRequestMode = codeByName(deviceRequestMode);
export const getDeviceAddStatusCodes = codeByName(deviceAddStatusCodes);
export const getDeviceErrorCode = codeByName(deviceErrors);
export const getDeviceErrorString = nameByCode(deviceErrors);
export const getInstallationModeTypeCode = codeByName(installationModeTypeCodes);
export const getInstallationModeTypeString = nameByCode(installationModeTypeCodes);
export const getZWaveACtivityCode = codeByName(zWaveActivities);
/**
 * The table's keys are the codes, so "5" gives "Done".
 */
export const getZWaveAddDeviceProcessState = nameAt(zWaveAddDeviceProcessState);
export const getZWaveNetworkRediscoveryProcessState = nameAt(zWaveNetworkRediscoveryProcessState);
export const getGarageDoorControllerStateCode = codeByName(garageDoorControllerStates);
export const getGarageDoorControllerStateString = nameByCode(garageDoorControllerStates);
export const getLockSensorLEDIndication = nameAt(lockSensorLEDIndication);
/** Returns the code of a setting as a text, such as "1" for "LockToUnlock". */
export const getLockSensorLEDIndicationCode = nameByCode(lockSensorLEDIndication);
export const getBatteryLevelString = nameByCode(batteryLevels);
export const getReceptionLevelString = nameByCode(receptionLevels);
/**
 * Gives the short label: 64 is "Door Lock" here, but "ZWaveDoorLock" in `getSubDeviceTypeString`.
 */
export const getZwaveName = nameByCode(zwaveNames);

const findSubDeviceType = nameByCode(subdeviceTypes);

/**
 * Falls back to a name when the table lacks the code, so callers get a string either way: 17 gives
 * "ZWaveDimmer", 3 gives "ZWaveUnknown".
 */
export const getSubDeviceTypeString = (code: number | null | undefined) =>
  findSubDeviceType(code) ?? "ZWaveUnknown";
