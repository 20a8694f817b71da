/*
 * Follows the entries for a cloud camera's network across several pages. Each page is a new
 * object, so whatever carries over does so through `wifiChoices.held`. Messages shown to the user
 * are gathered in `told`, and the pretend plugins record what would reach the camera.
 */
import { afterEach, beforeEach, expect, test } from "vitest";
import { PubSubService } from "@/base/bus";
import { codes } from "@/codes";
import { playDevicePlugins } from "@/platform/device_plugins";
import { cloudSession } from "@/services/cameras/cloud_session";
import { wifiChoices } from "@/services/cameras/hd_camera_wifi";
import { cloudCamera } from "@/testing/devices";
import { submit, type } from "@/testing/form";
import { pretendPlugins } from "@/testing/pretend_plugins";
import WifiNetworkBand from "./wifi_network_band";
import WifiNetworkEncryption from "./wifi_network_encryption";
import WifiNetworkSettings from "./wifi_network_settings";

const model = cloudCamera();
const modes = codes.provisionWifiSecurityModes;
const told: string[] = [];
PubSubService.subscribe("openPopup", ({ popupName, options }) => {
  if (popupName === "message") told.push(String(options?.modelParams.message));
});

let plugins: ReturnType<typeof pretendPlugins>;

beforeEach(() => {
  plugins = pretendPlugins();
  // The held choices are shared by the whole module, so each test has to start without those of
  // the last one.
  wifiChoices.held = {};
  // Empties the array in place, because the subscriber above keeps writing to this same one.
  told.length = 0;
  cloudSession.login = { UserId: "1", SessionId: "s", ServerIp: "h", HttpsPort: 443, HttpPort: 80 };
});
afterEach(() => playDevicePlugins(undefined));

const open = () => new WifiNetworkSettings({ model, params: { isManual: "true" } }).render();

test("a cloud camera is sent the Wi-Fi network that the user has typed, with its security and frequency band", async () => {
  const first = open();
  // Without a name, this gives the first of the two expected messages.
  submit(first);
  type(first, "ssid", " Attic ");
  new WifiNetworkEncryption({ params: { encryption: "0" } }).choose(modes["WPA PSK(AES)"]);
  new WifiNetworkBand({ params: { band: "Bgn" } }).choose("G");
  // The page is opened anew, as after a visit to the choice screens. The name is still known, so
  // now only the password is missing.
  const form = open();
  submit(form);
  expect(told).toEqual(["Please enter the Wi-Fi SSID.", "Please enter the Wi-Fi password."]);
  // Neither of the two refused forms may have sent anything.
  expect(plugins.calls).toEqual([]);
  type(form, "password", "attic-pass");
  submit(form);
  expect((await plugins.call("setWiFiNetworkSettings")).data).toEqual({
    cameraId: "7",
    ssidSelected: "Attic",
    networkBandSelected: "G",
    encryptionSelected: "WPA",
    password: "attic-pass",
  });
});

test("a Wi-Fi password is dropped when the user chooses a network without security", () => {
  wifiChoices.held = { ssid: "Attic", password: "attic-pass", security: modes.NO };
  // Opening the page is enough to drop the password.
  open();
  // With security the password field is drawn again, which shows whether the old password is
  // really gone.
  wifiChoices.held.security = modes.WEP;
  expect(open().el.querySelector<HTMLInputElement>("[name=password]")?.value).toBe("");
});
