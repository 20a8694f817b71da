import type { AnyView } from "@/base/view";
import { panelSettings } from "@/services/hub/panel_settings";
import { hubPlace } from "@/services/settings/hub_place";
import type { Id } from "@/wire/reply";

/** Keeps the hub's place named while a screen shows it. The lists are asked for once for each place. */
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
