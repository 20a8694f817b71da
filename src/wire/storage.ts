import type { Account, Id, JsonText, Reply } from "./reply";

/** A favorite: a rule, a Z-Wave device, a Nest thermostat or a camera. */
export interface ShortcutRecord {
  /** A rule's `Id`, or `PkId`, `Type`, `subType` and `serialNumber` joined by dots; only Z-Wave has the third. */
  shortcutId: Id;
  shortcutName: string;
  /** A code of `shortcutTypes`. */
  shortcutType: number;
  /** Counted from 1. Other phones may have saved it as text. */
  shortcutPosition: Id;
  /** Whether the favorite is a rule that a tap triggers. */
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
  /**
   * Replaces one of the user's two storages: with `panelId` that of the hub, otherwise the one for
   * all hubs.
   */
  "userStorage/SaveData": {
    body: Account & { applicationId: string; value: JsonText; panelId?: Id };
    reply: Reply;
  };
}
