import { TimeZoneChoice } from "@/common/forms/time_zone_choice";
import { sameId } from "@/lib/ids";
import type { ScreenOptions } from "@/lib/screen_router";
import { panelSettings } from "@/services/hub/panel_settings";
import { timeZonesManager } from "@/services/registration/time_zones_manager";
import { generalService } from "@/services/settings/general_service";
import { hubPlace } from "@/services/settings/hub_place";
import type { TimeZone } from "@/wire/registration";

/** The time zones of the chosen country. A tap sets the hub's time zone. */
export default class ChangeTimeZone extends TimeZoneChoice {
  constructor(options: ScreenOptions) {
    super(options);
    timeZonesManager.recoverTmpTimeZone(hubPlace.getCountryCode() ?? null);
    this.whenRemoved(() => timeZonesManager.resetData());
  }

  override chosen(): TimeZone | undefined {
    const current = panelSettings.get("Value")?.TimeZone.TimeZoneId;
    return timeZonesManager.TimeZones?.find((zone) => sameId(zone.TimeZoneId, current));
  }

  override choose({ TimeZoneId }: TimeZone) {
    return generalService.setPanelDataTimeZone(String(TimeZoneId));
  }
}
