/*
 * Finds devices by scanning the models held at the moment of the call, so results follow the
 * latest poll and nothing here has to be refreshed. Most lists build on `getDevicesByTypes` and on
 * the check for a Z-Wave controller. Ids go through `sameId`, `Number` or `String` first, as
 * callers pass them as numbers or as text.
 */
import { Collection } from "@/base/collection";
import { codes } from "@/codes";
import { sameId } from "@/lib/ids";
import { isMainZWaveController } from "@/lib/zwave_util";
import { dataModel } from "@/services/session/data_model";
import type { Id } from "@/wire/reply";
import type { Device } from "./device";
import { RepeaterDevice } from "./kinds/repeater_device";

const { NestThermostat, PhotoPir, Tag, TagReader, TagReaderKeypad, ZWave } = codes.deviceTypes;

function sortedBy(devices: Device[], order: (device: Device) => number): Device[] {
  // `toSorted` sorts a copy and is stable, so devices with equal order keep their places from the
  // hub's list.
  return devices.toSorted((a, b) => order(a) - order(b));
}

/** The hub's devices, found one by one or in lists. */
export class DeviceLists extends Collection<Device> {
  getDeviceByPkId(key: Id | null | undefined): Device | undefined {
    return this.get(String(key));
  }

  getDeviceBySerial(serial: string): Device | undefined {
    return this.find((device) => device.get("serialNumber") === serial);
  }

  getRepeaters(): RepeaterDevice[] {
    return this.filter((device) => device instanceof RepeaterDevice) as RepeaterDevice[];
  }

  /** By the id that the repeater has as a hub of its own. */
  getRepeaterByPanelId(panelId: Id | undefined): RepeaterDevice | undefined {
    return this.getRepeaters().findLast((repeater) =>
      sameId(repeater.get("panelState")?.PanelId, panelId),
    );
  }

  /**
   * If several devices match, the last one wins, and a later type wins over an earlier one.
   */
  getDeviceOfGroupById(types: Id[], id: Id): Device | undefined {
    return this.getDevicesByTypes(types).findLast((device) => sameId(device.get("Id"), id));
  }

  /** The Z-Wave controller of the hub. */
  getController(): Device | undefined {
    return this.find(isMainZWaveController);
  }

  isDongleConnected = () => this.getController() !== undefined;

  /** In the order of the types. */
  getDevicesByTypes(types: readonly Id[]): Device[] {
    // The list is scanned once per type, so asking for types [B, A] returns the devices of B
    // first, and a type given twice returns its devices twice.
    return types.flatMap((type) => this.filter((device) => device.get("Type") === Number(type)));
  }

  getDevicesBySubType(subType: Id): Device[] {
    return this.filter((device) => device.get("subType") === Number(subType));
  }

  getTags = () => this.getDevicesByTypes([Tag]);
  getIPDDevices = () => this.getDevicesByTypes([PhotoPir]);

  /** A tag that several hubs know is listed once. */
  getUserTags(userId: number): Device[] {
    const tags = this.getTags().filter((tag) => sameId(tag.get("owner"), userId));
    const numbers = tags.map((tag) => tag.get("Id"));
    // Keeps the first tag of each number: for the numbers 9, 4, 9 `indexOf` gives 0, 1, 0, so the
    // third tag is dropped.
    return tags.filter((_, index) => numbers.indexOf(numbers[index]) === index);
  }

  getZWaveDevices(): Device[] {
    return sortedBy(this.getDevicesByTypes([ZWave]), (device) => device.get("subType") ?? 0);
  }

  getControllableDevices(): Device[] {
    // Z-Wave nodes are left out while there is no controller. Thermostats don't depend on it and
    // come last.
    const nodes = this.isDongleConnected() ? this.getDevicesByTypes([ZWave]) : [];
    return [
      ...sortedBy(nodes, (device) => device.getZwaveOrder()),
      ...this.getDevicesByTypes([NestThermostat]),
    ];
  }

  getTemperatureDevices(): Device[] {
    // A thermostat that has no `IsOnline` value yet isn't offline, hence the comparison with
    // `false`.
    const isOffline = (device: Device) => device.get("IsOnline") === false;
    return [
      ...this.filter((device) => device.hasTemperature()),
      ...this.getDevicesByTypes([NestThermostat]).filter((device) => !isOffline(device)),
    ];
  }

  filterByErrors = () => this.filter((device) => device.hasErrors());

  /** The devices of a repeater, itself first, or those of the hub that is logged in. */
  getDevicesOfPanel(panelId?: Id): Device[] {
    // The id counts only while the list holds a repeater. Otherwise the devices of the session's
    // hub are returned.
    if (panelId && this.getRepeaters().length) {
      const devices = this.#getByPanel(panelId);
      const repeater = this.getRepeaterByPanelId(panelId);
      return repeater ? [repeater, ...devices] : devices;
    }
    const hubId = dataModel.session.get("panelId") ?? "";
    const devices = this.removeTagFromPanelWithoutTagReader(this.#getByPanel(hubId), hubId);
    return devices.filter((device) => !(device instanceof RepeaterDevice));
  }

  #getByPanel(panelId: Id): Device[] {
    return this.filter((device) => sameId(device.get("PanelId"), panelId));
  }

  removeTagFromPanelWithoutTagReader(devices: Device[], panelId: Id): Device[] {
    // Readers are looked for in the given devices, so these must be the unfiltered devices of the
    // panel.
    const hasReader = devices.some((device) => {
      const type = device.get("Type");
      return type === TagReader || type === TagReaderKeypad;
    });
    const hasTag = this.getTags().some((tag) => sameId(tag.get("PanelId"), panelId));
    return hasTag && !hasReader ? devices.filter((device) => device.get("Type") !== Tag) : devices;
  }
}
