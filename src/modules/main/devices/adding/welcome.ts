/*
 * Takes a device that has just been found through its first steps. `welcome` ends with a message
 * for the main controller and for encrypted bulbs; other devices are set up at once. The resulting
 * `NewDevice` then goes to the naming popup, in installation mode only after the installer has
 * accepted the signal, and the popup's answer goes to `saveNewDevice`. The `ended` signal is
 * passed along the whole way, so that the end of the process also closes the naming popup.
 */
import { codes } from "@/codes";
import { getDeviceTypeString } from "@/codes/lookups/devices";
import { findText, texts } from "@/i18n/manager";
import { showMessage } from "@/lib/messages";
import { openPopup } from "@/lib/popups";
import { fromHere } from "@/lib/screen_router";
import { getAttributeValue, isMainZWaveController } from "@/lib/zwave_util";
import { testSignal } from "@/modules/main/installation/signal_test";
import { deviceRequestManager } from "@/services/devices/commands/device_request_manager";
import { tellRemovalRefusal } from "@/services/devices/commands/removal_refusal";
import type { Device } from "@/services/devices/device";
import { extendAdditionalData } from "@/services/devices/device_update_additional_data";
import { devicesManager } from "@/services/devices/devices_manager";
import { panelCapabilitiesService } from "@/services/hub/panel_capabilities_service";
import { panelConfigurationsService } from "@/services/hub/panel_configurations_service";
import { installationToolService } from "@/services/installation/installation_tool_service";
import { panelServicePackage } from "@/services/plan/panel_service_package";
import { pollingRecord } from "@/services/polling/polling_record";
import { dataModel } from "@/services/session/data_model";
import { userStorage } from "@/services/session/storageserver_savedata";
import type { AdditionalData } from "@/wire/devices";
import { tellOfNoZwaveDevice } from "./exclusion";
import { type NewDevice, saveNewDevice, setUpNewDevice } from "./saving";

const { deviceTypes, subdeviceTypes } = codes;

/**
 * Called when a new device was found. The user names it, but an installer first tests how well the
 * hub receives it. `notes` are stored with the device.
 */
export function welcome(device: Device, ended: AbortSignal, notes?: AdditionalData): void {
  if (ended.aborted) return;
  if (device.get("Type") === deviceTypes.Tag) noteCodeLength();
  // Finding the main controller means that no new device has joined, so there is nothing to set up
  // or name.
  if (isMainZWaveController(device)) {
    tellOfNoZwaveDevice();
    return;
  }
  if (isEncryptedBulb(device)) {
    const { title, message } = texts.devicesSection.popups.addLEDBulbSecurity;
    const { button } = texts.devicesSection.popups.noDeviceDetectedZwave;
    // Taken when the message opens and not when it closes: a user who has gone to another screen
    // meanwhile isn't pulled back to the list.
    const { goTo } = fromHere();
    showMessage({ title, message, button }, () => goTo("#controls"));
    return;
  }
  // The name or the default settings are sent here already, so they don't depend on the user ever
  // closing the popup.
  const found = setUpNewDevice(device);
  // Stored before the two ways part, so the notes are kept even if an installer leaves the signal
  // test early.
  if (notes) extendAdditionalData(device, notes);
  if (installationToolService.isInInstallationMode()) testFirst(found, ended);
  else askForName(found, ended);
}

/**
 * Stores the present length of the tags' codes. Otherwise the home screen would show a notice about
 * the new length on this phone.
 */
function noteCodeLength(): void {
  const length = panelConfigurationsService.getAccessCodeLength();
  const isNews =
    panelCapabilitiesService.isQB7AccessCodeSupport() &&
    panelServicePackage.isActionAllowed("ManageQb7AccessCodeSettings") &&
    length !== pollingRecord.getLastAccessCodeLength();
  // Without a known length there is nothing to note, and the length noted earlier stays. If 4 was
  // noted and the length is now 6, the 6 is stored, provided that the hub and the plan support the
  // setting.
  if (!length || !isNews) return;
  userStorage.setLastAccessCodeLength(length);
  userStorage.setIgnoreTagAccessCodePopupOnSameClient(true);
}

/** Whether the bulb was added with encryption. The hub can't set the colours of such bulbs. */
function isEncryptedBulb(device: Device): boolean {
  return (
    device.get("subType") === subdeviceTypes.ZWaveLEDBulb &&
    getAttributeValue(device, "SECURITY_STATUS") === "SecuredDevice"
  );
}

/**
 * Each way out of the test completes the installation, but only `accept` goes on to the naming
 * popup and passes `true` for the report.
 */
function testFirst(found: NewDevice, ended: AbortSignal): void {
  const { device } = found;
  const complete = (isInReport: boolean) =>
    void installationToolService.completeDeviceInstallation(device, isInReport);
  const accept = () => {
    askForName(found, ended);
    complete(true);
  };
  const refuse = () => void removeAgain(device);
  testSignal(device, { accept, refuse, leave: () => complete(false) }, ended);
}

/** Removes the device again, since the installer isn't satisfied with its signal. */
async function removeAgain(device: Device): Promise<void> {
  openPopup("installationToolDashboard");
  // Both requests go out together, and the dashboard is already open while they run. Only the
  // outcome of the removal is used below.
  const [removal] = await Promise.all([
    deviceRequestManager.removeDevice(device),
    installationToolService.completeDeviceInstallation(device, false),
  ]);
  // Only a reply has a `Response` code that can be explained to the installer.
  if (removal.kind !== "reply") return;
  const { reply } = removal;
  tellRemovalRefusal({ kind: "refused", code: reply.Response, reply });
}

function askForName(found: NewDevice, ended: AbortSignal): void {
  const { device, name: deviceName } = found;
  const { Type, serialNumber, isOutdoorMode } = device.attributes;
  const popup = openPopup(
    "addDeviceSuccessPopup",
    (naming) => void saveNewDevice(found, naming, ended),
    undefined,
    {
      deviceTypeName: findText(getDeviceTypeString(Type) ?? ""),
      deviceName,
      serialNumber,
      enableRename: Type !== deviceTypes.KeyFob,
      showRenameDeviceName: true,
      showAssignedSection: false,
      assignedUserName: dataModel.session.get("username"),
      showOutdoorSwitch: Type === deviceTypes.TagReader,
      isDeviceOutdoor: isOutdoorMode,
      devicesNames: devicesManager.getDevicesName(deviceName),
      ...findFaults(device),
    },
  );
  // When the process ends, the popup goes too, so nobody names a device after that.
  ended.addEventListener("abort", popup.close, { once: true });
}

/**
 * The status can be the number as text or the name; both mean the same.
 */
const partially: readonly unknown[] = ["4", "DeviceLearningProcessPartiallySucceeded"];

/** Returns what went wrong while a Z-Wave device joined. */
function findFaults(device: Device): { securitySystem?: boolean; devicePartial?: boolean } {
  // Spread into the popup's options, the empty object adds neither of the two fields.
  if (device.get("Type") !== deviceTypes.ZWave) return {};
  const status = getAttributeValue(device, "SECURITY_STATUS");
  // A status of "4" gives `securitySystem: false` and `devicePartial: true`; a missing status
  // gives `false` for both.
  return { securitySystem: status === "SecurityFailed", devicePartial: partially.includes(status) };
}
