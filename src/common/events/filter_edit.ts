import type { AnyView } from "@/base/view";
import type { DeviceFilter } from "@/services/history/device_filter";
import { SharedStay } from "@/services/navigation/shared_stay";

const stays = new WeakMap<DeviceFilter, SharedStay>();

/**
 * Restores the filter when the user leaves its screen and the date picker without accepting, since
 * both change the filter at once.
 */
export function editFilter(screen: AnyView, filter: DeviceFilter): void {
  const stay = stays.get(filter) ?? new SharedStay(() => filter.restoreSnapshot());
  stays.set(filter, stay);
  stay.heldBy(screen);
}
