/** Which service-mode request to send. */
export const serviceModeStatus = { Start: 0, Extend: 1, End: 2 } as const;

/** What the PIN lock protects. */
export const protectionLevels = { none: 0, disarm: 1, application: 2 } as const;

/** `phoneType`: how the server sends push messages to this phone. */
export const phoneTypes = {
  None: "0",
  BlackBerry: "1",
  iPhone: "2",
  Symbian: "3",
  AndroidC2DM: "4",
  AndroidGCM: "5",
  AndroidPushy: "6",
  iosFCM: "8",
  AndroidFCM: "9",
  FcmV1: "10",
} as const;

/** `emailConfirmationStatus` of a user. */
export const emailConfirmationStatus = {
  Confirmed: 0,
  NotConfirmed: 1,
  ConfirmationNotRequired: 2,
} as const;

/** `type` of a section of the terms and privacy notice. */
export const eulaSections = {
  EulaSummary: 0,
  EulaLastUpdate: 1,
  PrivacyNoticeSummary: 2,
  GeneralTermsOfUse: 3,
  YourPrivacy: 4,
  HowLongWeRetainData: 5,
  HowWeKeepDataSecure: 6,
  YourRights: 7,
  HowChangeAndDeleteData: 8,
} as const;

/** Requests of the first-time registration. */
export const ftrRequestMode = {
  registrationNewUser: 0,
  registrationExistingUser: 1,
  hubValidation: 2,
  passwordStrength: 3,
  setPanelData: 4,
} as const;

/** Kinds of date and time patterns. */
export const dateTimePatternTypes = {
  dateAndTime: 0,
  dateAndTimeWithSeconds: 1,
  dateOnly: 2,
  timeOnly: 3,
  timeWithSecondsOnly: 4,
  datePicker: 5,
  dateAndTimeNest: 6,
  dateAndTimeWithSecondsFileName: 7,
  dateCameramanagerRecordedVideo: 8,
  timeCameramanagerRecordedVideo: 9,
  dateAndTimeWithHyphen: 10,
} as const;

/** `shortcutType` of a shortcut. */
export const shortcutTypes = { Unknown: -1, Rule: 0, Camera: 1, ZWave: 2, Nest: 3 } as const;
