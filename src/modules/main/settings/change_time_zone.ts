/*
 * Offers the time zones of the hub's country and sends the tapped one to the hub. The zones live
 * in a shared manager, so the screen first finds the country, then has the manager load its zones,
 * and resets the manager when it is removed.
 */
import type { Choice } from "@/common/forms/choice_screen";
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
  #isCountryKnown = false;

  constructor(options: ScreenOptions) {
    super(options);
    this.whenRemoved(() => timeZonesManager.resetData());
  }

  override load = async () => {
    await hubPlace.loadCountry();
    // The reset on removal may have run during the wait. Going on would fill the shared manager
    // again for a screen that is gone.
    if (this.isRemoved) return;
    timeZonesManager.recoverTmpTimeZone(hubPlace.getCountryCode() ?? null);
    // The country has to be set before this call. The promise is awaited only after the render, so
    // the screen can draw while the zones are loading.
    const loading = timeZonesManager.recoverData();
    this.#isCountryKnown = true;
    this.render();
    await loading;
  };

  /** Until the country is known, the list may still be another country's. */
  override choices(): Choice<TimeZone>[] | undefined {
    return this.#isCountryKnown ? super.choices() : undefined;
  }

  override chosen(): TimeZone | undefined {
    const current = panelSettings.get("Value")?.TimeZone.TimeZoneId;
    // Before the settings arrive there is no current id to look for.
    return timeZonesManager.TimeZones?.find((zone) => sameId(zone.TimeZoneId, current));
  }

  override choose({ TimeZoneId }: TimeZone) {
    return generalService.setPanelDataTimeZone(String(TimeZoneId));
  }
}
