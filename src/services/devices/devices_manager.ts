import { PubSubService } from "@/base/bus";
import { Collection } from "@/base/collection";
import { codes } from "@/codes";
import { sameId } from "@/lib/ids";
import { isMainZWaveController } from "@/lib/zwave_util";
import { updateAgent } from "@/services/polling/update_agent";
import { currentHub } from "@/services/session/data_model";
import { forHub } from "@/services/session/lifetime";
import type { DeviceRecord } from "@/wire/devices";
import type { Id } from "@/wire/reply";
import type { Device } from "./device";
import { mergeDevices, replaceDevices } from "./device_polls";
import { RepeaterDevice } from "./kinds/repeater_device";

declare module "@/base/bus" {
  interface Topics {
    "DevicesManager:updated": undefined;
  }
}

const { NestThermostat, PhotoPir, Tag, TagReader, TagReaderKeypad, ZWave } = codes.deviceTypes;

/** All devices of the hub and its repeaters, found one by one or in lists. */
class DevicesManager extends Collection<Device> {
  #isKnown = false;
  #isAddingZwaveDevice = false;

  constructor() {
    super();
    // After a pause, nobody knows the devices' states until the next poll. Screens have to show that.
    this.listenTo(updateAgent.agentModel, "change:isBehind", () => this.trigger("change"));
  }

