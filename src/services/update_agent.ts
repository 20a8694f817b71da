import Backbone from "backbone";
import { attempt } from "../base/attempt";
import { PubSubService } from "../base/bus";
import { Model } from "../base/model";
import { Vent } from "../base/vent";
import { sameId } from "../lib/ids";
import { onPause } from "../platform/app_life";
import type { PanelState, TemperatureDevice } from "../wire/hubs";
import type { InstallationInfo } from "../wire/installer";
import type { PollingReply } from "../wire/polling";
import type { Id, Time } from "../wire/reply";
import type { UserRecord } from "../wire/users";
import { codes } from "./codes";
import { dataModel } from "./data_model";
import { errorManager } from "./error_manager";
import { pollingPolicy } from "./polling_policy";
import { post } from "./sync";

declare module "../base/bus" {
  interface Topics {
    handleInInstallationMode: undefined;
    "UpdateAgent:changePackageOffering": undefined;
  }
}

/** What the app keeps on the server for one user of one hub. */
export interface PanelLevel {
  shortcuts?: { shortcutId: Id }[];
  lastAccessCodeLength?: number;
  skipInstallationToolAttentionMessage?: boolean;
}

/** What it keeps for the user on all hubs. */
export interface AllPanelsLevel {
  /** The PIN's digest. */
  pincode?: string;
}

/** A service plan that is offered to the user, as a notice for the info center. */
export interface PackageNotice {
  id: number;
  Name: string;
  body: string;
  sentTime: Time;
  isRemovable: true;
  isExpandable: true;
  isExpanded?: boolean;
  errorCode: number;
}

/** The last reply over the earlier ones, and what is known of its request. */
export interface PollingResult extends PollingReply {
  /** The hub that was asked for. */
  requestPanelId: Id;
  /** The request was for everything, not for what changed. */
  overwrite: boolean;
  userStorageDataPanelLevel: PanelLevel;
  userStorageDataAllPanelsLevel: AllPanelsLevel;
  userPackageOffering: PackageNotice[];
}

/** Services that a poll reaches but that themselves listen to the agent. */
interface Neighbours {
  /** Reads the user's storage levels out of the reply, into the polling result. */
  userStorage: { setUserStorageData(): void };
  installation: { updateData(info: InstallationInfo): void };
  cloudCamera: { login(options: { phase: string }): unknown; stopPinging(): void };
}

/** These belong to one reply; of every other section the last one received holds. */
const sectionsOfOneReply = (): Partial<PollingReply> => ({
  hasUpdate: false,
  stateDevices: [],
  deletedDevices: [],
  users: [],
  deletedUsers: [],
  rules: [],
  deletedRules: [],
  userMessages: [],
});

const { errors } = codes;

const stopCodes = [
  errors.WrongPassword,
  errors.NoAssociatedPanel,
  errors.Lockout,
  errors.ServiceSuspended,
  errors.PasswordExpired,
  errors.AppIsOutdated,
];

const pollTimeout = 15_000;

/** Asks the server again and again for the hub's state and announces each answer. */
class UpdateAgent extends Vent {
  readonly pollingModel = new Model<PollingResult>();
  readonly agentModel = new Backbone.Model<{
    /** A reply was processed since polling began. */
    firstPolling: boolean;
    polling: boolean;
    pollingId?: ReturnType<typeof setTimeout>;
  }>({ firstPolling: false, polling: false });

  #neighbours: Partial<Neighbours> = {};
  #isPanelOffline: boolean | undefined;
  /** Each poll, start and stop is a turn, and ends whatever an earlier one left under way. */
  #turn = 0;

