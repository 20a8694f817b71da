import { attemptEach } from "@/base/attempt";
import { PubSubService } from "@/base/bus";
import { Model } from "@/base/model";
import { codes } from "@/codes";
import { sameId, sameText } from "@/lib/ids";
import { errorManager } from "@/services/requests/error_manager";
import { dataModel } from "@/services/session/data_model";
import { forHub } from "@/services/session/lifetime";
import type { PanelState } from "@/wire/hubs";
import type { PollingReply } from "@/wire/polling";
import type { Id, Time } from "@/wire/reply";
import type { ShortcutRecord } from "@/wire/storage";
import type { UserRecord } from "@/wire/users";

declare module "@/base/bus" {
  interface Topics {
    "UpdateAgent:changePackageOffering": undefined;
  }
}

/** What the app keeps on the server for one user of one hub. */
export interface PanelLevel {
  shortcuts?: readonly ShortcutRecord[];
  lastAccessCodeLength?: number;
  skipInstallationToolAttentionMessage?: boolean;
}

/** What the app keeps on the server for one user on all hubs. */
export interface AllPanelsLevel {
  /** The PIN's digest. */
  pincode?: string;
}

/** A service plan that is offered to the user, as a notice for the info center. */
interface PackageNotice {
  id: number;
  Name: string;
  body: string;
  sentTime: Time;
  isRemovable: true;
  isExpandable: true;
  isExpanded?: boolean;
  errorCode: number;
}

/** The sections of the last reply and of earlier ones, and what the last request asked for. */
interface PollingResult extends PollingReply {
  /** The hub that the last request was for. */
  requestPanelId: Id;
  /** When it was sent. */
  requestedAt: number;
  /** The request was for everything, not for what changed. */
  overwrite: boolean;
  /** Null if the stored text can't be read. Undefined until a reply has contained it. */
  userStorageDataPanelLevel: PanelLevel | null;
  userStorageDataAllPanelsLevel: AllPanelsLevel | null;
  userPackageOffering: PackageNotice[];
}

/** Leaves out empty entries, so that the rest of the list can be used. */
const entriesOf = <Entry>(list: readonly Entry[] | null | undefined): Entry[] =>
  (list ?? []).filter(Boolean);

/** The data that polls have returned, section by section. */
class PollingRecord {
  readonly pollingModel = forHub(new Model<PollingResult>());

  /** The logged-in user's own record, if the last reply contained it. */
  getCurrentUser(): UserRecord | undefined {
    const name = dataModel.session.get("username");
    return this.getUpdatedUsers().find(({ email }) => sameText(email, name));
  }

  updatePackageOffering(): void {
    const offers = this.getCurrentUser()?.PackageOfferings;
    if (offers) {
      const before = this.pollingModel.get("userPackageOffering") ?? [];
      const notices = attemptEach(
        offers,
        ({ Id, Title, Body, SentTime }): PackageNotice => ({
          id: Id,
          Name: Title,
          body: Body,
          sentTime: SentTime,
          isRemovable: true,
          isExpandable: true,
          isExpanded: before.find((notice) => notice.id === Id)?.isExpanded,
          errorCode: codes.deviceErrors.packageOffering,
        }),
      );
      this.pollingModel.set({ userPackageOffering: notices });
    }
    PubSubService.publish("UpdateAgent:changePackageOffering");
  }

  updateUserPackageOffering(id: Id, fields: Partial<PackageNotice>): void {
    for (const notice of this.pollingModel.get("userPackageOffering") ?? []) {
      if (sameId(notice.id, id)) Object.assign(notice, fields);
    }
  }

  removeUserPackageOffering(id: Id): void {
    const notices = this.pollingModel.get("userPackageOffering") ?? [];
    this.pollingModel.set({
      userPackageOffering: notices.filter((notice) => !sameId(notice.id, id)),
    });
  }

  /**
   * Whether the poll whose events are running was sent at this time or later, and the server has
   * accepted it. Only true during these events, since the next poll then replaces the time.
   */
  isThisPollNewerThan(time: number): boolean {
    return !this.isThisPollOlderThan(time) && !this.pollingModel.get("Response");
  }

