import type { AnyView } from "@/base/view";
import type { DeviceFilter } from "@/services/history/device_filter";

const editors = new Set<AnyView>();

/**
 * A filter and its date picker change it at once. Whoever leaves both without accepting finds it as it
 * was.
 */
export function editFilter(screen: AnyView, filter: DeviceFilter): void {
  editors.add(screen);
  screen.whenRemoved(() => {
    editors.delete(screen);
    // The next screen may be the other one.
    setTimeout(() => {
      if (editors.size === 0) filter.restoreSnapshot();
    });
  });
}
