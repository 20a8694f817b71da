import type { AnyView } from "@/base/view";
import { newDeviceChoices } from "@/services/devices/commands/new_device";
import { navigationState } from "@/services/navigation/navigation_state";

const way = /^#(controls\/add|addDeviceToPanel)\//;

const discard = () => newDeviceChoices.clear();

/**
 * Makes the menu and the footer ask before the choices for a universal transmitter are lost. The
 * way back doesn't ask.
 */
export function guardChoices(screen: AnyView): void {
  // Also true while the list of types is still being loaded.
  const isNeeded = () => location.hash.startsWith("#controls/add/universalTransmitter");
  navigationState.guardScreen(screen, { discard, isNeeded, isInside: true });
}

/** Whether the screen before, which is only now being left, guards the choices. */
export const areChoicesGuarded = () => navigationState.guard?.discard === discard;

/**
 * Called when a screen between the tap on a kind and the search is removed. The address is already
 * that of the next screen: if it isn't one of these, the choices are dropped.
 */
export function forgetChoicesIfLeft(): void {
  if (!way.test(location.hash)) newDeviceChoices.clear();
}
