/*
 * Reads the Wi-Fi networks that a cloud camera finds and hands it the chosen one, both through the
 * phone's plugin and only once the hub is logged in.
 */
import { codes } from "@/codes";
import type { WifiNetwork } from "@/platform/plugin_actions";
import type { Device } from "@/services/devices/device";
import {
  type PluginCallOptions,
  type PluginOutcome,
  runPlugin,
} from "@/services/phone/plugin_call";
import { isLoggedIn } from "./cloud_session";

const plugin = "CameramanagerPlugin";
const { cameramanagerWifiEncryptionModes: encryptions, provisionWifiSecurityModes: securities } =
  codes;

const idOf = (camera: Device) => camera.get("CameraId") ?? "";

/** Returns the Wi-Fi networks that a cloud camera finds. */
export async function getWiFiNetworks(
  camera: Device,
  options: PluginCallOptions<WifiNetwork[]>,
): Promise<PluginOutcome<WifiNetwork[]>> {
  // `isLoggedIn` has already shown its error by now, unless the session ended.
  if (!(await isLoggedIn())) return { kind: "left" };
  return runPlugin(plugin, "getWiFiNetworks", { cameraId: idOf(camera) }, options);
}

interface CloudWifi {
  ssid: string;
  band: string;
  /** A code of `provisionWifiSecurityModes`. */
  security: number;
  /**
   * Goes to the plugin unchanged, even when `security` is `NO`.
   */
  password: string;
}

export async function setWiFiNetworkSettings(
  camera: Device,
  { ssid, band, security, password }: CloudWifi,
  options: PluginCallOptions<unknown>,
): Promise<PluginOutcome<unknown>> {
  if (!(await isLoggedIn())) return { kind: "left" };
  return runPlugin(
    plugin,
    "setWiFiNetworkSettings",
    {
      cameraId: idOf(camera),
      ssidSelected: ssid,
      networkBandSelected: band,
      encryptionSelected: toEncryption(security),
      password,
    },
    options,
  );
}

function toEncryption(security: number): string {
  if (security === securities.NO) return encryptions.None;
  if (security === securities.WEP) return encryptions.WEP;
  // Relies on the numeric order of the codes: those below "WPA2 PSK(AES)" become WPA, while that
  // code and all higher ones, even unknown ones, become WPA2. `NO` and `WEP` must be ruled out
  // first.
  return security < securities["WPA2 PSK(AES)"] ? encryptions.WPA : encryptions.WPA2;
}
