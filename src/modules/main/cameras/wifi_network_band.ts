import { codes } from "@/codes";
import { ChoiceScreen } from "@/common/forms/choice_screen";
import { type WifiBand, wifiChoices } from "@/services/cameras/hd_camera_wifi";

/** The band on which a cloud camera talks to its network. */
export default class WifiNetworkBand extends ChoiceScreen<WifiBand> {
  override choices = () =>
    Object.values(codes.cameramanagerWifiBandModes).map((value) => ({ value, label: value }));
  override chosen = () => this.options.params?.band as WifiBand | undefined;

  override choose(band: WifiBand): void {
    wifiChoices.held.band = band;
  }
}
