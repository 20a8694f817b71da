/*
 * Offers three levels and puts the tapped one into the edits held by `sdCards`, which the settings
 * page saves later. While no card is held, or it has no sensitivity, medium counts as chosen.
 */
import { sdCards, sensitivities } from "@/services/cameras/sd_card";
import { CameraChoice } from "./camera_choice";
import { describeSensitivity } from "./ip_camera_sd_card_settings";

const { low, medium, high } = sensitivities;

/** How much has to move before an HD camera records. */
export default class IpCameraSdCardSensitivityMode extends CameraChoice<number> {
  override choices = () =>
    [low, medium, high].map((value) => ({ value, label: describeSensitivity(value) }));
  protected override isFormEdited = sdCards.isEdited;
  override chosen = () => sdCards.held.card?.motionSensitivity ?? medium;
  override choose = (motionSensitivity: number) => sdCards.edit({ motionSensitivity });
}
