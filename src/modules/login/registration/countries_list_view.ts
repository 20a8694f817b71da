import type { Markup } from "@/base/view";
import { CountryChoice } from "@/common/forms/country_choice";
import { page } from "@/common/templates";
import { texts } from "@/i18n/manager";
import { sameId } from "@/lib/ids";
import { panelSettings } from "@/services/hub/panel_settings";
import { appState } from "@/services/navigation/app_state";
import { countriesManager } from "@/services/registration/countries_manager";
import type { Country } from "@/wire/registration";
import { goTo } from "./wizard_page";

const back = goTo("#hubConfiguration");

/** Where the new hub stands. */
export default class HubCountry extends CountryChoice {
  override className(): string {
    return "page-wrapper";
  }

  override async onShow(): Promise<void> {
    this.listenTo(appState, "app:backButton", back);
    await super.onShow();
  }

  override template(): Markup {
    return page({ title: texts.ftr.countryName, onBack: back, content: super.template() });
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

  override next = () => "#hubConfiguration";
}
