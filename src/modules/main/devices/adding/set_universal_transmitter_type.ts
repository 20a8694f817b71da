/*
 * Keeps the picked detector kind as `utDeviceType` in the shared `newDeviceChoices`, and reads the
 * selection back from there.
 */
import { codes } from "@/codes";
import { type Choice, ChoiceScreen } from "@/common/forms/choice_screen";
import type { ScreenOptions } from "@/lib/screen_router";
import { newDeviceChoices } from "@/services/devices/commands/new_device";
import { listTransmitterKinds } from "./transmitter_kinds";
import { areChoicesGuarded, forgetChoicesIfLeft, guardChoices } from "./way_to_device";

/** The choice of the kind of detector that is wired to a new universal transmitter. */
export default class SetUniversalTransmitterType extends ChoiceScreen<number> {
  constructor(options: ScreenOptions) {
    super(options);
    // The screen being left still holds the guard at this moment, so this screen can take it over.
    if (areChoicesGuarded()) guardChoices(this);
  }

  override onRemove(): void {
    forgetChoicesIfLeft();
  }

  override choices(): Choice<number>[] {
    return listTransmitterKinds();
  }

  override chosen(): number {
    const { securityDevice } = codes.universalTransmitterDeviceType;
    // Before anything is picked, the security device counts as chosen.
    return newDeviceChoices.get("utDeviceType") ?? securityDevice;
  }

  override choose(utDeviceType: number): void {
    newDeviceChoices.set({ utDeviceType });
  }
}
