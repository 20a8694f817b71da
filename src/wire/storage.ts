import type { Account, Id, JsonText, Reply } from "./reply";

/** Leads from the favorites to a rule, a Z-Wave device, a Nest thermostat or a camera. */
export interface ShortcutRecord {
  /** A rule's `Id`, or `PkId`, `Type`, `subType` and `serialNumber` joined by dots; only Z-Wave has the third. */
  shortcutId: Id;
  shortcutName: string;
  /** A code of `shortcutTypes`. */
  shortcutType: number;
  /** From 1 on. Other phones may have written it as text. */
  shortcutPosition: Id;
  /** It runs a rule that waits for a tap. */
  isTap: boolean;
}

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
