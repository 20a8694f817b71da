import type Backbone from "backbone";
import { PubSubService } from "@/base/bus";
import { Model } from "@/base/model";
import { codes } from "@/codes";
import { sameId } from "@/lib/ids";
import { waitUntil } from "@/lib/wait";
import { storage } from "@/platform/storage";
import { isAccepted, post } from "@/services/requests/sync";
import { tellUnexplained } from "@/services/requests/unexplained";
import { accountFields, dataModel } from "@/services/session/data_model";
import { forHub, untilSessionEnds, whileSessionLasts } from "@/services/session/lifetime";
import type { DeviceRecord } from "@/wire/devices";
import type { PanelState, SystemState } from "@/wire/hubs";
import type { Id, Reply } from "@/wire/reply";
import {
  type CommunicationTrouble,
  describeBackupChannel,
  describeTrouble,
  getPanelCommErrorStatus,
} from "./communication_troubles";
import { panelSettings } from "./panel_settings";

declare module "@/base/bus" {
  interface Topics {
    "PanelState:FastResponseStateChanged": number;
    "PanelState:FastResponseCalled": Reply;
  }
}

type Device = Backbone.Model<Partial<DeviceRecord>>;

interface Neighbours {
  devices: {
    getDevicesByTypes(types: number[]): Device[];
    getDevicesBySubType(subType: number): Device[];
    remove(device: Device): unknown;
  };
  troubleFilter: {
    serialize(): { statusFilter: string };
    initialize(entries: { serialNumber: number }[]): void;
  };
  plan: {
    getServicePackageId(): number | undefined;
    getServicePackageSettingsItem(name: string): string | undefined;
  };
}

const { alarms, backupChannelStatusCodes, deviceTypes, frtState, subdeviceTypes } = codes;
const { movedToGSM, movedToEthernet, noSIM, noGSM } = codes.panelCommErrorStatus;

/** The communication troubles that the info center shows until the user chooses otherwise. */
const defaultFilter = [movedToGSM, movedToEthernet, noSIM, noGSM];

/** The settings with which a service plan can switch off some of these troubles. */
const planSettings: Record<number, string> = {
  [movedToGSM]: "NotificationsFiltersMovedToCellularBackupChannel",
  [noSIM]: "NotificationsFiltersNoSimInsertedOrSimNotReady",
};

/** How long polls may take to show a guard who was called, in milliseconds. */
const reportTimeout = 50_000;

/** The hub's own state, as the last poll reported it. */
class HubState extends Model<PanelState> {
  #neighbours: Partial<Neighbours> = {};
  #systemState: Partial<SystemState> | null | undefined;
  #isFilterInitialized = false;
  #isCallingGuard = false;

  connect(neighbours: Partial<Neighbours>): void {
    Object.assign(this.#neighbours, neighbours);
  }

  start(): void {
    // The devices of a poll are stored after the hub's state, so the controllers are checked again.
    PubSubService.subscribe("DevicesManager:updated", () => this.#tidyZwaveControllers());
    PubSubService.subscribe("eraseDefaultFilterValuesOnLogout", () =>
      this.eraseDefaultFilterValuesOnLogout(),
    );
  }

  updateData(state: Partial<PanelState>): void {
    this.set(state);
    this.#tidyZwaveControllers();
    this.getFastResponseState(true);
  }

  updateOfflineState({ IsPanelOffline }: Partial<PanelState>): void {
    this.set({ IsPanelOffline });
  }

  /**
   * Called after `updateData` of the same poll, so the state of the fast response is published once
   * more.
   */
  updateSystemState(state: Partial<SystemState> | null | undefined): void {
    this.#systemState = state;
    this.getFastResponseState(true);
  }

  clearData(): void {
    this.#systemState = undefined;
    this.#isCallingGuard = false;
    this.#isFilterInitialized = false;
  }

  /** Also true while nothing is known about the hub. */
  isPanelOffline = () => this.get("IsPanelOffline") ?? true;
  /** False while nothing is known about the hub. */
  isKnownToBeOffline = () => this.get("IsPanelOffline") === true;
  /** Also true while nothing is known about the hub. */
  isAlarmActive = () => this.get("AlarmState") !== alarms.none;
  isBackupChannelFailed = () => this.get("BackupChannelStatus") === backupChannelStatusCodes.Failed;

  /** Returns the state of the hub or repeater with this id. */
  getPanelStateFromPanelId(id: Id): Partial<PanelState> | undefined {
    if (sameId(this.get("PanelId"), id)) return this.attributes;
    return this.#repeaters()
      .map((repeater) => repeater.get("panelState"))
      .find((state) => sameId(state?.PanelId, id));
  }

  #repeaters(): Device[] {
    return this.#neighbours.devices?.getDevicesByTypes([deviceTypes.SmartRepeater]) ?? [];
  }

  /**
   * Removes a Z-Wave controller that was taken off the hub or replaced, since it may still be in
   * the registry. Controllers of repeaters stay, and so do remote controls, which have another
   * `Id`.
   */
  #tidyZwaveControllers(): void {
    const { devices } = this.#neighbours;
    const controllers = (devices?.getDevicesBySubType(subdeviceTypes.ZWaveController) ?? []).filter(
      (device) => device.get("Id") === 0 && sameId(device.get("PanelId"), this.get("PanelId")),
    );
    const [first, second] = controllers;
    if (!devices || !first) return;
    if (this.get("IsZWaveEnabled") === false) devices.remove(first);
    else if (second && controllers.length === 2) {
      const isSecondLater = (second.get("updateTime") ?? "") > (first.get("updateTime") ?? "");
      devices.remove(isSecondLater ? first : second);
    }
  }

