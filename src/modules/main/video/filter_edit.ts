import type { AnyView } from "@/base/view";
import type { DeviceFilter } from "@/services/history/device_filter";

const editors = new Map<AnyView, DeviceFilter>();

const isEdited = (filter: DeviceFilter) => [...editors.values()].includes(filter);

/**
 * A filter and its date picker change it at once. Whoever leaves both without accepting finds it as it
 * was. One that nobody has accepted begins anew: its last day may be of another hub's clock.
 */
export function editFilter(screen: AnyView, filter: DeviceFilter): void {
  if (!isEdited(filter) && !filter.isFilterEnabled()) filter.clearFilter();
  editors.set(screen, filter);
  screen.whenRemoved(() => {
    // The next screen may be the other one.
    setTimeout(() => {
      editors.delete(screen);
      if (!isEdited(filter)) filter.restoreSnapshot();
    });
  });
}
