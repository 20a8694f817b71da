/*
 * Lets the user pick a Wi-Fi band and leaves it in `wifiChoices.held` for the settings page. The
 * mark for the present choice comes from the route's `band` parameter.
 */
import { codes } from "@/codes";
import { type WifiBand, wifiChoices } from "@/services/cameras/hd_camera_wifi";
import { CameraChoice } from "./camera_choice";

/** The Wi-Fi band for a cloud camera. */
export default class WifiNetworkBand extends CameraChoice<WifiBand> {
  override choices = () =>
    Object.values(codes.cameramanagerWifiBandModes).map((value) => ({ value, label: value }));
  override chosen = () => this.options.params?.band as WifiBand | undefined;

  override choose(band: WifiBand): void {
    wifiChoices.held.band = band;
  }
}
