import { PubSubService } from "@/base/bus";
import { Vent } from "@/base/vent";
import { codes } from "@/codes";
import { getText, texts } from "@/i18n/manager";
import { showMessage } from "@/lib/messages";
import { readAdditionalData } from "@/lib/zwave_util";
import type { Device } from "@/services/devices/device";
import { saveAdditionalData } from "@/services/devices/device_update_additional_data";
import { devicesManager } from "@/services/devices/devices_manager";
import { editedDevice } from "@/services/devices/edit/edited_device";
import { ZwaveLockSensor } from "@/services/devices/kinds/zwave_lock_sensor";
import { ZwaveMimo } from "@/services/devices/kinds/zwave_mimo";
import { setSmokeCannonConfigurations } from "@/services/devices/smoke_cannon";
import { shortcuts } from "@/services/favorites/shortcuts";
import { runOnHub } from "@/services/hub/hub_process";
import { appState } from "@/services/navigation/app_state";
import { runtimeService } from "@/services/phone/runtime_service";
import { updateAgent } from "@/services/polling/update_agent";
import { isDone, type RefusalTable } from "@/services/requests/refusal_table";
import type { AdditionalData } from "@/wire/devices";
import { saveTransmission } from "./camera_rows";
import { becomePrimary } from "./controller_network";
import type { DevicePage } from "./device_page";
import { drivesCannon } from "./module_rows";
import { isTag, plainCode, wrongLength } from "./tag_code";
import { canBePowerStrip, isSingleSwitch } from "./zwave_rows";

const { subdeviceTypes } = codes;
/** How long the hub may take to have a tag's new code. */
const tagTime = 30_000;

/**
 * Saves what the page shows, part by part. False when a part wasn't taken: the user has been told, and
 * the next time saves the rest.
 */
export async function saveDevice(page: DevicePage): Promise<boolean> {
  for (const save of [saveNotes, saveTransmission, becomePrimary, saveSettings]) {
    if (!(await save(page))) return false;
  }
  return true;
}

async function saveNotes({ device, draft }: DevicePage): Promise<boolean> {
  const held = devicesManager.getDeviceByPkId(device.id);
  const notes = held && notesOf(device, held);
  if (!notes) return true;
  if (drivesCannon(device)) {
    const outcomes = await setSmokeCannonConfigurations(device);
    if (!outcomes.every((outcome) => isDone(outcome, {}))) return false;
  }
  const outcome = await saveAdditionalData(held, notes);
  if (!isDone(outcome, {})) return false;
  draft.keep({ additionalData: held.get("additionalData") });
  if (notes.isPowerStrip !== undefined) followShortcuts(held, notes.isPowerStrip);
  return true;
}

/** What the app itself keeps about such a device. */
function notesOf(device: Device, held: Device): AdditionalData | undefined {
  const { isPowerStrip = false, reverseSwitch = false } = readAdditionalData(device);
  if (canBePowerStrip(device)) return { isPowerStrip };
  if (isSingleSwitch(device)) return { reverseSwitch };
  if (!(device instanceof ZwaveMimo)) return undefined;
  return {
    ...readAdditionalData(held),
    isSmokeCannon: drivesCannon(device),
    smokeCannonEndpointsConfigurations: device.getSmokeCannonEndpointsConfigurations(),
  };
}

/** The outlets of a strip have no shortcuts of their own. */
function followShortcuts(device: Device, isPowerStrip: boolean): void {
  if (isPowerStrip) {
    const isOutlet = (other: Device) => other.get("ParentDeviceId") === device.get("PkId");
    shortcuts.updateShortcuts(devicesManager.getControllableDevices().filter(isOutlet), true);
  }
  const { ZWavePowerStrip, ZWaveSwitch } = subdeviceTypes;
  const subType = isPowerStrip ? ZWavePowerStrip : ZWaveSwitch;
  shortcuts.updateShortcutOfDevice(device, (device.clone() as Device).set({ subType }));
}

async function saveSettings(page: DevicePage): Promise<boolean> {
  const { device, draft } = page;
  if (isTag(device) && draft.isChanged) return saveTag(page);
  const outcome = await editedDevice.saveEditDeviceToServer(draft);
  if (!outcome || !isDone(outcome, refusals())) return false;
  const { lockSensorChangesPending } = texts.devicesSection.toastMessages;
  if (device instanceof ZwaveLockSensor)
    PubSubService.publish("openToast", lockSensorChangesPending);
  return true;
}

/** The tag's own record tells when the hub knows it as it is now. It may come before the reply. */
async function saveTag({ draft, ended }: DevicePage): Promise<boolean> {
  const { PkId, Name, accessCode } = draft.value;
  const find = () =>
    updateAgent
      .getUpdatedDevices()
      .some(
        (record) =>
          record.PkId === PkId &&
          record.Name === Name &&
          (!record.accessCode || plainCode(record.accessCode) === plainCode(accessCode)),
      ) || undefined;
  const news = new Vent();
  let isKnown: true | undefined;
  news.listenTo(appState, "updatedDevices:completed", () => {
    isKnown ??= find();
  });
  const reply = await editedDevice.saveEditDeviceToServer(draft);
  news.stopListening();
  if (!reply || !isDone(reply, refusals())) return false;
  if (isKnown) return true;
  const outcome = await runOnHub({ send: async () => reply, find, patience: tagTime, ended });
  if (outcome.kind === "timeUp") {
    showMessage({ title: texts.popupErrorTitle, message: texts.errors.Timeout });
  }
  return outcome.kind === "done";
}

function refusals(): RefusalTable {
  const { popups, toastMessages } = texts.devicesSection;
  const { disarmTheSystemAndRemove: armed } = popups;
  const path = ["devicesSection", "popups", "disarmTheSystemAndRemove", "message"] as const;
  const productName = runtimeService.get("productName") ?? "";
  return {
    DuplicateDeviceName: popups.invalidDevice,
    TagAccessCodeWrongLength: wrongLength(),
    TagAccessCodeDoesntMatchPattern: popups.accessCodeNumbersError,
    TagNotOwnedByUser: popups.tagNotOwnedByUserError,
    PanelArmed: { ...armed, message: getText(path, { productName }) },
    AccessCodeExists: toastMessages.AccessCodeExists,
    Qb7AccessCodeOnlyZeros: toastMessages.Qb7AccessCodeOnlyZeros,
    WalkThroughAndEntryExitNotOnSamePanel: texts.errors.WalkThroughAndEntryExitNotOnSamePanel,
    ActionInvalidByServicePackage: {
      title: texts.roleFeatureLimitedTitle,
      message: texts.roleFeatureLimited,
      button: texts.popupClose,
    },
    InSignalStrengthTest: texts.installationTool.toasts.signalStrengthTestInProgress,
  };
}
