/** Names of the `Response` codes that the simulator gives, by number. */
export const responses = {
  0: "OK",
  1: "UnkownError",
  2: "WrongPassword",
  4: "WrongCommandCode",
  9: "NoAssociatedPanel",
  11: "Lockout",
  13: "ArmFailedOpenZone",
  22: "PanelNotConnected",
  23: "ArmFailedNoDevicesToArm",
  25: "DeviceHasSupervisionFault",
  26: "ArmFailedDeviceTamper",
  30: "AccessDenied",
  33: "TooManyMasterUsers",
  40: "NoRecordFound",
  50: "ServiceSuspended",
  61: "FailedRemoveUser",
  66: "ArgumentsParsingFailure",
  73: "RuleNotFound",
  74: "RuleDisabled",
  77: "RuleNameIsInUse",
  88: "DuplicateDeviceName",
  95: "NewPasswordInvalidByHistory",
  96: "NewPasswordInvalidByPolicy",
  97: "InsufficientMemory",
  105: "PanelNotExist",
  106: "PanelAlreadyRegistered",
  110: "UserNameError",
  111: "PasswordExpired",
  115: "ActionInvalidByServicePackage",
  116: "PanelInCountDownProgress",
  129: "TagAccessCodeWrongLength",
  142: "PanelNotInProfessionalPackage",
  174: "ResetEmailNotSent",
  175: "PanelArmed",
  204: "InPanelInstallationMode",
  205: "InSignalStrengthTest",
  209: "AccessCodeExists",
  210: "Qb7AccessCodeOnlyZeros",
  219: "AddDeviceInProgress",
  229: "MaxRulesExceeded",
  300: "AppIsOutdated",
  314: "BlueSnapServicePackageTokenError",
  317: "PanelAlreadyInServiceMode",
  318: "PanelNotInServiceMode",
  321: "EmailNotConfirmed",
} as const;

/**
 * Because of `as const` this is the union of the numbers above, so a code missing from the table
 * doesn't compile.
 */
export type ResponseCode = keyof typeof responses;
export type ResponseName = (typeof responses)[ResponseCode];

/** The code of a name: `refuse.PanelNotConnected` is 22. */
export const refuse = Object.fromEntries(
  Object.entries(responses).map(([code, name]) => [name, Number(code)]),
) as Record<ResponseName, number>;

/**
 * `state` and `event` are separate numberings that overlap: 3 is the state of a flood but the
 * event of a panic. Don't use one in place of the other.
 */
export const alarms = {
  intrusion: { state: 1, event: 1 },
  panic: { state: 2, event: 3 },
  flood: { state: 3, event: 104 },
  fire: { state: 4, event: 101 },
  safety: { state: 5, event: 150 },
  glass: { state: 6, event: 112 },
  other: { state: 7, event: 153 },
} as const;

export type AlarmKind = keyof typeof alarms;

/**
 * These numbers end up in the `Type` of a device, and the simulator finds devices by comparing it.
 * All Z-Wave nodes share 116; `subType` tells them apart, for example 16 for a plug and 17 for a
 * dimmer.
 */
export const deviceTypes = {
  motion: 1,
  contact: 2,
  keyFob: 8,
  keypad: 14,
  tagReader: 15,
  smoke: 16,
  water: 18,
  siren: 24,
  camera: 38,
  transmitter: 113,
  securityTransmitter: 114,
  zwave: 116,
  tag: 201,
  repeater: 208,
} as const;

/** The kinds that arm a house. */
export const securityTypes: readonly number[] = [
  deviceTypes.motion,
  deviceTypes.contact,
  deviceTypes.camera,
  deviceTypes.securityTransmitter,
];

/**
 * `Cloud.addMember` takes the name and stores the number as `roleId`. The numbers have gaps, so
 * they can't serve as positions in a list.
 */
export const roles = { master: 1, standard: 2, guard: 5, installer: 6 } as const;
export type Role = keyof typeof roles;
