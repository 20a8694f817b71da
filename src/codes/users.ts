/** `roleId` of a user. */
export const userRole = { master: 1, standard: 2, guard: 5, installer: 6 } as const;

/** Notification groups of a user. */
export const customNotificationsProfiles = {
  safetyAndSecurity: { Id: 4, Name: "Safety And Security", cssClass: "safetyAndSecurity" },
  system: { Id: 5, Name: "System", cssClass: "system" },
  comfort: { Id: 6, Name: "Comfort", cssClass: "comfort" },
  arm: { Id: 9, Name: "Arm Disarm Notifications", cssClass: "arm-disarm-notifications-container" },
} as const;

/** Notification methods of a user. */
export const notificationMethods = {
  email: {
    Id: 1,
    NotificationMethodsDescription: "Send e-mail to user",
    NotificationMethodsType: "EMAIL",
    cssClass: "email",
  },
  sms: {
    Id: 2,
    NotificationMethodsDescription: "Send sms to user",
    NotificationMethodsType: "SMS",
    cssClass: "sms",
  },
  pushNotification: {
    Id: 3,
    NotificationMethodsDescription: "Send notification to SmartPhone",
    NotificationMethodsType: "Push Notification",
    cssClass: "pushNotification",
  },
} as const;
