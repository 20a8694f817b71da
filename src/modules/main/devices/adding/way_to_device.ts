import { newDeviceChoices } from "@/services/devices/commands/new_device";

const way = /^#(controls\/add|addDeviceToPanel)\//;

/** For screens between the tap on a kind and the search. One goes when the next is there already. */
export function forgetChoicesIfLeft(): void {
  if (!way.test(location.hash)) newDeviceChoices.clear();
}
