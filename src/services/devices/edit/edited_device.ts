import type { AnyView } from "@/base/view";
import { sameId } from "@/lib/ids";
import { isMainZWaveController, readAdditionalData } from "@/lib/zwave_util";
import { deviceRequestManager } from "@/services/devices/commands/device_request_manager";
import type { Device, DeviceFields } from "@/services/devices/device";
import { devicesManager } from "@/services/devices/devices_manager";
import { kindsByType, nodeKinds, type ZwaveKind } from "@/services/devices/kinds";
import { ModifiableZwaveDevice } from "@/services/devices/kinds/modifiable_zwave_device";
import { Draft } from "@/services/navigation/draft";
import { type NavigationGuard, navigationState } from "@/services/navigation/navigation_state";
import { isAccepted, type Outcome } from "@/services/requests/sync";
import { forHub } from "@/services/session/lifetime";
import type { AdditionalData } from "@/wire/devices";
import type { Id, Reply } from "@/wire/reply";

export type DeviceDraft = Draft<Partial<DeviceFields>>;

/**
 * The device that the settings screens edit. They change a draft: the device's own model stays as
 * it is until the server has accepted the changes.
 */
class EditedDevice {
  #draft: DeviceDraft | undefined;

  clearData(): void {
    this.#draft = undefined;
  }

  /**
   * Returns the draft for this device: the present one if it has edits, otherwise a new one. There
   * is none if the device was removed.
   */
  setEditItemOnTheSide(key: Id | undefined): DeviceDraft | undefined {
    const held = devicesManager.getDeviceByPkId(key);
    if (!held || !this.#draft?.isChanged || !sameId(this.#draft.get("PkId"), key)) {
      this.#draft = held && new Draft<Partial<DeviceFields>>(held.attributes);
    }
    return this.#draft;
  }

  /**
   * Keeps the edits while a screen is open that was reached from the device's page and changes
   * other things.
   */
  keepWhile(screen: AnyView, guard: Pick<NavigationGuard, "hasOwnEdits" | "isNeeded"> = {}): void {
    if (this.#draft) this.#draft.editedBy(screen, { ...guard, isInside: true });
    // Without a draft the app was opened at this screen, so only the screen's own edits can get
    // lost.
    else navigationState.guardScreen(screen, { isNeeded: () => false, ...guard, isInside: true });
  }

  /** Returns a copy of the device's present model with the edits applied. */
  getCopy(draft = this.#draft): Device | undefined {
    const held = devicesManager.getDeviceByPkId(draft?.get("PkId"));
    return (held?.clone() as Device | undefined)?.set(draft?.edits ?? {});
  }

  /** Takes over what polls have returned meanwhile, except for the edited fields. */
  followPoll(): void {
    const held = devicesManager.getDeviceByPkId(this.#draft?.get("PkId"));
    if (held) this.#draft?.follow(held.attributes);
  }

  /** Changes the device's notes in the draft. The page saves them with a separate request. */
  changeAdditionalData(notes: AdditionalData): void {
    if (!this.#draft) return;
    const additionalData = JSON.stringify({ ...readAdditionalData(this.#draft), ...notes });
    this.#draft.change({ additionalData });
  }

  /**
   * Changes attributes of the Z-Wave controller in the draft, such as its role. Separate commands
   * save them.
   */
  updateItemDataZWave(values: Record<string, string>): void {
    if (!this.#draft || !isMainZWaveController(this.#draft)) return;
    const attributes = this.#draft.get("attributes")?.map(({ name, value }) => ({
      name,
      value: values[name] ?? value,
    }));
    this.#draft.change({ attributes });
  }

  /**
   * Saves the new name and settings. The device's model gets them once the server has accepted
   * them.
   */
  async saveEditDeviceToServer(draft = this.#draft): Promise<Outcome<Reply> | undefined> {
    const copy = this.getCopy(draft);
    if (!draft || !copy) return undefined;
    const { edits } = draft;
    const outcome = await save(copy);
    if (isAccepted(outcome)) {
      // These are reported by the device itself, or saved by another request.
      const { attributes, additionalData, panelState, ...settings } = edits;
      devicesManager.getDeviceByPkId(copy.id)?.set(settings);
      draft.keep(edits);
    }
    return outcome;
  }
}

function save(device: Device): Promise<Outcome<Reply>> {
  if (device instanceof ModifiableZwaveDevice) {
    const { saves }: ZwaveKind = nodeKinds[device.getSubTypeName()];
    return deviceRequestManager.modifyDeviceData(device, device.getModifyDeviceParameters(saves));
  }
  return kindsByType.get(device.get("Type") ?? 0)?.saves?.includes("petImmune")
    ? deviceRequestManager.setDeviceDataWithPetImmune(device)
    : deviceRequestManager.setDeviceData(device);
}

export const editedDevice = forHub(new EditedDevice());
