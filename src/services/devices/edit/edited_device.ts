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
 * The device that settings screens change and save. The device itself stays as it is until the server
 * has taken the changes.
 */
class EditedDevice {
  #draft: DeviceDraft | undefined;

  clearData(): void {
    this.#draft = undefined;
  }

  /** Goes on with the edits of this device; without any the draft is a fresh one. */
  setEditItemOnTheSide(key: Id | undefined): DeviceDraft | undefined {
    if (!this.#draft?.isChanged || !sameId(this.#draft.get("PkId"), key)) {
      const held = devicesManager.getDeviceByPkId(key);
      this.#draft = held && new Draft<Partial<DeviceFields>>(held.attributes);
    }
    return this.#draft;
  }

  /** For a screen behind the device's page that changes something else: the edits outlast it. */
  keepWhile(screen: AnyView, guard: Pick<NavigationGuard, "hasOwnEdits" | "isNeeded"> = {}): void {
    if (this.#draft) this.#draft.editedBy(screen, { ...guard, isInside: true });
    // The app was opened there: only the screen's own edits can get lost.
    else navigationState.guardScreen(screen, { isNeeded: () => false, ...guard, isInside: true });
  }

  /** The device as it is by now, with the edits: a copy of its own kind. */
  getCopy(draft = this.#draft): Device | undefined {
    const held = devicesManager.getDeviceByPkId(draft?.get("PkId"));
    return (held?.clone() as Device | undefined)?.set(draft?.edits ?? {});
  }

  /** Takes over what polls have brought meanwhile, but for the fields that are edited. */
  followPoll(): void {
    const held = devicesManager.getDeviceByPkId(this.#draft?.get("PkId"));
    if (held) this.#draft?.follow(held.attributes);
  }

  /** Changes notes that the page saves by a request of their own. */
  changeAdditionalData(notes: AdditionalData): void {
    if (!this.#draft) return;
    const additionalData = JSON.stringify({ ...readAdditionalData(this.#draft), ...notes });
    this.#draft.change({ additionalData });
  }

  /** What the Z-Wave controller shall report. Commands of their own ask it to. */
  updateItemDataZWave(values: Record<string, string>): void {
    if (!this.#draft || !isMainZWaveController(this.#draft)) return;
    const attributes = this.#draft.get("attributes")?.map(({ name, value }) => ({
      name,
      value: values[name] ?? value,
    }));
    this.#draft.change({ attributes });
  }

  /** Lets the device have its new name and settings once the server has taken them. */
  async saveEditDeviceToServer(draft = this.#draft): Promise<Outcome<Reply> | undefined> {
    const copy = this.getCopy(draft);
    if (!draft || !copy) return undefined;
    const { edits } = draft;
    const outcome = await save(copy);
    if (isAccepted(outcome)) {
      // The device tells these itself, or they are saved apart.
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
