import { attempt } from "@/base/attempt";
import { PubSubService } from "@/base/bus";
import { Vent } from "@/base/vent";
import { closePopup } from "@/lib/popups";
import { isNative } from "@/platform/shell";
import { forHub } from "@/services/session/lifetime";
import type { EmergencyContact } from "@/wire/contacts";
import type { DeviceRecord } from "@/wire/devices";
import type { ExternalParties } from "@/wire/external_parties";
import type {
  PanelCapability,
  PanelConfiguration,
  PanelInfo,
  PanelSettings,
  PanelState,
  ServiceModeInfo,
  SystemState,
} from "@/wire/hubs";
import type { PlanRecord } from "@/wire/plan";
import type { SynchronizationStatus } from "@/wire/polling";
import type { Time } from "@/wire/reply";
import type { RuleRecord } from "@/wire/rules";
import type { UserRecord } from "@/wire/users";
import { type AllPanelsLevel, type PanelLevel, pollingRecord } from "./polling_record";
import { updateAgent } from "./update_agent";

declare module "@/base/bus" {
  interface Topics {
    "DataHandler:pollingUpdated:SystemState": { stateDevices: DeviceRecord[] };
    "DataHandler:pollingReceived:SystemState": {
      systemState?: SystemState | null;
      synchronizationStatuses?: SynchronizationStatus[];
      hasUpdate: boolean;
      /** How many devices this reply changes or removes. */
      updatedDevices: number;
    };
    "dataHandler:updatedDevices:completed": undefined;
  }
}

type CameraPlan = NonNullable<ExternalParties["Cameramanager"]>["ServicePackage"];

/** The modules that use polled data. `connect` sets them, and those that aren't set are skipped. */
export interface Receivers {
  hubState: { updateData(state: Partial<PanelState>): void };
  externalParties: { updateData(parties?: ExternalParties): void };
  servicePlan: {
    updateData(plan?: PlanRecord, lastUpdateTime?: Time, cameraPlan?: CameraPlan): void;
  };
  capabilities: { updateData(list?: PanelCapability[]): void };
  configurations: { updateData(list?: PanelConfiguration[]): void };
  hubSettings: { updateData(info?: PanelInfo, settings?: PanelSettings): void };
  userStorage: { updateData(panel?: PanelLevel | null, allPanels?: AllPanelsLevel | null): void };
  devices: {
    updateData(
      changed: DeviceRecord[],
      deleted: DeviceRecord[],
      options: { overwrite: boolean },
    ): void;
  };
  users: {
    updateData(changed: UserRecord[], deleted: { id: number }[], overwrite: boolean): void;
  };
  rules: {
    updateRules(rules: RuleRecord[], options: { showErrors: boolean; overwrite: boolean }): void;
    removeRules(rules: RuleRecord[], options: { showErrors: boolean }): void;
  };
  serviceMode: { updateServiceMode(info: ServiceModeInfo): void };
  shortcuts: {
    updateShortcuts(
      items: readonly unknown[],
      isRemoval: boolean,
      options: { overwrite: boolean },
    ): void;
  };
  emergencyContacts: { updateData(contacts: EmergencyContact[]): void };
  /** Makes the device models that shortcuts are updated from. */
  devicesParser: { parseDevices(records: DeviceRecord[]): unknown[] };
}

/** How each receiver gets its data. The rows run in their order. */
type HandOver<Context = undefined> = {
  [Name in keyof Receivers]?: (receiver: Receivers[Name], context: Context) => void;
};

const firstWithChanges: HandOver = {
  hubState: (hub) => hub.updateData(pollingRecord.getPanelState()),
  externalParties: (parties) => parties.updateData(pollingRecord.getExternalParties()),
};

const withEveryReply: HandOver = {
  servicePlan: (plan) =>
    plan.updateData(
      pollingRecord.getPanelServicePackage(),
      pollingRecord.getLastUpdateTime(),
      isNative() ? pollingRecord.getExternalParties()?.Cameramanager?.ServicePackage : undefined,
    ),
  capabilities: (capabilities) => capabilities.updateData(pollingRecord.getPanelCapability()),
  configurations: (items) => items.updateData(pollingRecord.getPanelConfigurations()),
  hubSettings: (settings) =>
    settings.updateData(pollingRecord.getPanelInfo(), pollingRecord.getPanelSettings()),
  userStorage: (storage) =>
    storage.updateData(
      pollingRecord.getUserStorageDataPanelLevel(),
      pollingRecord.getUserStorageDataAllPanelsLevel(),
    ),
};

interface Changes {
  /** Whether this is a full reply. Its lists replace the present ones, even when they are empty. */
  overwrite: boolean;
  /** False for the first reply, which contains old changes: their errors aren't shown. */
  showErrors: boolean;
  devicesParser: Receivers["devicesParser"] | undefined;
}

