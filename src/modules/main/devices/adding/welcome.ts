import { codes } from "@/codes";
import { getDeviceTypeString } from "@/codes/lookups/devices";
import { findText, texts } from "@/i18n/manager";
import { showMessage } from "@/lib/messages";
import { openPopup } from "@/lib/popups";
import { getAttributeValue, isMainZWaveController } from "@/lib/zwave_util";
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
import { nameKeyFob } from "./key_fob_name";
import { type Naming, saveNewDevice } from "./saving";

const { deviceTypes, subdeviceTypes, errors } = codes;

/**
 * A new device is there: the user names it, and an installer tests first how well it is heard.
 * `notes` are kept with it.
 */
export function welcome(device: Device, ended: AbortSignal, notes?: AdditionalData): void {
  if (ended.aborted) return;
  if (device.get("Type") === deviceTypes.Tag) noteCodeLength();
  if (isMainZWaveController(device)) tellOfNoZwaveDevice();
  else if (isBulbPairedInVain(device)) {
    const { title, message } = texts.devicesSection.popups.addLEDBulbSecurity;
    const { button } = texts.devicesSection.popups.noDeviceDetectedZwave;
    showMessage({ title, message, button }, () => {
      location.hash = "#controls";
    });
  } else if (installationToolService.isInInstallationMode()) testSignal(device, ended);
  else {
    askForName(device, ended);
    if (notes) extendAdditionalData(device, notes);
  }
}

/** The home screen needn't tell this phone that tags' codes have another length now. */
function noteCodeLength(): void {
  const length = panelConfigurationsService.getAccessCodeLength();
  const isNews =
    panelCapabilitiesService.isQB7AccessCodeSupport() &&
    panelServicePackage.isActionAllowed("ManageQb7AccessCodeSettings") &&
    length !== pollingRecord.getLastAccessCodeLength();
  if (!length || !isNews) return;
  userStorage.setLastAccessCodeLength(length);
  userStorage.setIgnoreTagAccessCodePopupOnSameClient(true);
}

/** The hub can't set the colours of bulbs that it talks to in secret. */
function isBulbPairedInVain(device: Device): boolean {
  return (
    device.get("subType") === subdeviceTypes.ZWaveLEDBulb &&
    getAttributeValue(device, "SECURITY_STATUS") === "SecuredDevice"
  );
}

function testSignal(device: Device, ended: AbortSignal): void {
  const popup = openPopup(
    "signalStrengthTestPopup",
    () => {
      askForName(device, ended);
      void installationToolService.completeDeviceInstallation(device, true);
    },
    () => void takeOff(device),
    { device },
  );
  ended.addEventListener("abort", popup.close, { once: true });
}

/** The installer isn't content with it. */
async function takeOff(device: Device): Promise<void> {
  openPopup("installationToolDashboard");
  const [removal] = await Promise.all([
    deviceRequestManager.removeDevice(device),
    installationToolService.completeDeviceInstallation(device, false),
  ]);
  if (removal.kind === "reply" && removal.reply.Response !== errors.OK) {
    tellRemovalRefusal(removal.reply.Response);
  }
}

function askForName(device: Device, ended: AbortSignal): void {
  const { Type, Name = "", serialNumber, isOutdoorMode } = device.attributes;
  const isKeyFob = Type === deviceTypes.KeyFob;
  const deviceName = isKeyFob ? findKeyFobName(device) : Name;
  const popup = openPopup(
    "addDeviceSuccessPopup",
    (naming: Naming) => void saveNewDevice(device, naming, ended),
    undefined,
    {
      deviceTypeName: findText(getDeviceTypeString(Type) ?? ""),
      deviceName,
      serialNumber,
      enableRename: !isKeyFob,
      showRenameDeviceName: true,
      showAssignedSection: false,
      assignedUserName: dataModel.session.get("username"),
      showOutdoorSwitch: Type === deviceTypes.TagReader,
      isDeviceOutdoor: isOutdoorMode,
      devicesNames: devicesManager.getDevicesName(deviceName),
      ...findFaults(device),
    },
  );
  ended.addEventListener("abort", popup.close, { once: true });
}

function findKeyFobName(keyFob: Device): string {
  const { userName, Id = 0 } = keyFob.attributes;
  const isTaken = (name: string) => devicesManager.some((device) => device.get("Name") === name);
  return nameKeyFob(userName ?? "", Number(Id), isTaken);
}

const partially: readonly unknown[] = ["4", "DeviceLearningProcessPartiallySucceeded"];

/** What went wrong while a Z-Wave device joined. */
function findFaults(device: Device): { securitySystem?: boolean; devicePartial?: boolean } {
  if (device.get("Type") !== deviceTypes.ZWave) return {};
  const status = getAttributeValue(device, "SECURITY_STATUS");
  return { securitySystem: status === "SecurityFailed", devicePartial: partially.includes(status) };
}
