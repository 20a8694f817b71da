import Backbone from "backbone";
import { panelSettings } from "@/services/hub/panel_settings";
import { countriesManager } from "@/services/registration/countries_manager";
import { timeZonesManager } from "@/services/registration/time_zones_manager";
import { forHub } from "@/services/session/lifetime";
import type { Country } from "@/wire/registration";
import type { Id } from "@/wire/reply";

interface Place {
  /** Its id in the list of countries. */
  CountryCode: Id;
  CountryName: string;
  timezone: Id;
  timezoneName: string;
}

/** Where the hub stands, or is to stand: what the screens on the way to a time zone have chosen. */
class HubPlace extends Backbone.Model<Partial<Place>> {
  getCountryCode = () => this.get("CountryCode");
  getCountryName = () => this.get("CountryName");
  getTimeZoneId = () => this.get("timezone");
  getTimeZoneName = () => this.get("timezoneName");

  /** It takes a time zone there to move the hub. */
  chooseCountry({ id, name }: Country): void {
    this.set({ CountryCode: id, CountryName: name, timezoneName: undefined });
  }

  /** Goes back to what the hub has. Names that haven't come yet stay empty. */
  followHubTimeZone(): void {
    const { CountryCode, TimeZoneId } = panelSettings.get("Value")?.TimeZone ?? {};
    const country = countriesManager.get("Countries")?.find(({ code }) => code === CountryCode);
    this.set({
      CountryCode: country?.id,
      CountryName: country?.name,
      timezone: TimeZoneId,
      timezoneName: timeZonesManager.getTimeZone(TimeZoneId)?.Name,
    });
  }

  /** Loads the lists that name it, as far as they are missing. */
  async loadTimeZoneNames(): Promise<void> {
    if (!countriesManager.get("Countries")) await countriesManager.recoverData();
    this.followHubTimeZone();
    if (this.getTimeZoneId() === undefined || this.getTimeZoneName()) return;
    timeZonesManager.recoverTmpTimeZone(this.getCountryCode() ?? null);
    await timeZonesManager.recoverData();
    this.followHubTimeZone();
  }
}

export const hubPlace = forHub(new HubPlace());
