import { readAdditionalData } from "@/lib/zwave_util";
import type { Device } from "@/services/devices/device";
import { saveAdditionalData } from "@/services/devices/device_update_additional_data";
import { devicesManager } from "@/services/devices/devices_manager";
import { editedDevice } from "@/services/devices/edit/edited_device";
import { isDone } from "@/services/requests/refusal_table";
import type { AdditionalData } from "@/wire/devices";
import type { DevicePage, PlainRow, Setting } from "./device_page";

/**
 * Saves the app's own notes about a device. `write` is called with the present notes and returns
 * the new ones.
 */
export async function saveNotes(
  { device, draft }: DevicePage,
  write: (notes: AdditionalData) => AdditionalData,
): Promise<boolean> {
  const held = devicesManager.getDeviceByPkId(device.id);
  if (!held) return true;
  const outcome = await saveAdditionalData(held, write(readAdditionalData(held)));
  if (!isDone(outcome, {})) return false;
  draft.keep({ additionalData: held.get("additionalData") });
  return true;
}

type Flag = {
  [Name in keyof AdditionalData]-?: boolean extends AdditionalData[Name] ? Name : never;
}[keyof AdditionalData];

interface Noted {
  row: PlainRow;
  onSaved?(device: Device, isOn: boolean): void;
}

/** A switch for the app's only note about a device. Saving it replaces all earlier notes. */
export function noteFlag(name: Flag, { row: define, onSaved }: Noted): Setting {
  const isOn = (device: Device) => readAdditionalData(device)[name] ?? false;
  return {
    row(page) {
      const row = define(page);
      const onChange = (value: boolean) => editedDevice.changeAdditionalData({ [name]: value });
      return row && { ...row, flag: { isOn: isOn(page.device), onChange } };
    },
    async save(page) {
      const note = { [name]: isOn(page.device) };
      if (!(await saveNotes(page, () => note))) return false;
      onSaved?.(page.device, isOn(page.device));
      return true;
    },
  };
}