  connect(neighbours: Partial<Neighbours>): void {
    Object.assign(this.#neighbours, neighbours);
  }

  start(): void {
    for (const code of stopCodes) {
      errorManager.registerHandler(code, this, () => this.stopPolling());
    }
    this.listenTo(errorManager, "removeLastUpdateTime", () => this.#forgetUpdateTime());
    onPause(() => this.stopPolling());
  }

  /** Starts polling from a reply that the caller has just received. */
  initPolling(reply: PollingReply): void {
    console.log("update_agent: initPolling");
    const turn = this.#beginTurn();
    this.agentModel.set({ polling: true });
    this.pollingModel.set({ overwrite: true }, { silent: true });
    this.#receive(reply, turn);
    if (!this.agentModel.get("polling")) return;
    attempt(() => this.#neighbours.cloudCamera?.login({ phase: "initPolling" }));
  }

  stopPolling(): void {
    console.log("update_agent: stopPolling");
    this.#beginTurn();
    this.agentModel.set({ firstPolling: false, polling: false });
    this.#neighbours.cloudCamera?.stopPinging();
  }

  /** The session or the hub is gone: silently forgets how far polling had come. */
  resetPolling(): void {
    this.#beginTurn();
    this.agentModel.set({ firstPolling: false, polling: false }, { silent: true });
    this.#forgetUpdateTime();
  }

  /** The next poll brings everything and counts as the first. */
  syncFromBackground(): void {
    this.#forgetUpdateTime();
    this.agentModel.set({ firstPolling: false });
  }

  /** Somebody waits for what the hub made of a command. A poll under way isn't given up for it. */
  pollNow(): void {
    if (this.agentModel.get("pollingId") !== undefined) void this.requestUpdate();
  }

  async requestUpdate(): Promise<void> {
    if (!this.agentModel.get("polling")) return;
    const turn = this.#beginTurn();
    const { username = "", password = "" } = dataModel.session.attributes;
    const panelId = dataModel.session.get("panelId") ?? "";
    const lastUpdateTime = this.getLastUpdateTime();
    this.pollingModel.set(
      { requestPanelId: panelId, overwrite: !lastUpdateTime },
      { silent: true },
    );
    const outcome = await post(
      "systemstatus/getState",
      { phoneType: "4", panelId, lastUpdateTime, username, password },
      { doNotThrowError: true, timeout: pollTimeout },
    );
    if (turn !== this.#turn) return;
    if (outcome.kind === "reply") {
      // Who asked for a full poll while this one was under way must still get it.
      const isFullPollDue = lastUpdateTime !== this.getLastUpdateTime();
      this.#receive(outcome.reply, turn, isFullPollDue);
      return;
    }
    if (outcome.kind === "failure") {
      this.#inTurn(turn, [() => pollingPolicy.pollingError(), () => this.trigger("polling:error")]);
    }
    this.#inTurn(turn, [() => this.#scheduleNext()]);
  }

  #receive(reply: PollingReply, turn: number, isFullPollDue = false): void {
    const requested = this.pollingModel.get("requestPanelId");
    const hub = reply.panelInfo?.PanelId;
    if (hub && requested && !sameId(hub, requested)) {
      this.#forgetUpdateTime();
      this.#scheduleNext();
      return;
    }
    const { Response: code, hasUpdate = false } = reply;
    const isLaterPoll = this.firstPollingReceived();
    this.pollingModel.set({ ...sectionsOfOneReply(), ...reply }, { silent: true });
    if (code > 0 || isFullPollDue) this.#forgetUpdateTime();

    this.#inTurn(turn, [
      () => this.pollingModel.trigger("change", this.pollingModel),
      () => {
        if (code === errors.InPanelInstallationMode) {
          PubSubService.publish("handleInInstallationMode");
        }
      },
      () => {
        if (code > 0) errorManager.triggerError(code);
      },
      () => this.agentModel.set({ firstPolling: true }),
      () => pollingPolicy.pollingSuccess(),
      () => this.trigger("polling:received", { hasUpdate }),
      ...(hasUpdate
        ? [
            () => this.#neighbours.userStorage?.setUserStorageData(),
            () => this.#updatePackageOffering(),
            () => this.trigger("polling:updated", { timestamp: isLaterPoll }),
          ]
        : []),
      () => this.#trackOffline(),
      () => {
        const info = this.getPanelInstallationInfo();
        if (info) this.#neighbours.installation?.updateData(info);
      },
      () => this.#scheduleNext(),
      () => {
        if (hasUpdate) this.#logArmState();
      },
      () => this.pollingModel.trigger("sync", this.pollingModel),
    ]);
  }

  /** A step that fails is reported and stops no other; one that ends the turn is the last. */
  #inTurn(turn: number, steps: (() => void)[]): void {
    for (const step of steps) {
      if (turn !== this.#turn) return;
      attempt(step);
    }
  }

  #beginTurn(): number {
    clearTimeout(this.agentModel.get("pollingId"));
    this.agentModel.unset("pollingId");
    this.#turn += 1;
    return this.#turn;
  }

