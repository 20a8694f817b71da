import { attempt, attemptEach } from "@/base/attempt";
import { PubSubService } from "@/base/bus";
import { codes } from "@/codes";
import { isMainZWaveController } from "@/lib/zwave_util";
import { externalPartyAccountsService } from "@/services/hub/external_party_accounts_service";
import { runtimeService } from "@/services/phone/runtime_service";
import { panelServicePackage } from "@/services/plan/panel_service_package";
import type { DeviceRecord } from "@/wire/devices";
import type { Id } from "@/wire/reply";
import type { Device } from "./device";
import { DeviceQueries } from "./device_queries";
import { devicesParser } from "./devices_parser";
import { SingleZwaveDevice } from "./kinds/single_zwave_device";
import { type Change, tellDeviceNews, tellZwaveNews } from "./poll_news";

declare module "@/base/bus" {
  interface Topics {
    "DevicesManager:updated": undefined;
    "provision:initService": undefined;
  }
}

const { ProvisionCamera, SmartRepeater } = codes.deviceTypes;

/** All devices of the hub and its repeaters, as the polls tell. */
class DevicesManager extends DeviceQueries {
  #isKnown = false;
  #isAddingZwaveDevice = false;
  #networkUpdateFailedDevices = "";

  updateData(
    records: DeviceRecord[],
    deleted: DeviceRecord[],
    { overwrite }: { overwrite: boolean },
  ): void {
    if (!overwrite) attemptEach(records, (record) => this.#complete(record));
    const changes = this.#read(records);
    if (overwrite) this.#replaceAll(changes);
    else this.#merge([...changes, ...this.#read(this.#getEndpointsToReread(changes))], deleted);

    PubSubService.publish("DevicesManager:updated");
  }

  /** Fields that a record leaves out are as they were. */
  #complete(record: DeviceRecord): DeviceRecord {
    return Object.assign(record, { ...this.getDeviceByPkId(record.PkId)?.attributes, ...record });
  }

  /** Makes the models, once, and corrects the records by them: others read those after us. */
  #read(records: DeviceRecord[]): Change[] {
    const recordOf = new Map(attemptEach(records, (record) => [record.PkId, record]));
    const devices = devicesParser.parseDevices([...recordOf.values()]);
    const deviceOf = new Map(devices.map((device) => [device.id, device]));
    const changes = attemptEach(devices, (device) => {
      const root = device.get("ParentDeviceId");
      const parent = root && (deviceOf.get(root) ?? this.getDeviceByPkId(root));
      const record = recordOf.get(Number(device.id));
      if (!record || parent instanceof SingleZwaveDevice) return [];
      const held = this.getDeviceByPkId(record.PkId);
      if (held && held.get("attributes") !== record.attributes) device.follow(held);
      correct(record, device);
      return [{ record, device, held }];
    });
    return changes.flat();
  }

  /** Endpoints are what their root makes them, also when it turns out late what that is. */
  #getEndpointsToReread(changes: Change[]): DeviceRecord[] {
    const roots = new Set<unknown>(changes.filter(isExchange).map(({ device }) => device.id));
    if (!roots.size) return [];
    const isRead = new Set(changes.map(({ device }) => device.id));
    return this.filter(
      ({ id, attributes }) => roots.has(attributes.ParentDeviceId) && !isRead.has(id),
    ).map(({ attributes }) => ({ ...attributes }) as DeviceRecord);
  }

  /** Whether the hub has told what it has. A refused poll doesn't. */
  isKnown = () => this.#isKnown;

  #replaceAll(changes: Change[]): void {
    this.#isKnown = true;
    this.reset(changes.map(({ device }) => device));
    this.#doSideWork(changes);
    this.trigger("devices:reset", recordsOf(changes));
    if (changes.some(({ record }) => record.Type === ProvisionCamera)) {
      PubSubService.publish("provision:initService");
    }
  }

  #merge(changes: Change[], deleted: DeviceRecord[]): void {
    attempt(() => tellZwaveNews(changes, this, this.#isAddingZwaveDevice));
    attemptEach(changes, tellDeviceNews);

    for (const { device, held } of changes.filter(isExchange)) {
      this.#exchange(held, device);
    }
    const devices = changes.map(({ device }) => device);
    this.set(devices, { remove: false });
    this.#doSideWork(changes);
    this.trigger("updatedDevicesReceived", recordsOf(changes));
    if (deleted.length) this.#removeDeleted(deleted);
  }

  /** A device that turns out to be of another kind gets a model of that kind. */
  #exchange(held: Device, device: Device): void {
    const at = this.indexOf(held);
    this.remove(held);
    this.add(device, { at });
  }

  #doSideWork(changes: Change[]): void {
    attemptEach(changes, ({ device, held }) => {
      const isNew = held?.constructor !== device.constructor;
      this.getDeviceByPkId(device.id)?.doSideWork(isNew, this.models);
    });
  }

  #removeDeleted(records: DeviceRecord[]): void {
    attemptEach(records, (record) =>
      correct(record, devicesParser.parseDeviceType(this.#complete(record))),
    );
    const gone = records.flatMap(({ PkId, Type }) => this.where({ PkId, Type }));
    const repeaters = records.filter(({ Type }) => Type === SmartRepeater);
    const inRepeaters = repeaters.flatMap(({ serialNumber }) =>
      this.filter((device) => device.get("PanelId") === Number(serialNumber)),
    );
    this.remove([...gone, ...inRepeaters]);
  }

  override resetCollectionData(): void {
    this.#isKnown = false;
    super.resetCollectionData();
    this.#networkUpdateFailedDevices = "";
    this.#isAddingZwaveDevice = false;
  }

  updateDeviceName(key: Id, Name: string): void {
    this.getDeviceByPkId(key)?.set({ Name });
  }

  updateDeviceAddStatus(key: Id, AddStatus: string): void {
    this.getDeviceByPkId(key)?.set({ AddStatus });
  }

  /** Whether there is anything that the user could remove. */
  haveRemovableDevices(): boolean {
    return (
      this.some((device) => !isMainZWaveController(device)) ||
      Boolean(externalPartyAccountsService.getExternalParties()?.Nest?.Home)
    );
  }

  showIFTTT = () =>
    Boolean(runtimeService.get("IFTTTUrl")) && panelServicePackage.isActionAllowed("ManageIFTTT");

  /** While a Z-Wave device is being added, a known one that comes back is told of. */
  setOnAddZwaveDeviceFlag(isAdding: boolean): void {
    this.#isAddingZwaveDevice = isAdding;
  }

  setNetworkUpdateFailedDevices(devices: string): void {
    this.#networkUpdateFailedDevices = devices;
  }

  getNetworkUpdateFailedDevices = () => this.#networkUpdateFailedDevices;
}

/** A known device that turns out to be of another kind. */
function isExchange(change: Change): change is Change & { held: Device } {
  return change.held !== undefined && change.held.constructor !== change.device.constructor;
}

function correct(record: DeviceRecord, device: Device): void {
  record.subType = device.get("subType");
  record.hasSupervisionFault = device.get("hasSupervisionFault");
}

function recordsOf(changes: Change[]): DeviceRecord[] {
  return changes.map(({ record }) => record);
}

export const devicesManager = new DevicesManager();
