/** Events in the history whose push messages the app shows while it is in the foreground. */
export const pushedEvents = {
  TagLockedOut: 927,
  NotificationAlarmEvent: 1256,
  NotificationSmsMessageEvent: 1257,
  ServiceModeExpired: 1901,
  ServiceModeReminder: 1902,
  UserVerification: 1904,
} as const;

/** Events that raise an alarm. Another hub's alarm is told even during an alarm of this one. */
export const alarmEvents = {
  BurglaryAlarm: 1,
  PanicAlarm: 3,
  TamperAlarm: 8,
  FireAlarm: 101,
  WaterLeakageAlarm: 104,
  GasAlarm: 107,
  GlassBreakDetectionAlarm: 112,
  SafetyAlarm: 150,
  OtherAlarm: 153,
} as const;
