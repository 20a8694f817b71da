import type { DeviceRecord } from "../src/wire/devices";
import type { SystemState } from "../src/wire/hubs";
import type { PollingReply } from "../src/wire/polling";
import type { UserRecord } from "../src/wire/users";
import type { Account } from "./cloud";
import type { Hub, Member } from "./hub";
import { installationInfo } from "./installer";

/** Lists that every reply with changes contains, by the first part of their keys in the journal. */
const lists = {
  device: { changed: "stateDevices", gone: "deletedDevices" },
  rule: { changed: "rules", gone: "deletedRules" },
  user: { changed: "users", gone: "deletedUsers" },
} as const;

const systemFields = [
  "ArmType",
  "Partition",
  "ArmDelayedState",
  "ArmForcedState",
  "AlarmState",
  "AlarmStateTime",
  "DeviceName",
  "FrtState",
  "IsPanelOffline",
] as const satisfies (keyof SystemState)[];

/**
 * Returns the hub's complete state, or only what has changed since an earlier reply's
 * `lastUpdateTime`.
 */
export function poll(hub: Hub, viewer: Account, since?: string): PollingReply {
  observe(hub);
  const entries = hub.journal.since(since);
  const lastUpdateTime = hub.clock.stamp();
  const userMessages = hub.messages.splice(0);
  // Every reply says which hub it is about.
  const panelInfo = infoOf(hub);
  if (since !== undefined && !entries.length && !userMessages.length) {
    return { Response: 0, hasUpdate: false, lastUpdateTime, panelInfo };
  }
  const sections: Record<string, unknown> = {};
  const rows: Record<string, object[]> = {
    stateDevices: [],
    deletedDevices: [],
    rules: [],
    deletedRules: [],
    users: [],
    deletedUsers: [],
  };
  for (const { key, text, at, isGone } of entries) {
    const value = JSON.parse(text);
    const [section = "", id] = key.split("/");
    if (id === undefined) sections[section] = value;
    if (section === "device") value.updateTime = at;
    if (section === "user" && value.email !== viewer.email) {
      Object.assign(value, { userStorages: [], PackageOfferings: [] });
    }
    if (section in lists) {
      const { changed, gone } = lists[section as keyof typeof lists];
      rows[isGone ? gone : changed]?.push(isGone && section === "user" ? { id: value.id } : value);
    }
  }
  return {
    Response: 0,
    hasUpdate: true,
    lastUpdateTime,
    panelInfo,
    userMessages,
    ...sections,
    ...rows,
  };
}

/**
 * Records the hub's present state. Without this, a change that is undone before the next poll would
 * go unnoticed.
 */
export function observe(hub: Hub) {
  hub.journal.note(hub.lag ? describeLate(hub) : describe(hub), hub.clock.stamp());
}

/** Returns the hub as it was `hub.lag` seconds ago, but armed or disarmed as it is now. */
function describeLate(hub: Hub) {
  const { unreported, lag, clock } = hub;
  const present = describe(hub);
  unreported.push({ at: clock.now(), sections: structuredClone(present) });
  const due = clock.now() - lag * 1000;
  while (unreported[1] && unreported[1].at <= due) unreported.shift();
  const atOnce = ["panelState", "systemState"].map((name) => [name, present.get(name)] as const);
  return new Map([...(unreported[0]?.sections ?? []), ...atOnce]);
}

function infoOf(hub: Hub) {
  return { PanelId: hub.id, Name: hub.name, SerialNumber: hub.serialNumber };
}

/** Returns everything that polls can contain, by section or by list and id. */
function describe(hub: Hub) {
  const systemState = Object.fromEntries(systemFields.map((field) => [field, hub.state[field]]));
  return new Map<string, unknown>([
    ["panelInfo", infoOf(hub)],
    ["panelState", hub.state],
    ["systemState", systemState],
    ["panelSettings", hub.settings],
    ["panelConfigurations", hub.configurations],
    ["panelCapabilities", hub.capabilities],
    ["currentPanelServicePackage", hub.plan],
    ["emergencyContactList", hub.contacts],
    ["panelServiceModeInfo", hub.serviceMode],
    ["externalParties", hub.externalParties],
    ["panelInstallationInfo", installationInfo(hub, hub.id)],
    ["synchronizationStatuses", hub.synchronization],
    ["processProgress", hub.progress],
    ...hub.devices.map((device) => [`device/${device.PkId}`, deviceRecord(hub, device)] as const),
    ...hub.rules.map((rule) => [`rule/${rule.Id}`, rule] as const),
    ...hub.members.map((member) => [`user/${member.id}`, userRecord(member)] as const),
  ]);
}

/**
 * Adds the state of the installer mode to a repeater's record. For the hub this is a section of its
 * own.
 */
function deviceRecord(hub: Hub, device: DeviceRecord): DeviceRecord {
  const panelId = device.panelState?.PanelId;
  if (panelId === undefined) return device;
  return { ...device, panelInstallationInfo: installationInfo(hub, panelId) };
}

function userRecord({ account, ...member }: Member): UserRecord {
  return {
    id: member.id,
    name: account.name,
    email: account.email,
    phoneNumber: account.phone,
    roleId: member.roleId,
    languageCode: account.languageCode,
    accessCode: member.accessCode,
    canViewComfortVideo: member.canViewComfortVideo,
    canAccessSmokeCannon: member.canAccessSmokeCannon,
    passwordExpirationDays: 365,
    userReadTermsAndConditions: account.readTerms,
    eulaLastUpdatedTime: "2026-01-01T00:00:00Z",
    emailConfirmationStatus: account.emailConfirmation,
    userNotificationsSettings: member.notifications,
    userStorages: [...member.storages, ...account.storages],
    PackageOfferings: member.offers,
  };
}
