import { newDeviceChoices } from "@/services/devices/commands/new_device";

const way = /^#(controls\/add|addDeviceToPanel)\//;

/**
 * Called when a screen between the tap on a kind and the search is removed. The address is already
 * that of the next screen: if it isn't one of these, the choices are dropped.
 */
export function forgetChoicesIfLeft(): void {
  if (!way.test(location.hash)) newDeviceChoices.clear();
}
