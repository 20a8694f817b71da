import { codes } from "@/codes";
import { type Choice, ChoiceScreen } from "@/common/forms/choice_screen";
import { newDeviceChoices } from "@/services/devices/commands/new_device";
import { listTransmitterKinds } from "./transmitter_kinds";
import { forgetChoicesIfLeft } from "./way_to_device";

/** The choice of the kind of detector that is wired to a new universal transmitter. */
export default class SetUniversalTransmitterType extends ChoiceScreen<number> {
  override onRemove(): void {
    forgetChoicesIfLeft();
  }

  override choices(): Choice<number>[] {
    return listTransmitterKinds();
  }

  override chosen(): number {
    const { securityDevice } = codes.universalTransmitterDeviceType;
    return newDeviceChoices.get("utDeviceType") ?? securityDevice;
  }

  override choose(utDeviceType: number): void {
    newDeviceChoices.set({ utDeviceType });
  }
}
