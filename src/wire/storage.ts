import type { Account, Id, JsonText, Reply } from "./reply";

export interface StorageRequests {
  "notifications/SetPushToken": {
    body: Account & {
      /** "" clears it at logout. */
      pushToken: string;
      panelId: string;
      applicationType: string;
      phoneType: string;
      deviceIdentifier: string;
      notificationVersion: string;
    };
    reply: Reply;
  };
  /** Replaces a level of the user's storage: the hub's with `panelId`, else that of all hubs. */
  "userStorage/SaveData": {
    body: Account & { applicationId: string; value: JsonText; panelId?: Id };
    reply: Reply;
  };
}

/** What a push message carries. */
export interface PushMessage {
  panelId: Id;
  panelName?: string;
  eventCode: Id;
  body: string;
}
