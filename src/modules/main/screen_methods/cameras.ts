/*
 * Describes the screens for setting up a camera, nearly all of them through two helpers. `camera`
 * builds the frame from a page name, a screen and a title key, and lets its last argument override
 * any of that. `ofCamera` wraps a screen that needs a device: it turns the address's id into a
 * model first and redirects when there is none. Screens without a model are built once at load,
 * the others on each visit.
 */
import { texts } from "@/i18n/manager";
import type { TextPath } from "@/i18n/text_types";
import { redirect } from "@/modules/main/redirect";
import {
  type Details,
  type FindScreen,
  type ScreenMethod,
  type ScreenMethods,
  screenMethod,
} from "@/modules/main/screen_method";
import type { ScreenName } from "@/modules/main/screens";
import type { Device } from "@/services/devices/device";
import { devicesManager } from "@/services/devices/devices_manager";

/**
 * The second part of a path such as ["ipCameraManagerSection", "IpCamerasManagerTitle"], so a key
 * that this section of the texts lacks doesn't compile.
 */
type CameraTitle = Extract<TextPath, readonly ["ipCameraManagerSection", string]>[1];

/** Most of these screens have one name for page and section. */
const camera = <Name extends Extract<ScreenName, `ipCamera/${string}`>>(
  page: string,
  screen: Name,
  title: CameraTitle,
  others: Details<Name> = {},
) =>
  screenMethod<Name>({
    page,
    screen,
    section: page,
    // A function, so the text is read when the title is wanted and not once at load. `others` has
    // to follow these defaults to win over them: FindIpCameraView keeps its page name but gets the
    // section findIpCamera.
    title: () => texts.ipCameraManagerSection[title],
    ...others,
  });

/** A screen about one camera, as long as the hub has it. */
const ofCamera =
  (show: (model: Device) => ScreenMethod): FindScreen =>
  ({ params }) => {
    // Looked up on each visit and before `show` runs, so a screen is never built around a missing
    // model. The address of a camera that has been removed leads to the device list.
    const device = devicesManager.getDeviceByPkId(params.id);
    return device ? show(device) : redirect("controls");
  };

/** The set-up of HD cameras. */
export const camerasScreens = {
  activateIpCameraAddMethodSelection: camera(
    "IpCameraAddMethodSelection",
    "ipCamera/ip_camera_add_method",
    "IpCamerasManagerTitle",
  ),
  activateFindIpCamera: camera(
    "FindIpCameraView",
    "ipCamera/find_camera",
    "IpCamerasManagerTitle",
    {
      section: "findIpCamera",
    },
  ),
  activateManualIpCamera: camera(
    "ManualIpCameraView",
    "ipCamera/ip_camera_add_manual",
    "IpCameraAddMethodScanBarcode",
    { section: "manualIpCamera" },
  ),
  activateFindIpCameraWifiNetwork: ofCamera((model) =>
    camera(
      "FindIpCameraWifiNetworkView",
      "ipCamera/wifi/find_wifi",
      "IpCamerasManagerWifiNetworksTitle",
      { options: () => ({ model }), section: "findIpCameraWifiNetwork" },
    ),
  ),
  activateIpCameraWifiNetworkSettings: ofCamera((model) =>
    camera(
      "IpCameraWifiNetworkSettings",
      "ipCamera/wifi/wifi_network_settings",
      "IpCamerasManagerWifiNetworkSettingsTitle",
      { options: () => ({ model }) },
    ),
  ),
  activateIpCameraWifiNetworkEncryptionSettings: camera(
    "IpCameraWifiNetworkEncryptionSettings",
    "ipCamera/wifi/wifi_network_encryption",
    "IpCamerasManagerWifiNetworkSettingsSecurity",
  ),
  activateIpCameraWifiNetworkBandSettings: camera(
    "IpCameraWifiNetworkBandSettings",
    "ipCamera/wifi/wifi_network_band",
    "IpCamerasManagerWifiNetworkSettingsCommunication",
  ),
  activateIpCameraSDCardSettings: ofCamera((model) =>
    camera(
      "IpCameraSDCardSettings",
      "ipCamera/ip_camera_sd_card_settings",
      "IpCamerasManagerSDCardSettingsTitle",
      { options: () => ({ model }) },
    ),
  ),
  activateIpCameraSDCardRecordingMode: camera(
    "IpCameraSDCardRecordingMode",
    "ipCamera/ip_camera_sd_card_recording_mode",
    "IpCamerasManagerSDCardRecordingMode",
  ),
  activateIpCameraSDCardSensitivityMode: camera(
    "IpCameraSDCardSensitivityMode",
    "ipCamera/ip_camera_sd_card_sensitivity_mode",
    "IpCamerasManagerSDCardMotionSensitivityMode",
  ),
} satisfies ScreenMethods;
