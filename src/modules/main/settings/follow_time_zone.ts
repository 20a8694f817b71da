import type { AnyView } from "@/base/view";
import { panelSettings } from "@/services/hub/panel_settings";
import { hubPlace } from "@/services/settings/hub_place";
import type { Id } from "@/wire/reply";

/**
 * Loads the names of the hub's country and time zone for a screen that shows them, and loads them
 * again when the hub's time zone changes. `named` is the time zone whose names are known already.
 */
export function followTimeZone(screen: AnyView, named?: Id): void {
  let last = named;
  const follow = () => {
    const id = panelSettings.get("Value")?.TimeZone.TimeZoneId;
    if (id === undefined || id === last) return;
    last = id;
    void hubPlace.loadTimeZoneNames();
  };
  screen.listenTo(panelSettings, "polling:received:PanelSettings", follow);
  follow();
}