  /** Returns the state of the fast response. Also publishes it if `isPublished` is set. */
  getFastResponseState(isPublished = false): number {
    const { AlarmState, FrtState } = this.#systemState ?? this.attributes;
    const isOffered = AlarmState === alarms.AlarmOn && typeof FrtState === "number";
    const state = isOffered ? FrtState : frtState.Normal;
    if (isPublished) PubSubService.publish("PanelState:FastResponseStateChanged", state);
    return state;
  }

  isCallingForFastResponse = () => this.#isCallingGuard;

  /**
   * Requests a fast response unit. Each request costs the user money, so no second one is sent
   * until the first has failed, or a poll shows the unit or the end of the alarm.
   */
  async callForFastResponse(): Promise<void> {
    if (this.#isCallingGuard) return;
    const tellCalling = whileSessionLasts((isCalling: boolean) => {
      this.#isCallingGuard = isCalling;
      this.getFastResponseState(true);
    });
    tellCalling(true);
    const panelId = Number(dataModel.session.get("panelId"));
    const ended = untilSessionEnds();
    const outcome = await post("Panels/FastResponse", { ...accountFields(), panelId });
    if (isAccepted(outcome)) {
      PubSubService.publish("PanelState:FastResponseCalled", outcome.reply);
      const limit = Date.now() + reportTimeout;
      const isShown = () => this.getFastResponseState() !== frtState.Alarm;
      await waitUntil(() => isShown() || Date.now() > limit, ended);
    }
    tellCalling(false);
    tellUnexplained(outcome);
  }

  /**
   * Returns the troubles with the connection of the hub and its repeaters, except for those that
   * the user has filtered out.
   */
  checkPanelStatusAndSettings(): CommunicationTrouble[] {
    this.initializeFilter();
    const shown = this.#serializeFilter();
    const hub = { state: this.attributes, settings: panelSettings.get("Value"), isRepeater: false };
    const repeaters = this.#repeaters().map((repeater) => ({
      state: repeater.get("panelState") ?? {},
      settings: repeater.get("panelSettings"),
      isRepeater: true,
    }));
    return [hub, ...repeaters]
      .map(({ state, settings, isRepeater }) =>
        describeTrouble(getPanelCommErrorStatus(state, settings), isRepeater),
      )
      .filter(({ statusCode }) => statusCode > 0 && shown.includes(String(statusCode)));
  }

  checkBackupChannelStatus = () => describeBackupChannel(this.attributes);

  #serializeFilter(): string {
    const { troubleFilter } = this.#neighbours;
    if (!troubleFilter || !this.#isFilterInitialized) return defaultFilter.join(",");
    return troubleFilter.serialize().statusFilter;
  }

  /**
   * Sets the filter to the user's saved choice of troubles, or to the default one. This happens
   * once for each login and hub.
   */
  initializeFilter(): void {
    const { troubleFilter } = this.#neighbours;
    if (!troubleFilter || this.#isFilterInitialized || !dataModel.session.get("username")) return;
    const chosen = storage
      .get(filterKey())
      ?.split(",")
      .map((code) => Number.parseInt(code, 10))
      .filter((code) => !Number.isNaN(code));
    const shown = chosen ?? this.#getDefaultFilter();
    if (!shown) return;
    this.#isFilterInitialized = true;
    troubleFilter.initialize(shown.map((serialNumber) => ({ serialNumber })));
  }

  /** Returns nothing until the service plan is known. */
  #getDefaultFilter(): number[] | undefined {
    const { plan } = this.#neighbours;
    if (plan?.getServicePackageId() === undefined) return undefined;
    return defaultFilter.filter((code) => {
      const setting = plan.getServicePackageSettingsItem(planSettings[code] ?? "");
      return !setting || setting === "enabled";
    });
  }

  saveFilter(): void {
    storage.set(filterKey(), this.#serializeFilter() || "-");
  }

  isFilterSaved = () => Boolean(storage.get(filterKey()));

  eraseDefaultFilterValuesOnLogout(): void {
    storage.remove(filterKey());
  }
}

function filterKey(): string {
  const { session } = dataModel;
  return `${session.get("username")}-${session.get("panelId")}`;
}

export const hubState = forHub(new HubState());
