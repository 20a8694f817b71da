import { CountryChoice } from "@/common/forms/country_choice";
import { texts } from "@/i18n/manager";
import { sameId } from "@/lib/ids";
import { panelSettings } from "@/services/hub/panel_settings";
import { countriesManager } from "@/services/registration/countries_manager";
import type { Country } from "@/wire/registration";

/** Lets the user choose the country of the new hub. */
export default class HubCountry extends CountryChoice {
  override ownPage() {
    return { title: texts.ftr.countryName, back: "#hubConfiguration" };
  }

  override chosen(): Country | undefined {
    const countries = countriesManager.get("Countries");
    return countries?.find(({ id }) => sameId(id, panelSettings.getPanelCountryId()));
  }

  /** Also clears the time zone, which belongs to the country chosen before. */
  override choose({ id, name }: Country): void {
    panelSettings.setPanelCountryId(String(id));
    panelSettings.setPanelCountryName(name.trim());
    panelSettings.clearSelectedTimeZone();
    panelSettings.setTimeZoneName("");
  }
}