  updateData(
    records: DeviceRecord[],
    deleted: DeviceRecord[],
    { overwrite }: { overwrite: boolean },
  ): void {
    if (overwrite) {
      this.#isKnown = true;
      replaceDevices(this, records);
    } else mergeDevices(this, records, deleted, this.#isAddingZwaveDevice);
    PubSubService.publish("DevicesManager:updated");
  }

  /**
   * Whether the hub's devices have been loaded. Until then an empty list doesn't mean that there
   * are none.
   */
  isKnown = () => this.#isKnown;

  /**
   * Sets whether a Z-Wave device is being added. Meanwhile polls trigger an event if a known device
   * was added again.
   */
  setOnAddZwaveDeviceFlag(isAdding: boolean): void {
    this.#isAddingZwaveDevice = isAdding;
  }

  clearData(): void {
    this.#isKnown = false;
    this.#isAddingZwaveDevice = false;
  }

  updateDeviceName(key: Id, Name: string): void {
    this.getDeviceByPkId(key)?.set({ Name });
  }

  updateDeviceAddStatus(key: Id, AddStatus: string): void {
    this.getDeviceByPkId(key)?.set({ AddStatus });
  }

  getDeviceByPkId(key: Id | null | undefined): Device | undefined {
    return this.get(String(key));
  }

  getDeviceBySerial(serial: string): Device | undefined {
    return this.find((device) => device.get("serialNumber") === serial);
  }

  getDeviceOfGroupById(types: Id[], id: Id): Device | undefined {
    return this.getDevicesByTypes(types).findLast((device) => sameId(device.get("Id"), id));
  }

  /** Returns the devices in the order of `types`. */
  getDevicesByTypes(types: readonly Id[]): Device[] {
    return types.flatMap((type) => this.filter((device) => device.get("Type") === Number(type)));
  }

  getDevicesBySubType(subType: Id): Device[] {
    return this.filter((device) => device.get("subType") === Number(subType));
  }

  filterByErrors = () => this.filter((device) => device.hasErrors());

  getIPDDevices = () => this.getDevicesByTypes([PhotoPir]);

  getTemperatureDevices(): Device[] {
    const isOffline = (device: Device) => device.get("IsOnline") === false;
    return [
      ...this.filter((device) => device.hasTemperature()),
      ...this.getDevicesByTypes([NestThermostat]).filter((device) => !isOffline(device)),
    ];
  }

  /** The Z-Wave controller of the hub. */
  getController(): Device | undefined {
    return this.find(isMainZWaveController);
  }

  isDongleConnected = () => this.getController() !== undefined;

  getZWaveDevices(): Device[] {
    return sortedBy(this.getDevicesByTypes([ZWave]), (device) => device.get("subType") ?? 0);
  }

  getControllableDevices(): Device[] {
    const nodes = this.isDongleConnected() ? this.getDevicesByTypes([ZWave]) : [];
    return [
      ...sortedBy(nodes, (device) => device.getZwaveOrder()),
      ...this.getDevicesByTypes([NestThermostat]),
    ];
  }

  qb7Exist = () => this.getDevicesByTypes([TagReader]).length > 0;
  kpdExist = () => this.getDevicesByTypes([TagReaderKeypad]).length > 0;
  getTags = () => this.getDevicesByTypes([Tag]);

  getUserTags(userId: number): Device[] {
    return listOnce(this.getTags().filter((tag) => sameId(tag.get("owner"), userId)));
  }

  /** Returns the codes that several tags share. A code of zeros alone stands for none. */
  getTagAccessCodeDuplications(): string[] {
    const taken = listOnce(this.getTags())
      .map((tag) => tag.get("accessCode") ?? "")
      .filter((code) => /[1-9]/.test(code));
    return [...new Set(taken.filter((code, index) => taken.indexOf(code) < index))];
  }

  /**
   * Returns the devices whose names a new name must differ from, for the device now called `name`.
   */
  getDevicesName(name: string): Device[] {
    return this.filter((device) => Boolean(device.get("Name")) && device.get("Name") !== name);
  }

  /**
   * Returns other devices with these fields. The same tag on another hub isn't one of them, since a
   * tag has one name everywhere.
   */
  getDeviceWithTheSameName(fields: Partial<DeviceRecord>, key: Id): Device[] {
    const own = this.getDeviceByPkId(key);
    const others = this.where(fields).filter(
      (device) => own?.get("Type") !== Tag || device.get("Id") !== own.get("Id"),
    );
    return sameId(others[0]?.id, key) ? [] : others;
  }

  getRepeaters(): RepeaterDevice[] {
    return this.filter((device) => device instanceof RepeaterDevice) as RepeaterDevice[];
  }

  /** Finds a repeater by the id that it has as a hub of its own. */
  getRepeaterByPanelId(panelId: Id | undefined): RepeaterDevice | undefined {
    return this.getRepeaters().findLast((repeater) =>
      sameId(repeater.get("panelState")?.PanelId, panelId),
    );
  }

  /**
   * Returns the devices of a repeater, with the repeater itself first, or those of the current hub.
   */
  getDevicesOfPanel(panelId?: Id): Device[] {
    if (panelId && this.getRepeaters().length) {
      const devices = this.#getByPanel(panelId);
      const repeater = this.getRepeaterByPanelId(panelId);
      return repeater ? [repeater, ...devices] : devices;
    }
    const hubId = currentHub();
    const devices = this.removeTagFromPanelWithoutTagReader(this.#getByPanel(hubId), hubId);
    return devices.filter((device) => !(device instanceof RepeaterDevice));
  }

  #getByPanel(panelId: Id): Device[] {
    return this.filter((device) => sameId(device.get("PanelId"), panelId));
  }

  removeTagFromPanelWithoutTagReader(devices: Device[], panelId: Id): Device[] {
    const hasReader = devices.some((device) => {
      const type = device.get("Type");
      return type === TagReader || type === TagReaderKeypad;
    });
    const hasTag = this.getTags().some((tag) => sameId(tag.get("PanelId"), panelId));
    return hasTag && !hasReader ? devices.filter((device) => device.get("Type") !== Tag) : devices;
  }

  /**
   * Whether the hub has no devices. Z-Wave devices are ignored if the hub has no Z-Wave controller.
   */
  isMainHubEmpty(): boolean {
    const devices = this.getDevicesOfPanel();
    if (!devices.length) return true;
    return this.getDevicesByTypes([ZWave]).length === devices.length && !this.isDongleConnected();
  }

  getPanelIDsWithMainZwaveController(): number[] {
    return panelIds(this.filter(isMainZWaveController));
  }

  isPanelHaveZwaveController(panelId: Id): boolean {
    return this.getPanelIDsWithMainZwaveController().some((id) => sameId(id, panelId));
  }

  getExistingDeviceCodesPanelIds = (types: number[]) => panelIds(this.getDevicesByTypes(types));
}

/** A tag that several hubs know is listed once. */
function listOnce(tags: Device[]): Device[] {
  const numbers = tags.map((tag) => tag.get("Id"));
  return tags.filter((_, index) => numbers.indexOf(numbers[index]) === index);
}

function sortedBy(devices: Device[], order: (device: Device) => number): Device[] {
  return devices.toSorted((a, b) => order(a) - order(b));
}

function panelIds(devices: Device[]): number[] {
  return [...new Set(devices.map((device) => Number(device.get("PanelId"))))];
}

export const devicesManager = forHub(new DevicesManager());
