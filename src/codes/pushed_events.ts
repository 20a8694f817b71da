/** Events in the history whose push messages the app shows while it is in the foreground. */
export const pushedEvents = {
  TagLockedOut: 927,
  NotificationAlarmEvent: 1256,
  NotificationSmsMessageEvent: 1257,
  ServiceModeExpired: 1901,
  ServiceModeReminder: 1902,
  UserVerification: 1904,
} as const;
