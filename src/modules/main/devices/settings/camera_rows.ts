/*
 * Defines the rows for cameras as functions that the device's page calls whenever it draws, so
 * they read the device and the page's `state` afresh and keep nothing themselves. Most of them
 * only show a value or start an action. `videoTransmission` is the exception: it edits the draft
 * and brings its own way to save. `askHdCamera` runs apart from the drawing and fills in the
 * `state` values that `hdCameraNetwork` and `sdCard` show.
 */
import { PubSubService } from "@/base/bus";
import { getText, texts } from "@/i18n/manager";
import { markup } from "@/i18n/markup";
import { ask } from "@/lib/messages";
import { fromHere } from "@/lib/screen_router";
import { reachesDevices } from "@/platform/device_plugins";
import {
  cameramanagerAccountService,
  describeVersion,
} from "@/services/cameras/cameramanager_account_service";
import { getCurrentWiFiNetwork } from "@/services/cameras/hd_camera_wifi";
import { sdCardIsMissing, sdCards, setCameraTime } from "@/services/cameras/sd_card";
import type { Device } from "@/services/devices/device";
import { devicesManager } from "@/services/devices/devices_manager";
import { reportAction } from "@/services/phone/analytics";
import { withSpinner } from "@/services/requests/waits";
import type { DeviceRecord } from "@/wire/devices";
import type { DevicePage, PlainRow, Setting } from "./device_page";

/**
 * Returns a tap handler that runs an action only in the phone app, since a browser can't reach
 * cameras directly. In a browser it shows a message.
 */
const onPhone = (run: () => unknown) => () => {
  // Checked at the tap and not when the row is drawn, so the row is visible in a browser too.
  if (reachesDevices()) run();
  else PubSubService.publish("openToast", getText("toastUseMobile"));
};

function wifiNetwork(device: Device, value: string | undefined) {
  return {
    label: texts.devicesSection.ipCameraWiFiNetwork,
    value,
    onTap: onPhone(() => {
      location.hash = `#controls/findIpCameraWifiNetwork/${device.id}`;
    }),
  };
}

/**
 * A field that the record lacks gives an empty value, and the row stays.
 */
const info =
  (
    label: "ipCameraModel" | "ipCameraMACAddress" | "ipCameraUID",
    field: keyof DeviceRecord,
  ): PlainRow =>
  ({ device }) => ({ label: texts.devicesSection[label], value: String(device.get(field) ?? "") });

export const model = info("ipCameraModel", "Model");
export const macAddress = info("ipCameraMACAddress", "MacAddress");
export const uid = info("ipCameraUID", "Uid");

/**
 * Returning `undefined` leaves the row out. `rows` lets a row's own `isDisabled` replace its
 * default, so `isRestricted` has to be repeated here beside the fault.
 */
export const cloudCameraNetwork: PlainRow = ({ device, isRestricted }) =>
  device.get("SupportsWirelessMode")
    ? {
        ...wifiNetwork(device, device.get("Ssid")),
        isDisabled: isRestricted || device.hasSupervisionFault(),
      }
    : undefined;

export const firmware: PlainRow = ({ device, isRestricted }) => ({
  label: texts.devicesSection.ipCameraFirmwareUpgrade,
  value: device.get("FirmwareVersion"),
  onTap: () => void upgradeFirmware(device),
  isDisabled: isRestricted || device.hasSupervisionFault(),
});

/**
 * The action is reported before the question, so upgrades that the user then cancels are counted
 * too.
 */
async function upgradeFirmware(camera: Device): Promise<void> {
  reportAction("devices_ipCameraFirmwareUpgrade");
  const { Id = 0, FirmwareVersion } = camera.attributes;
  const path = ["ipCameraManagerSection", "popups", "IpCameraUpgrade"] as const;
  const isSure = await ask({
    title: getText([...path, "title"]),
    message: [describeVersion(FirmwareVersion), markup([...path, "messageInstructions"])],
    ok: texts.popupUpgrade,
  });
  if (isSure) await cameramanagerAccountService.upgradeCameraFirmware(Id, FirmwareVersion);
}

