import type { AnyView } from "@/base/view";
import type { DeviceFilter } from "@/services/history/device_filter";
import { SharedStay } from "@/services/navigation/shared_stay";

const stays = new WeakMap<DeviceFilter, SharedStay>();

/**
 * A filter and its date picker change it at once. Whoever leaves both without accepting finds it as it
 * was. One that nobody has accepted begins anew: its last day may be of another hub's clock.
 */
export function editFilter(screen: AnyView, filter: DeviceFilter): void {
  const stay = stays.get(filter) ?? new SharedStay(() => filter.restoreSnapshot());
  stays.set(filter, stay);
  if (!stay.isHeld && !filter.isFilterEnabled()) filter.clearFilter();
  stay.heldBy(screen);
}
