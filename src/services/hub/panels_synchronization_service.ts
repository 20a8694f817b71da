import { PubSubService, type Topics } from "@/base/bus";
import { Model } from "@/base/model";
import { codes } from "@/codes";
import { sameId } from "@/lib/ids";
import { runtimeService } from "@/services/phone/runtime_service";
import { updateAgent } from "@/services/polling/update_agent";
import { forHub } from "@/services/session/lifetime";
import type { SystemState } from "@/wire/hubs";
import type { SynchronizationStatus } from "@/wire/polling";
import type { Id, Time } from "@/wire/reply";
import { panelSettings } from "./panel_settings";
import { hubState } from "./panel_state";
import {
  differs,
  findPartialArm,
  isReached,
  type RequestKind,
  requestKinds,
} from "./synchronization/arm_mismatch";
import {
  type Devices,
  describeOffline,
  describeOnline,
  getRepeaters,
  hasPower,
  type Repeater,
  type RepeaterData,
  stateOf,
} from "./synchronization/repeaters";
import { SynchronizationSteps, type SyncMessage } from "./synchronization/steps";

declare module "@/base/bus" {
  interface Topics {
    "PanelsSynchronizationService:SystemAlarmed": { systemState: Partial<SystemState> };
    "PanelsSynchronizationService:UpdateAlarm": { systemState: Partial<SystemState> };
    "PanelsSynchronizationService:UpdatedRepeatersData": RepeatersData;
  }
}

/** By the repeaters' `PkId`. */
export type RepeatersData = Record<Id, RepeaterData>;

export interface System extends SystemState {
  /** Whether the hub and all its repeaters are offline. */
  IsSystemOffline: boolean;
  PartialArm: RequestKind;
  /**
   * The arm type of the whole system while `ArmType` contains the hub's, since a repeater differs
   * from the hub. Otherwise null.
   */
  SystemArmType: number | null;
}

/** A row of the info center about a hub or repeater that hasn't taken over all changes yet. */
interface SyncTrouble {
  panelSyncError: true;
  Name: string | undefined;
  Type: number;
}

const { alarms, armTypes, deviceTypes } = codes;

const fieldsFromHub = [
  "ArmType",
  "ArmForcedState",
  "ArmDelayedState",
  "AlarmState",
  "AlarmStateTime",
  "Partition",
  "DeviceName",
] as const;

/** The hub and its repeaters as one system. */
class PanelsSynchronizationService extends Model<System> {
  #devices: Devices | undefined;
  #system: Partial<System> = {};
  #repeatersData: RepeatersData = {};
  #mismatching: Id[] = [];
  /**
   * When the repeaters last had a new state to take over. `undefined` once their time for it is
   * over.
   */
  #changedAt: number | undefined;
  #sentRequest: RequestKind = requestKinds.none;
  #steps = new SynchronizationSteps();
  /** The statuses of a poll whose devices haven't been stored yet. */
  #heldStatuses: SynchronizationStatus[] | undefined;

  connect({ devices }: { devices: Devices }): void {
    this.#devices = devices;
  }

