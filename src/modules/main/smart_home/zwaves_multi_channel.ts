/*
 * Lists one device, found by the id in the screen's options, followed by the devices that name it
 * as their parent. Rows of switchable outlets render the list again through a callback.
 */
import { sameId } from "@/lib/ids";
import type { Device } from "@/services/devices/device";
import { devicesManager } from "@/services/devices/devices_manager";
import { leaveWhenGone } from "./deletions";
import { ControlList } from "./device_list";
import { deviceRow, outletRow } from "./device_row";

/** A device and its channels. The outlets of a power strip are switched in this list. */
export default class Channels extends ControlList {
  readonly #id = this.options.params?.id;

  override onShow(): void {
    leaveWhenGone(this, this.#id);
  }

  override entries() {
    const devices = devicesManager.getControllableDevices();
    const root = devices.find((device) => sameId(device.id, this.#id));
    // The device may be missing, for example once it has been deleted; the list is then empty.
    if (!root) return [];
    // Channels are ordered by number, not by their place in the manager's list; one without a
    // number counts as 0 and comes first.
    const endpoints = devices
      .filter((device) => sameId(device.get("ParentDeviceId"), this.#id))
      .toSorted((a, b) => (a.get("Id") ?? 0) - (b.get("Id") ?? 0));
    const isStrip = root.getSubTypeName() === "ZWavePowerStrip";
    const row = (device: Device) =>
      isStrip && device.isOfGenericType("GENERIC_TYPE_SWITCH_BINARY")
        ? outletRow(device, () => this.render())
        : deviceRow(device, false);
    return [root, ...endpoints].map((device) => ({ key: device.id, row: () => row(device) }));
  }
}