  #scheduleNext(): void {
    const pollingId = setTimeout(() => this.requestUpdate(), pollingPolicy.get("interval"));
    this.agentModel.set({ pollingId });
  }

  #forgetUpdateTime(): void {
    this.pollingModel.unset("lastUpdateTime", { silent: true });
  }

  #trackOffline(): void {
    const before = this.#isPanelOffline;
    this.#isPanelOffline = this.#isHubOffline();
    if (before !== undefined && before !== this.#isPanelOffline) {
      this.trigger("polling:panelStateOfflineChanged");
    }
  }

  #logArmState(): void {
    const { AlarmState, ArmDelayedState, ArmType } = this.pollingModel.get("panelState") ?? {};
    console.log(
      `alarmState: ${AlarmState} ArmDelayedState: ${ArmDelayedState} ArmType: ${ArmType}`,
    );
  }

  /** The logged-in user's own record, when the last reply brought it. */
  getCurrentUser(): UserRecord | undefined {
    const name = dataModel.session.get("username")?.toLowerCase();
    return this.getUpdatedUsers().find((user) => user.email.toLowerCase() === name);
  }

  #updatePackageOffering(): void {
    const offers = this.getCurrentUser()?.PackageOfferings;
    if (offers) {
      const before = this.pollingModel.get("userPackageOffering") ?? [];
      const notices = offers.map(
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

  setNewDeviceTemperature(device: TemperatureDevice): void {
    const settings = this.getPanelSettings();
    if (settings) settings.DefaultTemperatureDevice = device;
  }

  firstPollingReceived = () => Boolean(this.agentModel.get("firstPolling"));
  isOverwriteMode = () => Boolean(this.pollingModel.get("overwrite"));
  isHasUpdate = () => Boolean(this.pollingModel.get("hasUpdate"));

  /** Without news only whether the hub is offline. */
  getPanelState(): Partial<PanelState> {
    const IsPanelOffline = this.#isHubOffline();
    return this.isHasUpdate()
      ? { ...this.pollingModel.get("panelState"), IsPanelOffline }
      : { IsPanelOffline };
  }

  /** A hub that no reply has told anything of can't be reached. */
  #isHubOffline(): boolean {
    return this.pollingModel.get("panelState")?.IsPanelOffline ?? true;
  }

  getPanelServicePackage() {
    const plan = this.getPanelService();
    return this.isHasUpdate() || plan?.distributorId ? plan : undefined;
  }

  /** The command results; the error manager looks for failures among them. */
  getUserMessage() {
    const messages = this.pollingModel.get("userMessages");
    errorManager.setUserMessages(messages);
    return messages;
  }

  getSystemState = () => this.pollingModel.get("systemState");
  getSynchronizationStatuses = () => this.pollingModel.get("synchronizationStatuses");
  getPanelInfo = () => this.pollingModel.get("panelInfo");
  getPanelSettings = () => this.pollingModel.get("panelSettings");
  getPanelConfigurations = () => this.pollingModel.get("panelConfigurations");
  getPanelCapability = () => this.pollingModel.get("panelCapabilities");
  getPanelService = () => this.pollingModel.get("currentPanelServicePackage");
  getUpdatedDevices = () => this.pollingModel.get("stateDevices") ?? [];
  getDeletedDevices = () => this.pollingModel.get("deletedDevices") ?? [];
  getUpdatedUsers = () => this.pollingModel.get("users") ?? [];
  getDeletedUsers = () => this.pollingModel.get("deletedUsers") ?? [];
  getUpdatedRules = () => this.pollingModel.get("rules") ?? [];
  getDeletedRules = () => this.pollingModel.get("deletedRules") ?? [];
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

export const updateAgent = new UpdateAgent();
