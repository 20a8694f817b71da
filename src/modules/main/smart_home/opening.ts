/*
 * Decides what a tap on a device leads to: a screen, a toast or a message. openDevice asks the
 * service plan first and then goes through its cases in order, where the first match wins. Most
 * paths end in showControl, which sets the location hash and sends an infrared extender that isn't
 * configured to its settings instead.
 */
import { PubSubService } from "@/base/bus";
import { getText, texts } from "@/i18n/manager";
import { showMessage } from "@/lib/messages";
import type { Device } from "@/services/devices/device";
import { ZwaveLockSensor } from "@/services/devices/kinds/zwave_lock_sensor";
import { displayFeaturesLimitationsMessage } from "@/services/plan/limitation_popups";
import { panelServicePackage } from "@/services/plan/panel_service_package";
import { isInfraredExtender } from "@/services/smart_home/thermostat/modes";
import { onOff } from "./device_controls";
import { isNest, parentOf } from "./device_state";

/** Whether the service plan lets the user control a device. Shows a message if not. */
export function mayControl(device: Device): boolean {
  const action = isNest(device) ? "ControlNestDevices" : "ControlDevices";
  if (!panelServicePackage.isActionRestricted(action)) return true;
  displayFeaturesLimitationsMessage();
  return false;
}

/** Opens the screen that controls a device, or shows why that isn't possible. */
export function openDevice(device: Device, isInMainList: boolean): void {
  if (!mayControl(device)) return;
  const isOnline = !device.hasSupervisionFault();
  // Nest devices come first, so neither the connection nor the state is checked for them. A
  // multichannel root without a connection skips the list of its endpoints and falls through to
  // the cases below.
  if (isNest(device)) showControl(device);
  else if (isInMainList && device.isMultiChannelRoot() && isOnline) {
    location.hash = `#zwavesMultiChannel&${device.id}`;
  } else if (device instanceof ZwaveLockSensor && device.isStateLocked() === undefined) {
    // This case precedes the check of the connection, so a lock sensor that is offline and has no
    // known state gets the toast, not the message.
    PubSubService.publish("openToast", texts.devicesSection.toastMessages.lockSensorChangesPending);
  } else if (!isOnline) tellOfSilence(device, () => showControl(device));
  else if (!tellOfDeadOutlet(device)) showControl(device);
}

export function tellOfSilence(device: Device, whenClosed?: () => void): void {
  const path = ["zwaves", "popups", "ZWaveDeviceNotRespondingTryAgain"] as const;
  showMessage(
    {
      ...texts.zwaves.popups.ZWaveDeviceNotRespondingTryAgain,
      message: getText([...path, "message"], { name: device.get("Name") ?? "" }),
    },
    whenClosed,
  );
}

/** Whether the device is an outlet of a power strip that is off. Shows a message if so. */
function tellOfDeadOutlet(device: Device): boolean {
  const strip = parentOf(device);
  // A device without a parent isn't an outlet, as undefined differs from the name. A strip counts
  // as off unless its report is truthy.
  if (strip?.getSubTypeName() !== "ZWavePowerStrip" || onOff.report(strip)) return false;
  showMessage({
    ...texts.zwaves.popups.ZWavePowerStripOff,
    message: getText(["zwaves", "popups", "ZWavePowerStripOff", "message"], {
      rootName: strip.get("Name") ?? "",
      endPointName: device.get("Name") ?? "",
    }),
  });
  return true;
}

function showControl(device: Device): void {
  // For an extender isConfigured has to be exactly true; a missing value leads to the settings.
  if (!isInfraredExtender(device) || device.getDeviceAdditionalData().isConfigured === true) {
    location.hash = `#zwaves/${device.id}`;
    return;
  }
  location.hash = `#zwave_ir_zxt120/settings/${device.id}`;
  showMessage({
    title: texts.thermostatZXT120,
    message: texts.thermostatZXT120SettingNotConfigured,
    button: texts.popupClose,
  });
}
