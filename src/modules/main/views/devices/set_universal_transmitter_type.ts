/*
 * Offers the kinds of a new universal transmitter as a list to choose from. The base class asks
 * for the choices and the current one; the answer is kept in newDeviceChoices, outside this view.
 */
import { type Choice, ChoiceScreen } from "@/common/views/choice_screen";
import { listTransmitterKinds } from "@/modules/main/adding/transmitter_kinds";
import { forgetChoicesIfLeft } from "@/modules/main/adding/way_to_device";
import { codes } from "@/services/codes";
import { newDeviceChoices } from "@/services/devices/commands/new_device";

/** What a new universal transmitter reports as. */
export default class SetUniversalTransmitterType extends ChoiceScreen<number> {
  override onRemove(): void {
    forgetChoicesIfLeft();
  }

  override choices(): Choice<number>[] {
    return listTransmitterKinds();
  }

  override chosen(): number {
    const { securityDevice } = codes.universalTransmitterDeviceType;
    // The default is only reported as chosen, not stored; utDeviceType stays unset until choose
    // runs.
    return newDeviceChoices.get("utDeviceType") ?? securityDevice;
  }

  override choose(utDeviceType: number): void {
    newDeviceChoices.set({ utDeviceType });
  }
}