  /**
   * Whether the poll whose events are running was sent before this time. If a change was accepted
   * then, the poll may still return the old record, and the next change would send that.
   */
  isThisPollOlderThan(time: number): boolean {
    return (this.pollingModel.get("requestedAt") ?? 0) < time;
  }

  isOverwriteMode = () => Boolean(this.pollingModel.get("overwrite"));
  isHasUpdate = () => Boolean(this.pollingModel.get("hasUpdate"));

  /** The hub's state. If the last reply had no changes, only whether the hub is offline. */
  getPanelState(): Partial<PanelState> {
    const IsPanelOffline = this.isHubOffline();
    return this.isHasUpdate()
      ? { ...this.pollingModel.get("panelState"), IsPanelOffline }
      : { IsPanelOffline };
  }

  /** Also true until a reply has contained the hub's state. */
  isHubOffline(): boolean {
    return this.pollingModel.get("panelState")?.IsPanelOffline ?? true;
  }

  /** Whether an alarm was on at the last report. The home screen judges it by the same fields. */
  isAlarmed(): boolean {
    const { systemState, panelState } = this.pollingModel.attributes;
    return Boolean(systemState?.AlarmState ?? panelState?.AlarmState);
  }

  getPanelServicePackage() {
    const plan = this.getPanelService();
    return this.isHasUpdate() || plan?.distributorId ? plan : undefined;
  }

  /** Returns the results of commands. The error manager looks for failures among them. */
  getUserMessage() {
    const messages = entriesOf(this.pollingModel.get("userMessages"));
    errorManager.setUserMessages(messages);
    return messages;
  }

  getSystemState = () => this.pollingModel.get("systemState");
  getSynchronizationStatuses = () => entriesOf(this.pollingModel.get("synchronizationStatuses"));
  getPanelInfo = () => this.pollingModel.get("panelInfo");
  getPanelSettings = () => this.pollingModel.get("panelSettings");
  getPanelConfigurations = () => this.pollingModel.get("panelConfigurations");
  getPanelCapability = () => this.pollingModel.get("panelCapabilities");
  getPanelService = () => this.pollingModel.get("currentPanelServicePackage") ?? undefined;
  getUpdatedDevices = () => entriesOf(this.pollingModel.get("stateDevices"));
  /**
   * Whether the reply contains a list of devices. An empty list means that there are none, a
   * missing one (or null) that nothing is known.
   */
  isDeviceListThere = () => Array.isArray(this.pollingModel.get("stateDevices"));
  getDeletedDevices = () => entriesOf(this.pollingModel.get("deletedDevices"));
  getUpdatedUsers = () => entriesOf(this.pollingModel.get("users"));
  getDeletedUsers = () => entriesOf(this.pollingModel.get("deletedUsers"));
  getUpdatedRules = () => entriesOf(this.pollingModel.get("rules"));
  isRuleListThere = () => Array.isArray(this.pollingModel.get("rules"));
  getDeletedRules = () => entriesOf(this.pollingModel.get("deletedRules"));
  getEmergencyContactList = () => this.pollingModel.get("emergencyContactList");
  getPanelServiceModeInfo = () => this.pollingModel.get("panelServiceModeInfo");
  getExternalParties = () => this.pollingModel.get("externalParties");
  getPanelInstallationInfo = () => this.pollingModel.get("panelInstallationInfo");
  getProcessProgress = () => this.pollingModel.get("processProgress");
  getLastUpdateTime = () => this.pollingModel.get("lastUpdateTime");
  getUserStorageDataPanelLevel = () => this.pollingModel.get("userStorageDataPanelLevel");
  getUserStorageDataAllPanelsLevel = () => this.pollingModel.get("userStorageDataAllPanelsLevel");
  getLastAccessCodeLength = () => this.getUserStorageDataPanelLevel()?.lastAccessCodeLength;
  getSkipInstallationToolAttentionMessage = () =>
    this.getUserStorageDataPanelLevel()?.skipInstallationToolAttentionMessage;
}

export const pollingRecord = new PollingRecord();
