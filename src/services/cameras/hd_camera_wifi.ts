import { codes } from "@/codes";
import type { WifiNetwork } from "@/platform/plugin_actions";
import type { Device } from "@/services/devices/device";
import type { PluginCallOptions } from "@/services/phone/plugin_call";
import { getWiFiNetworks, setWiFiNetworkSettings } from "./cloud_wifi";
import { askCamera, builtAs, runCameraPlugin } from "./hd_camera_access";
import { tellEnd } from "./hd_camera_messages";

const searchTime = 10_000;
/** How long a screen waits for the networks. */
const patience = 30_000;
const joinPatience = 10_000;

export type { WifiNetwork };

export type WifiBand = keyof typeof codes.cameramanagerWifiBandModes;

interface WifiChoices {
  /** The networks that the camera found last. */
  networks: WifiNetwork[];
  /** The network that the camera is connected to. */
  current: { ssid?: string };
  /** The network that the user has chosen, and the entries for it. */
  ssid: string;
  mac: string;
  security: number;
  password: string;
  /** Only sent to cloud cameras. */
  band: WifiBand;
}

/** What the screens for a camera's Wi-Fi pass on to each other. */
export const wifiChoices: { held: Partial<WifiChoices> } = { held: {} };

export async function getCurrentWiFiNetwork(
  camera: Device,
): Promise<{ ssid?: string } | undefined> {
  wifiChoices.held.current = undefined;
  const outcome = await askCamera(camera, "getCurrentWifi", builtAs(), { isQuiet: true });
  if (outcome.kind !== "done") return undefined;
  wifiChoices.held.current = outcome.result;
  return outcome.result;
}

/** Cloud cameras are reached through their maker's service. */
const isCloudCamera = (camera: Device) =>
  camera.get("Type") === codes.deviceTypes.CameramanagerCamera;

/**
 * Returns the networks that a camera finds, in alphabetical order, or `undefined` after a failure,
 * for which a message was shown. Of several access points of one name, the strongest comes first.
 */
export async function searchNetworks(
  camera: Device,
  ended: AbortSignal,
): Promise<WifiNetwork[] | undefined> {
  const action = "searchWifi";
  const options = { limit: patience, ended };
  const isCloud = isCloudCamera(camera);
  const outcome = isCloud
    ? await getWiFiNetworks(camera, options)
    : await askCamera(camera, action, { ...builtAs(), timeout: searchTime }, options);
  if (!isCloud) void runCameraPlugin("stopSearchWifi", undefined, { isQuiet: true });
  if (outcome.kind === "timeUp") return [];
  if (outcome.kind !== "done") {
    tellEnd(action, outcome);
    return undefined;
  }
  // A hidden network has no name to choose it by.
  wifiChoices.held.networks = outcome.result
    .filter((network) => network?.ssid)
    .toSorted(
      (one, other) => one.ssid.localeCompare(other.ssid) || (other.dbm0 ?? 0) - (one.dbm0 ?? 0),
    );
  return wifiChoices.held.networks;
}

/**
 * Connects a camera to the chosen network. `joined` is also called if the camera answers after the
 * time limit.
 */
export async function joinNetwork(
  camera: Device,
  mac: string,
  password: string,
  joined: () => void,
): Promise<void> {
  const action = "setWifi";
  const options: PluginCallOptions<unknown> = {
    limit: joinPatience,
    spinner: true,
    later: (answer) => answer.kind === "done" && joined(),
  };
  const { ssid = "", security = 0, band = "Bgn" } = wifiChoices.held;
  const outcome = isCloudCamera(camera)
    ? await setWiFiNetworkSettings(camera, { ssid, security, band, password }, options)
    : await askCamera(camera, action, { ...builtAs(), mac, password }, options);
  if (outcome.kind === "done") joined();
  else tellEnd(action, outcome);
}
