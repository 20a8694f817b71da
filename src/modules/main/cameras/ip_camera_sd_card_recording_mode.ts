import { recordModes, sdCards } from "@/services/cameras/sd_card";
import { CameraChoice } from "./camera_choice";
import { describeMode } from "./ip_camera_sd_card_settings";

const { always, onMotion, none } = recordModes;

/** When an HD camera records. The choice is saved together with the card's other settings. */
export default class IpCameraSdCardRecordingMode extends CameraChoice<number> {
  override choices = () =>
    [always, onMotion, none].map((value) => ({ value, label: describeMode(value) }));
  protected override isFormEdited = sdCards.isEdited;
  override chosen = () => sdCards.held.card?.recordMode ?? none;

  override choose(recordMode: number): void {
    sdCards.edit({ recordMode, motionArmedEnabled: recordMode === onMotion });
  }
}
