import { CountryChoice } from "@/common/forms/country_choice";
import { texts } from "@/i18n/manager";
import { sameId } from "@/lib/ids";
import { panelSettings } from "@/services/hub/panel_settings";
import { countriesManager } from "@/services/registration/countries_manager";
import type { Country } from "@/wire/registration";

/** Where the new hub stands. */
export default class HubCountry extends CountryChoice {
  override ownPage() {
    return { title: texts.ftr.countryName, back: "#hubConfiguration" };
  }

  override chosen(): Country | undefined {
    const countries = countriesManager.get("Countries");
    return countries?.find(({ id }) => sameId(id, panelSettings.getPanelCountryId()));
  }

  /** It takes a time zone there as well. */
  override choose({ id, name }: Country): void {
    panelSettings.setPanelCountryId(String(id));
    panelSettings.setPanelCountryName(name.trim());
    panelSettings.clearSelectedTimeZone();
    panelSettings.setTimeZoneName("");
  }
}