  start(): void {
    PubSubService.subscribe("DataHandler:pollingReceived:SystemState", (message) =>
      this.onPollingReceived(message),
    );
    PubSubService.subscribe("DevicesManager:updated", () => this.onDevicesManagerUpdated());
    // A reply without changes may say all the same that the hub was lost or is back.
    this.listenTo(updateAgent, "polling:panelStateOfflineChanged", this.#updateSystem);
  }

  clearData(): void {
    this.#system = {};
    this.#repeatersData = {};
    this.#mismatching = [];
    this.#changedAt = undefined;
    this.#sentRequest = requestKinds.none;
    this.#steps.clear();
    this.#heldStatuses = undefined;
  }

  onPollingReceived(message: Topics["DataHandler:pollingReceived:SystemState"]): void {
    const { systemState, synchronizationStatuses = [], hasUpdate, updatedDevices } = message;
    if (hasUpdate) {
      hubState.updateSystemState(systemState);
      this.#takeSystemState(systemState);
      this.#heldStatuses = updatedDevices > 0 ? synchronizationStatuses : undefined;
      if (!this.#heldStatuses) this.#updateSystem();
    }
    this.#steps.follow(synchronizationStatuses, this.#devices);
    this.#findMismatches();
  }

  onDevicesManagerUpdated(): void {
    const statuses = this.#heldStatuses;
    if (!statuses) return;
    this.#heldStatuses = undefined;
    this.#updateSystem();
    this.#steps.follow(statuses, this.#devices);
  }

  #takeSystemState(told: Partial<SystemState> | null | undefined): void {
    const state = told ?? hubState.attributes;
    const before = this.#system;
    const missing = fieldsFromHub.filter((field) => state[field] === undefined);
    const fromHub = Object.fromEntries(missing.map((field) => [field, hubState.get(field)]));
    this.#system = { ...state, ...fromHub };
    const hasChanged = (["ArmType", "Partition", "ArmDelayedState"] as const).some(
      (field) => before[field] !== this.#system[field],
    );
    if (hasChanged) this.#changedAt = Date.now();
    // The system was disarmed after the user's request to arm it. A repeater that is still armed
    // for a moment doesn't mean that the request failed in part.
    const wasArmed = before.ArmType !== undefined && before.ArmType !== armTypes.Disarmed;
    const isDisarmed = this.#system.ArmType === armTypes.Disarmed;
    if (wasArmed && isDisarmed && this.#sentRequest === requestKinds.arm) {
      this.#sentRequest = requestKinds.none;
    }
  }

  #updateSystem(): void {
    const system = this.#system;
    const repeaters = getRepeaters(this.#devices);
    const isHubOffline = hubState.isPanelOffline();
    const isSystemOffline = isHubOffline && repeaters.every(isOffline);
    const isAlarmed = Boolean(system.AlarmState);
    const isArming = !isHubOffline && system.ArmDelayedState === 1;
    const hadNotes = Object.keys(this.#repeatersData).length > 0;

    Object.assign(system, { IsPanelOffline: isHubOffline, IsSystemOffline: isSystemOffline });
    this.#repeatersData = {};
    const hasNotes = !isAlarmed && !isArming;
    if (hasNotes && !isSystemOffline) {
      for (const repeater of repeaters) this.#note(repeater, isHubOffline);
    }
    this.#show(repeaters, isHubOffline);

    const topic = isAlarmed ? "SystemAlarmed" : "UpdateAlarm";
    PubSubService.publish(`PanelsSynchronizationService:${topic}`, { systemState: system });
    if (hasNotes || hadNotes) this.#publishRepeatersData();
  }

  /**
   * Adds what the home screen shows about a repeater. If the hub is offline, every repeater is
   * shown, otherwise only those with a trouble.
   */
  #note(repeater: Repeater, isHubOffline: boolean): void {
    const key = keyOf(repeater);
    if (isOffline(repeater)) {
      this.#forgetMismatch(key);
      if (isHubOffline || this.#hasDevices(repeater)) {
        this.#repeatersData[key] = describeOffline(repeater);
      }
    } else if (isHubOffline || !hasPower(stateOf(repeater))) {
      this.#repeatersData[key] = describeOnline(repeater);
    }
    if (!isHubOffline && this.#mismatching.includes(key)) this.#checkMismatch(repeater);
  }

  #hasDevices(repeater: Repeater): boolean {
    const { PanelId } = stateOf(repeater);
    return Boolean(this.#devices?.some((device) => sameId(device.get("PanelId"), PanelId)));
  }

  #show(repeaters: Repeater[], isHubOffline: boolean): void {
    const system = this.#system;
    system.PartialArm = requestKinds.none;
    if (!isHubOffline) this.#compare(repeaters.filter((repeater) => !isOffline(repeater)));
    const keys = repeaters.map(keyOf);
    this.#mismatching = this.#mismatching.filter((key) => keys.includes(key));
    if (this.#mismatching.length) this.#showHubInstead();
    else this.set({ ...system, SystemArmType: null });
  }

  #compare(online: Repeater[]): void {
    const system = this.#system;
    const hub = hubState.attributes;
    const hasNews = online.some(
      (repeater) => !this.#mismatching.includes(keyOf(repeater)) && differs(stateOf(repeater), hub),
    );
    if (hasNews) this.#changedAt ??= Date.now();
    if (!this.#sentRequest) return;
    system.PartialArm = findPartialArm(this.#sentRequest, system, hub, online.map(stateOf));
    // The request has been carried out. Later differences have another cause.
    if (!system.PartialArm && isReached(this.#sentRequest, system)) {
      this.#sentRequest = requestKinds.none;
    }
  }

  #showHubInstead(): void {
    this.#sentRequest = requestKinds.none;
    this.#system.PartialArm = requestKinds.none;
    const { ArmType, Partition } = hubState.attributes;
    this.set({ ...this.#system, SystemArmType: this.#system.ArmType ?? null, ArmType, Partition });
  }

  /** Finds the repeaters that still differ from the hub after the time they had to follow it. */
  #findMismatches(): void {
    const timeout = Number(runtimeService.get("repeatersSynchronizationTimeout"));
    if (this.#changedAt === undefined || Date.now() - this.#changedAt <= timeout) return;
    if (this.#system.ArmDelayedState === 1) return;
    this.#changedAt = undefined;
    this.#mismatching = [];
    if (hubState.isPanelOffline()) return;
    for (const repeater of getRepeaters(this.#devices)) this.#checkMismatch(repeater);
    if (!this.#mismatching.length) return;
    this.#publishRepeatersData();
    this.#showHubInstead();
  }

  #checkMismatch(repeater: Repeater): void {
    const key = keyOf(repeater);
    this.#forgetMismatch(key);
    if (isOffline(repeater) || !differs(stateOf(repeater), hubState.attributes)) return;
    this.#mismatching.push(key);
    this.#repeatersData[key] = describeOnline(repeater);
  }

  #forgetMismatch(key: Id): void {
    this.#mismatching = this.#mismatching.filter((each) => each !== key);
  }

  #publishRepeatersData(): void {
    PubSubService.publish("PanelsSynchronizationService:UpdatedRepeatersData", this.#repeatersData);
  }

  /**
   * Call it before an arm request (1) or a disarm request (2), so that the app notices if only some
   * units follow it.
   */
  isSentArmingRequest(kind: RequestKind): void {
    this.#sentRequest = kind;
  }

  checkSyncStatus(counts: (repeater: Repeater) => boolean = () => true): SyncTrouble[] {
    const hub = {
      state: hubState.attributes,
      Name: panelSettings.getCurrentPanelName(),
      Type: deviceTypes.ControlPanel,
    };
    const repeaters = getRepeaters(this.#devices)
      .filter(counts)
      .map((repeater) => ({
        state: stateOf(repeater),
        Name: repeater.get("Name"),
        Type: deviceTypes.SmartRepeater,
      }));
    return [hub, ...repeaters]
      .filter(({ state }) => !(state.IsSynchronized ?? true))
      .map(({ Name, Type }) => ({ panelSyncError: true, Name, Type }));
  }

  isSystemSynced = () => this.checkSyncStatus().length === 0;
  /**
   * Whether users and tags can be removed now. A repeater that is offline doesn't count: it may be
   * gone for good, and nobody could ever be removed.
   */
  allowsRemoval = () => this.checkSyncStatus((repeater) => !isOffline(repeater)).length === 0;
  /** Also true while nothing has been reported. */
  isAlarmActive = () => this.get("AlarmState") !== alarms.none;
  /** True only if an alarm has been reported. */
  isAlarmed = () => Boolean(this.get("AlarmState"));
  getRepeatersData = () => this.#repeatersData;
  getSyncStatusForPanel = (panelId: Id) => this.#steps.get(panelId);

  /** Returns when the step ended, or nothing if it hasn't. */
  isSynchronizationStepEnded(
    { allStatuses }: Pick<SyncMessage, "allStatuses">,
    type: string,
    panelId: number,
  ): Time | null | undefined {
    return allStatuses
      .find((status) => sameId(status.panelId, panelId))
      ?.synchronizationSteps.find((step) => step.synchronizationType === type)
      ?.endSynchronizationTime;
  }
}

function keyOf(repeater: Repeater): Id {
  return repeater.get("PkId") ?? "";
}

function isOffline(repeater: Repeater): boolean {
  return Boolean(stateOf(repeater).IsPanelOffline);
}

export const panelsSynchronizationService = forHub(new PanelsSynchronizationService());
