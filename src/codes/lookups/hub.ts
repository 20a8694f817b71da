/*
 * Binds the hub's code tables to the look-ups of `find.ts`, once, when the module loads. Each
 * constant is a function that keeps its table in a closure: those made with `codeByName` go from a
 * name to its code, those made with `nameByCode` go back. Both give `undefined` when nothing
 * matches, so callers have to handle that case.
 */
import {
  alarms,
  armPartitions,
  armTypes,
  backupChannelErrorCodes,
  backupChannelStatusCodes,
  frtState,
  mainChannel,
  panelBatteryLevelCodes,
  panelCapabilities,
  panelCommErrorStatus,
  panelConfiguration,
  panelHierarchyType,
  sourceStartAllSirens,
} from "@/codes/hub";
import { codeByName, nameByCode } from "./find";

export const getAlarmCode = codeByName(alarms);
/**
 * Compares with `===`, so a code that arrives as text doesn't find a number.
 */
export const getAlarmStringByCode = nameByCode(alarms);
export const getArmTypeCode = codeByName(armTypes);
export const getArmPartitionCode = codeByName(armPartitions);
export const getArmPartitionString = nameByCode(armPartitions);
export const getFrtState = codeByName(frtState);
export const getSourceStartAllSirens = codeByName(sourceStartAllSirens);
export const getPanelCapabilities = codeByName(panelCapabilities);
export const getPanelConfigurations = codeByName(panelConfiguration);
export const getPanelCommErrorStatusCode = codeByName(panelCommErrorStatus);
export const getPanelCommErrorStatusString = nameByCode(panelCommErrorStatus);
export const getPanelHierarchyTypeCode = codeByName(panelHierarchyType);
export const getPanelHierarchyTypeString = nameByCode(panelHierarchyType);
/** Returns the code of a battery level, not a string as the name suggests. */
export const getPanelBatteryLevelCodesString = codeByName(panelBatteryLevelCodes);
export const getMainChannelCode = codeByName(mainChannel);
export const getBackupChannelStatusCode = codeByName(backupChannelStatusCodes);
export const getBackupChannelErrorString = nameByCode(backupChannelErrorCodes);
