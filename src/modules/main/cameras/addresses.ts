/*
 * Maps the addresses of the camera set-up to their screens. Each entry gives a title and a
 * function that imports the screen's module, so that module is loaded only when needed. Addresses
 * with an `:id` go through `ofCamera`, which looks up the camera and hands it to the screen as its
 * model.
 */
import {
  type Addresses,
  type FindScreen,
  type FramedScreen,
  redirect,
  screen,
} from "@/modules/main/screen";
import type { Device } from "@/services/devices/device";
import { devicesManager } from "@/services/devices/devices_manager";

/**
 * A screen about one camera. If the hub doesn't have the camera, the list of devices opens instead.
 */
const ofCamera =
  (show: (model: Device) => FramedScreen): FindScreen =>
  ({ params }) => {
    // The lookup runs each time the address is resolved, not when this table is built, so it finds
    // cameras that were added later and misses those that were removed.
    const camera = devicesManager.getDeviceByPkId(params.id);
    return camera ? show(camera) : redirect("controls");
  };

/** The set-up of HD cameras. */
export const camerasAddresses: Addresses = {
  "controls/add/ipCameraAddMethodSelection": screen({
    load: () => import("./ip_camera_add_method"),
    title: ["ipCameraManagerSection", "IpCamerasManagerTitle"],
  }),
  "controls/add/findIpCamera": screen({
    load: () => import("./find_camera"),
    title: ["ipCameraManagerSection", "IpCamerasManagerTitle"],
  }),
  "controls/add/manualIpCamera": screen({
    load: () => import("./ip_camera_add_manual"),
    title: ["ipCameraManagerSection", "IpCameraAddMethodScanBarcode"],
  }),

  "controls/findIpCameraWifiNetwork/:id": ofCamera((model) =>
    screen({
      load: () => import("./find_wifi"),
      options: () => ({ model }),
      title: ["ipCameraManagerSection", "IpCamerasManagerWifiNetworksTitle"],
    }),
  ),
  "controls/ipCameraWifiNetworkSettings/:id/:isManual": ofCamera((model) =>
    screen({
      load: () => import("./wifi_network_settings"),
      // Only `:id` is used here. `:isManual` doesn't influence which camera or screen is chosen.
      options: () => ({ model }),
      title: ["ipCameraManagerSection", "IpCamerasManagerWifiNetworkSettingsTitle"],
    }),
  ),
  "controls/ipCameraWifiNetworkEncryptionSettings/:encryption": screen({
    // The address carries the encryption instead of a camera's id, so this screen gets no model
    // from here and opens without a check that the camera exists.
    load: () => import("./wifi_network_encryption"),
    title: ["ipCameraManagerSection", "IpCamerasManagerWifiNetworkSettingsSecurity"],
  }),
  "controls/ipCameraWifiNetworkBandSettings/:band": screen({
    load: () => import("./wifi_network_band"),
    title: ["ipCameraManagerSection", "IpCamerasManagerWifiNetworkSettingsCommunication"],
  }),

  "controls/ipCameraSDCardSettings/:id": ofCamera((model) =>
    screen({
      load: () => import("./ip_camera_sd_card_settings"),
      options: () => ({ model }),
      title: ["ipCameraManagerSection", "IpCamerasManagerSDCardSettingsTitle"],
    }),
  ),
  "controls/ipCameraSDCard/recordingMode": screen({
    // Here, too, no camera is named, unlike in the address of the SD card settings above.
    load: () => import("./ip_camera_sd_card_recording_mode"),
    title: ["ipCameraManagerSection", "IpCamerasManagerSDCardRecordingMode"],
  }),
  "controls/ipCameraSDCard/sensitivityMode": screen({
    load: () => import("./ip_camera_sd_card_sensitivity_mode"),
    title: ["ipCameraManagerSection", "IpCamerasManagerSDCardMotionSensitivityMode"],
  }),
};