/**
 * Everybody may stop a camera's video. For users who may not change anything else this is saved at
 * once, since their page has no "OK" button.
 */
export const videoTransmission: Setting = {
  save: saveTransmission,
  row(page) {
    const { device, draft, isRestricted } = page;
    // Any profile other than "Private" counts as on, including a missing one.
    const isOn = device.get("ZoneProfile") !== "Private";
    const {
      ipCameraPrivacyMode,
      ipCameraVideoTransmissionEnable,
      ipCameraVideoTransmissionDisable,
    } = texts.devicesSection;
    // `isDisabled` must be given as false, because `rows` would otherwise disable the switch for
    // restricted users.
    return {
      label: ipCameraPrivacyMode,
      note: isOn ? ipCameraVideoTransmissionEnable : ipCameraVideoTransmissionDisable,
      isDisabled: false,
      flag: {
        isOn,
        onChange(isWatching) {
          // Switching on always chooses "Custom", whatever the profile was before the video was
          // stopped.
          draft.change({ ZoneProfile: isWatching ? "Custom" : "Private" });
          if (isRestricted) void draft.whileSaved(() => saveTransmission(page));
        },
      },
    };
  },
};

/** Saves the switch. It goes back if the camera hasn't accepted the change. */
async function saveTransmission({ device, draft }: DevicePage): Promise<boolean> {
  // The record in the list of devices, as opposed to the edited `device`. It still has the old
  // profile until the camera accepts the new one.
  const held = devicesManager.getDeviceByPkId(device.id);
  const { ZoneProfile } = draft.edits;
  // Without an edit of the switch there is nothing to send, and true lets the rest of the page be
  // saved.
  if (ZoneProfile !== "Custom" && ZoneProfile !== "Private") return true;
  const isTaken = await withSpinner(() =>
    cameramanagerAccountService.changeCameraZoneProfileMode(device.get("Id") ?? 0, ZoneProfile),
  );
  if (isTaken) held?.set({ ZoneProfile });
  // Reads the profile back from the list's record, which gives the right result either way. If the
  // record has "Custom" and "Private" is refused, the draft returns to "Custom"; if it is
  // accepted, the line above has already set "Private".
  draft.keep({ ZoneProfile: held?.get("ZoneProfile") });
  return isTaken;
}

export const hdCameraNetwork: PlainRow = ({ device, state }) =>
  wifiNetwork(device, state.get("wifiNetwork"));

export const sdCard: PlainRow = ({ device, state }) => ({
  label: texts.devicesSection.ipCameraSDCard,
  value: state.get("sdCard"),
  onTap: onPhone(async () => {
    // Taken before the wait, while this page is still open, since the user may have left by the
    // time the card is read.
    const { goTo } = fromHere();
    const card = await withSpinner(() => sdCards.read(device));
    if (card) goTo(`#controls/ipCameraSDCardSettings/${device.id}`);
  }),
});

export const phoneTime: PlainRow = ({ device }) => ({
  label: texts.devicesSection.ipCamerasSetTimeAccordingToPhone,
  onTap: onPhone(() => {
    reportAction("devices_ipCameraSyncToPhoneTime");
    return withSpinner(() => setCameraTime(device));
  }),
});

/** Loads what only the camera itself knows: its network, and whether its SD card is missing. */
export async function askHdCamera({ device, state, ended }: DevicePage): Promise<void> {
  // The network is asked first, and without an answer the card isn't asked at all. The wait can
  // outlast the page, so `ended` is checked before `state` is changed.
  const network = await getCurrentWiFiNetwork(device);
  if (!network || ended.aborted) return;
  // `||` makes an empty network name show as "none" too.
  state.set({ wifiNetwork: network.ssid || texts.settings.none });
  const card = await sdCards.read(device, true);
  // Without an answer about the card, the row keeps no value, since that doesn't prove the card is
  // missing.
  const isMissing = card && sdCardIsMissing(card.sdCardStatus);
  const { IpCamerasManagerSDCardStatusMissing } = texts.ipCameraManagerSection;
  if (isMissing) state.set({ sdCard: IpCamerasManagerSDCardStatusMissing });
}
