/** Those of the history's events whose push messages do something while the app is in front. */
export const pushedEvents = {
  TagLockedOut: 927,
  NotificationAlarmEvent: 1256,
  NotificationSmsMessageEvent: 1257,
  ServiceModeExpired: 1901,
  ServiceModeReminder: 1902,
  UserVerification: 1904,
} as const;
