import type Backbone from "backbone";
import { attemptEach } from "@/base/attempt";
import { runtimeService } from "@/services/phone/runtime_service";
import {
  type AllPanelsLevel,
  type PanelLevel,
  pollingRecord,
} from "@/services/polling/polling_record";
import { updateAgent } from "@/services/polling/update_agent";
import type { DeviceRecord } from "@/wire/devices";
import type { StorageEntry } from "@/wire/users";

interface Neighbours {
  devices: Backbone.Collection<Backbone.Model<Partial<DeviceRecord>>>;
  pincode: {
    /** Without a digest the account has no PIN. */
    setPinCodeFromServer(digest?: string): Promise<void>;
  };
}

/**
 * Reads the data that the app has saved on the server for the user. It comes with the polled user
 * records.
 */
class UserStorageLevels {
  #neighbours: Partial<Neighbours> = {};

  connect(neighbours: Partial<Neighbours>): void {
    Object.assign(this.#neighbours, neighbours);
  }

  /**
   * Updates both levels from the last reply. If it lacks the user's storage, they stay as they are.
   */
  setUserStorageData(): void {
    const entries = pollingRecord.getCurrentUser()?.userStorages;
    if (!Array.isArray(entries)) return;
    const panelLevel: PanelLevel | null = readLevel(entries, true);
    const allPanelsLevel: AllPanelsLevel | null = readLevel(entries, false);
    attemptEach(panelLevel?.shortcuts ?? [], (shortcut) => this.#followDevice(shortcut));
    pollingRecord.pollingModel.set(
      {
        userStorageDataPanelLevel: panelLevel,
        userStorageDataAllPanelsLevel: allPanelsLevel,
      },
      { silent: true },
    );
    if (allPanelsLevel) {
      void this.#neighbours.pincode?.setPinCodeFromServer(allPanelsLevel.pincode);
    }
    updateAgent.trigger("success:getData");
  }

  /**
   * Updates the device's key in a shortcut. A device that was removed and added again has a new
   * key, but the same type and serial number.
   */
  #followDevice(shortcut: { shortcutId: unknown } | null): void {
    const id = shortcut?.shortcutId;
    const [, type = "", ...rest] = typeof id === "string" ? id.split(".") : [];
    const serialNumber = rest.at(-1);
    if (!shortcut || serialNumber === undefined) return;
    const fields = { Type: Number.parseInt(type, 10), serialNumber };
    // The list of devices is updated only later from this reply, so the reply is searched first.
    const polled = pollingRecord
      .getUpdatedDevices()
      .find((device) => device.Type === fields.Type && device.serialNumber === serialNumber);
    const key = polled?.PkId ?? this.#neighbours.devices?.findWhere(fields)?.get("PkId");
    if (key !== undefined) shortcut.shortcutId = [key, type, ...rest].join(".");
  }
}

/** Returns an empty level if nothing is stored, and `null` if the stored one can't be read. */
function readLevel(entries: StorageEntry[], isPanelLevel: boolean): object | null {
  const entry = entries.find(
    (each) =>
      each?.appLicationId === runtimeService.getApplicationType() &&
      each.isPanelLevel === isPanelLevel,
  );
  const isNone = entry ? entry.value === "" : entries.every(isEntry);
  if (isNone) return {};
  try {
    const level: unknown = JSON.parse(entry?.value ?? "");
    if (isLevel(level)) return level;
    throw new TypeError("not a level");
  } catch (error) {
    const name = isPanelLevel ? "userStorageDataPanelLevel" : "userStorageDataAllPanelsLevel";
    // Logs only the error's name, since its message may quote the PIN's digest.
    const reason = (error as Error).name;
    console.log(`UPDATE_AGENT setUserStorageData(): Failed to manipulate ${name}: ${reason}`);
    return null;
  }
}

/** Whether an entry says which app and level it is for. One that doesn't may be the wanted one. */
const isEntry = (entry: Partial<StorageEntry> | null) =>
  Boolean(entry?.appLicationId) && typeof entry?.isPanelLevel === "boolean";

function isLevel(value: unknown): value is object {
  if (typeof value !== "object" || value === null || Array.isArray(value)) return false;
  const { shortcuts, pincode } = value as PanelLevel & AllPanelsLevel;
  return Array.isArray(shortcuts ?? []) && typeof (pincode ?? "") === "string";
}

export const userStorageLevels = new UserStorageLevels();
