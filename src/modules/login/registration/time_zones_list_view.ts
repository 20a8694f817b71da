/*
 * Ties a shared list of time zones to the settings of the new hub. The zone chosen so far is
 * looked up by its stored id, and a new choice is stored as both an id and a trimmed name.
 */
import { TimeZoneChoice } from "@/common/forms/time_zone_choice";
import { texts } from "@/i18n/manager";
import { panelSettings } from "@/services/hub/panel_settings";
import { timeZonesManager } from "@/services/registration/time_zones_manager";
import type { TimeZone } from "@/wire/registration";

/** Lets the user choose the time zone of the new hub. */
export default class HubTimeZone extends TimeZoneChoice {
  override ownPage() {
    return { title: texts.ftr.timeZone, back: "#hubConfiguration" };
  }

  override chosen(): TimeZone | undefined {
    return timeZonesManager.getTimeZone(panelSettings.getTimeZoneId());
  }

  override choose({ TimeZoneId, Name }: TimeZone): void {
    panelSettings.setTimeZoneId(String(TimeZoneId));
    panelSettings.setTimeZoneName(Name.trim());
  }
}
