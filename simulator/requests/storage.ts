/*
 * Keeps what an app stores in the cloud: the push token of an account, and JSON values by
 * application id. A value belongs to the account or, if a `panelId` is sent, to its membership of
 * that hub.
 */
import { id, json, just, optional, text } from "../checks";
import { refuse } from "../codes";
import { account, request } from "../endpoint";

export const storage = [
  request(
    "notifications/SetPushToken",
    "account",
    {
      ...account,
      pushToken: text,
      panelId: text,
      applicationType: text,
      phoneType: text,
      deviceIdentifier: text,
      notificationVersion: just("1"),
    },
    ({ pushToken }, { account }) => {
      account.pushToken = pushToken;
    },
  ),
  request(
    "userStorage/SaveData",
    "account",
    { ...account, applicationId: text, value: json, panelId: optional(id) },
    ({ applicationId, value, panelId }, { cloud, account }) => {
      const hub = panelId === undefined ? undefined : cloud.findHub(panelId);
      const member = hub?.members.find((each) => each.account === account);
      // An unknown hub and a hub without this account get the same refusal.
      if (panelId !== undefined && !member) return refuse.NoAssociatedPanel;
      const owner = member ?? account;
      // Replaces the entry with the same application id, so saving twice leaves one.
      owner.storages = [
        ...owner.storages.filter((entry) => entry.appLicationId !== applicationId),
        { appLicationId: applicationId, isPanelLevel: Boolean(member), value },
      ];
    },
  ),
];
