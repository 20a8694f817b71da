/*
 * Lets the user pick the security of a network and stores its code in `wifiChoices.held`, where
 * the settings page reads it when it opens again.
 */
import { codes } from "@/codes";
import { texts } from "@/i18n/manager";
import { wifiChoices } from "@/services/cameras/hd_camera_wifi";
import { runtimeService } from "@/services/phone/runtime_service";
import { CameraChoice } from "./camera_choice";

const modes = codes.provisionWifiSecurityModes;

/** The encryption of a network that the user enters by hand. */
export default class WifiNetworkEncryption extends CameraChoice<number> {
  override choices() {
    const isOpenAllowed = runtimeService.get("cameramanagerSetUnsecuredWiFiNetworksEnabled");
    return [
      ...(isOpenAllowed ? [{ value: modes.NO, label: texts.settings.none }] : []),
      { value: modes.WEP, label: "WEP" },
      { value: modes["WPA PSK(AES)"], label: "WPA" },
      { value: modes["WPA2 PSK(AES)"], label: "WPA2" },
    ];
  }

  protected override isFormEdited(): boolean {
    // A typed name or password exists nowhere but in the held choices, so either one counts as an
    // entry to protect.
    const { ssid, password } = wifiChoices.held;
    return Boolean(ssid || password);
  }

  /**
   * Route parameters are text, while the choices have numeric codes.
   */
  override chosen = () => Number(this.options.params?.encryption);

  override choose(security: number): void {
    wifiChoices.held.security = security;
  }
}