const withChanges: HandOver<Changes> = {
  devices: (registry, { overwrite }) => {
    const changed = pollingRecord.getUpdatedDevices();
    const deleted = pollingRecord.getDeletedDevices();
    const isWhole = overwrite && pollingRecord.isDeviceListThere();
    if (!isWhole && !changed.length && !deleted.length) return;
    registry.updateData(changed, deleted, { overwrite: isWhole });
    PubSubService.publish("dataHandler:updatedDevices:completed");
  },
  users: (users, { overwrite }) => {
    const changed = pollingRecord.getUpdatedUsers();
    const deleted = pollingRecord.getDeletedUsers();
    if (changed.length || deleted.length) users.updateData(changed, deleted, overwrite);
  },
  rules: (rules, { overwrite, showErrors }) => {
    const changed = pollingRecord.getUpdatedRules();
    const deleted = pollingRecord.getDeletedRules();
    const isWhole = overwrite && pollingRecord.isRuleListThere();
    if (isWhole || changed.length) {
      rules.updateRules(changed, { showErrors, overwrite: isWhole });
    }
    if (deleted.length) rules.removeRules(deleted, { showErrors });
  },
  serviceMode: (mode) => {
    const info = pollingRecord.getPanelServiceModeInfo();
    if (info) mode.updateServiceMode(info);
  },
  shortcuts: (shortcuts, { overwrite, devicesParser }) => {
    const items = (rules: RuleRecord[], devices: DeviceRecord[]) => [
      ...rules,
      ...(devicesParser?.parseDevices(devices) ?? []),
    ];
    const changed = items(pollingRecord.getUpdatedRules(), pollingRecord.getUpdatedDevices());
    const deleted = items(pollingRecord.getDeletedRules(), pollingRecord.getDeletedDevices());
    if (changed.length) shortcuts.updateShortcuts(changed, false, { overwrite });
    if (deleted.length) shortcuts.updateShortcuts(deleted, true, { overwrite });
  },
  emergencyContacts: (contacts) => {
    const list = pollingRecord.getEmergencyContactList();
    if (list) contacts.updateData(list);
  },
};

/** Hands the sections of each polled reply to their owners. */
class DataHandler extends Vent {
  /** These four fields come from the last reply with changes, for the debug screen. */
  systemState: Partial<SystemState> = {};
  panelState: Partial<PanelState> = {};
  stateDevices: DeviceRecord[] = [];
  deleteDevices: DeviceRecord[] = [];

  #receivers: Partial<Receivers> = {};
  /** The receivers that threw an error at the last changes. */
  #failing: string[] = [];
  /** Whether the last full reply lacked what is stored for the user. */
  #wasStorageMissing = false;

  connect(receivers: Partial<Receivers>): void {
    Object.assign(this.#receivers, receivers);
  }

  start(): void {
    this.listenTo(updateAgent, "polling:received", this.updateDataAfterPollingReceived);
    // What is stored for the user is read from the reply only after "polling:received". It is
    // passed on again here, since a save has to start from the latest data.
    this.listenTo(updateAgent, "success:getData", () =>
      this.#handOver({ userStorage: withEveryReply.userStorage }, undefined),
    );
    this.listenTo(updateAgent, "polling:updated", this.updateDataAfterPollingUpdated);
  }

  updateDataAfterPollingReceived({ hasUpdate }: { hasUpdate: boolean }): void {
    closePopup("loading");
    const stateDevices = pollingRecord.getUpdatedDevices();
    const deleteDevices = pollingRecord.getDeletedDevices();
    const systemState = pollingRecord.getSystemState();
    if (hasUpdate) {
      this.#handOver(firstWithChanges, undefined);
      this.systemState = { ...systemState };
      this.panelState = pollingRecord.getPanelState();
      this.stateDevices = stateDevices;
      this.deleteDevices = deleteDevices;
      PubSubService.publish("DataHandler:pollingUpdated:SystemState", { stateDevices });
    }
    this.#handOver(withEveryReply, undefined);
    PubSubService.publish("DataHandler:pollingReceived:SystemState", {
      systemState,
      synchronizationStatuses: pollingRecord.getSynchronizationStatuses(),
      hasUpdate,
      updatedDevices: stateDevices.length + deleteDevices.length,
    });
  }

  /** `timestamp` is false for the first reply since polling began. */
  updateDataAfterPollingUpdated({ timestamp }: { timestamp: boolean }): void {
    pollingRecord.getUserMessage();
    const overwrite = pollingRecord.isOverwriteMode();
    const failing = this.#handOver(withChanges, {
      overwrite,
      showErrors: timestamp,
      devicesParser: this.#receivers.devicesParser,
    });
    // The server won't send these changes again, so the next poll asks for everything. A receiver
    // that fails again doesn't cause another full poll.
    const isNew = failing.some((name) => !this.#failing.includes(name));
    if (isNew && !overwrite) updateAgent.forgetUpdateTime();
    this.#failing = failing;
    if (overwrite) this.#askForWhatIsMissing();
  }

  /**
   * Later replies only contain changes. If a full reply lacks the devices, the next poll asks for
   * everything again. If it lacks what is stored for the user, that is tried only once more.
   */
  #askForWhatIsMissing(): void {
    const isStorageMissing = !pollingRecord.getCurrentUser()?.userStorages;
    const isDue = isStorageMissing && !this.#wasStorageMissing;
    if (isDue || !pollingRecord.isDeviceListThere()) updateAgent.forgetUpdateTime();
    this.#wasStorageMissing = isStorageMissing;
  }

  clearData(): void {
    this.#wasStorageMissing = false;
    this.systemState = {};
    this.panelState = {};
    this.stateDevices = [];
    this.deleteDevices = [];
  }

  /** Calls the receivers, and returns the names of those that threw an error. */
  #handOver<Context>(table: HandOver<Context>, context: Context): string[] {
    const failing = Object.entries(table).filter(([name, give]) => {
      const receiver = this.#receivers[name as keyof Receivers];
      return receiver && !attempt(() => give(receiver as never, context));
    });
    return failing.map(([name]) => name);
  }
}

export const dataHandler = forHub(new DataHandler());
