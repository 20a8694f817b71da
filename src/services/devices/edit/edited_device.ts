import { Model } from "@/base/model";
import { sameId } from "@/lib/ids";
import { isMainZWaveController, setAttributeValue } from "@/lib/zwave_util";
import { codes } from "@/services/codes";
import { isAccepted } from "@/services/devices/commands/command";
import { deviceRequestManager } from "@/services/devices/commands/device_request_manager";
import type { Device, DeviceFields } from "@/services/devices/device";
import { devicesManager } from "@/services/devices/devices_manager";
import { ModifiableZwaveDevice } from "@/services/devices/kinds/modifiable_zwave_device";
import type { Outcome } from "@/services/requests/sync";
import type { Id, Reply } from "@/wire/reply";

type Edits = Partial<DeviceFields>;

const { PhotoPir, PirMotionDetector } = codes.deviceTypes;

/**
 * The copy of a device that its settings screens change and save. The device itself stays as it is
 * until the server has taken the changes.
 */
class EditedDevice extends Model {
  #copy: Device | undefined;
  #edits: Edits = {};
  #isInEdit = false;

  /** Goes on with what was begun for this device; otherwise the copy is a fresh one. */
  setEditItemOnTheSide(key: Id | undefined): Device | undefined {
    if (!this.#isInEdit || !sameId(this.#copy?.id, key)) {
      this.clearEditItemDevice();
      this.#copy = devicesManager.getDeviceByPkId(key)?.clone() as Device | undefined;
    }
    return this.#copy;
  }

  updateItemData(changes: Edits): void {
    Object.assign(this.#edits, changes);
    this.#copy?.set(changes, { silent: true });
    this.#isInEdit = true;
  }

  /** What the Z-Wave controller shall report; it is asked for by commands of its own. */
  updateItemDataZWave(values: Record<string, string>): void {
    const copy = this.#copy;
    if (copy && isMainZWaveController(copy)) {
      for (const [name, value] of Object.entries(values)) setAttributeValue(copy, name, value);
    }
    this.#isInEdit = true;
  }

  isDeviceInEdit = () => this.#isInEdit;

  clearEditItemDevice(): void {
    this.#copy = undefined;
    this.#edits = {};
    this.#isInEdit = false;
  }

  /** Logout and hub switch. */
  override clearData(): void {
    this.clearEditItemDevice();
  }

  /** Sends the device as it is by now with the edits, and lets it have these once they are taken. */
  async saveEditDeviceToServer(): Promise<Outcome<Reply> | undefined> {
    const held = devicesManager.getDeviceByPkId(this.#copy?.id);
    if (!held) return undefined;
    const edits = { ...this.#edits };
    const outcome = await save((held.clone() as Device).set(edits));
    if (isAccepted(outcome)) {
      const { modifyDeviceParameters: _reportedLater, ...fields } = edits;
      devicesManager.getDeviceByPkId(held.id)?.set(fields);
    }
    return outcome;
  }
}

function save(device: Device): Promise<Outcome<Reply>> {
  const type = device.get("Type");
  if (type === PirMotionDetector || type === PhotoPir) {
    return deviceRequestManager.setDeviceDataWithPetImmune(device);
  }
  return device instanceof ModifiableZwaveDevice
    ? deviceRequestManager.modifyDeviceData(device, device.getModifyDeviceParameters())
    : deviceRequestManager.setDeviceData(device);
}

export const editedDevice = new EditedDevice();
