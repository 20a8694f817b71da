import Backbone from "backbone";
import { panelSettings } from "@/services/hub/panel_settings";
import { countriesManager } from "@/services/registration/countries_manager";
import { timeZonesManager } from "@/services/registration/time_zones_manager";
import { forHub } from "@/services/session/lifetime";
import type { Country } from "@/wire/registration";
import type { Id } from "@/wire/reply";

interface Place {
  /** The country's id in the list of countries. */
  CountryCode: Id;
  CountryName: string;
  timezone: Id;
  timezoneName: string;
  /** Whether the user has chosen this country, but no time zone yet. */
  isChosen: boolean;
}

/** The hub's country and time zone, or those that the user is choosing in the settings. */
class HubPlace extends Backbone.Model<Partial<Place>> {
  getCountryCode = () => this.get("CountryCode");
  getCountryName = () => this.get("CountryName");
  getTimeZoneId = () => this.get("timezone");
  getTimeZoneName = () => this.get("timezoneName");

  /** Notes the country only. The hub's setting changes when a time zone has been chosen, too. */
  chooseCountry({ id, name }: Country): void {
    this.set({ CountryCode: id, CountryName: name, timezoneName: undefined, isChosen: true });
  }

  /** Ends the choice of a country: the user has chosen its time zone, too, or has left. */
  endChoice(): void {
    this.unset("isChosen");
  }

  /**
   * Shows the hub's present setting again, unless the user has just chosen a country. Names that
   * haven't been loaded yet stay empty.
   */
  followHubTimeZone(): void {
    if (this.get("isChosen")) return;
    const { CountryCode, TimeZoneId } = panelSettings.get("Value")?.TimeZone ?? {};
    const country = countriesManager.get("Countries")?.find(({ code }) => code === CountryCode);
    this.set({
      CountryCode: country?.id,
      CountryName: country?.name,
      timezone: TimeZoneId,
      timezoneName: timeZonesManager.getTimeZone(TimeZoneId)?.Name,
    });
  }

  /** Finds the hub's country. Loads the list of countries for it, if that is missing. */
  async loadCountry(): Promise<void> {
    if (!countriesManager.get("Countries")) await countriesManager.recoverData();
    this.followHubTimeZone();
  }

  /** Loads the lists with the names of the country and the time zone, if they are missing. */
  async loadTimeZoneNames(): Promise<void> {
    await this.loadCountry();
    if (this.getTimeZoneId() === undefined || this.getTimeZoneName()) return;
    timeZonesManager.recoverTmpTimeZone(this.getCountryCode() ?? null);
    await timeZonesManager.recoverData();
    this.followHubTimeZone();
  }
}

export const hubPlace = forHub(new HubPlace());
