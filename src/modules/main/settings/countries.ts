/*
 * Marks the country held by hubPlace and hands a tapped one back to it. The list of countries
 * comes from a shared manager, so nothing is marked before that has loaded.
 */
import { CountryChoice } from "@/common/forms/country_choice";
import { texts } from "@/i18n/manager";
import { sameId } from "@/lib/ids";
import { showMessage } from "@/lib/messages";
import { hubState } from "@/services/hub/panel_state";
import { countriesManager } from "@/services/registration/countries_manager";
import { hubPlace } from "@/services/settings/hub_place";
import type { Country } from "@/wire/registration";

/** The country whose time zones are offered for the hub. */
export default class Countries extends CountryChoice {
  override chosen(): Country | undefined {
    const chosen = hubPlace.getCountryCode();
    return countriesManager.get("Countries")?.find(({ id }) => sameId(id, chosen));
  }

  override choose(country: Country): void {
    // Only a hub known to be offline stops the choice. While its state is unknown, the choice goes
    // ahead.
    if (!hubState.isKnownToBeOffline()) {
      hubPlace.chooseCountry(country);
      return;
    }
    const { errorPopupTitle: title, PanelNotConnected: message } = texts.errors;
    showMessage({ title, message });
  }
}
