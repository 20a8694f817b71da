/*
 * Binds the app-level code tables to lookup functions, so that callers can turn a name into its
 * code or a code back into its name. The helper chosen for each table sets the direction, which
 * the function's name doesn't always tell.
 */
import {
  dateTimePatternTypes,
  emailConfirmationStatus,
  eulaSections,
  ftrRequestMode,
  phoneTypes,
  protectionLevels,
  serviceModeStatus,
  shortcutTypes,
} from "@/codes/app";
import { codeByName, looseNameByCode, nameByCode } from "./find";

export const getServiceModeStatus = codeByName(serviceModeStatus);
export const getServiceModeStatusKey = looseNameByCode(serviceModeStatus);
export const getProtectionLevelCode = codeByName(protectionLevels);
export const getProtectionLevelString = nameByCode(protectionLevels);
/**
 * These codes are strings, not numbers: "iPhone" gives "2".
 */
export const getPhoneTypeCode = codeByName(phoneTypes);
export const getEmailConfirmationStatus = codeByName(emailConfirmationStatus);
/** Returns the code of a section, not a string as the name suggests. */
export const getEulaSectionString = codeByName(eulaSections);
export const getFTRRequestMode = codeByName(ftrRequestMode);
/** Always `undefined`, since there are no panel types. */
export const getFTRPanelTypeCode = () => undefined;
export const getDateTimePatternCode = codeByName(dateTimePatternTypes);
export const getShortcutTypeCode = codeByName(shortcutTypes);
/**
 * -1 is a listed code here and gives "Unknown".
 */
export const getShortcutTypeString = nameByCode(shortcutTypes);
