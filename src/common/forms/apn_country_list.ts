/*
 * Offers the countries found in the table of access points, and stores the tapped one in the
 * panel's mobile data settings. The table is loaded once the screen is shown; until then there are
 * no choices, and the base class shows that it is waiting.
 */
import { type ApnData, loadApnData } from "@/lib/apn_data";
import type { ScreenOptions } from "@/lib/screen_router";
import { getPanelAPN, setAPNCountry } from "@/services/settings/mobile_data";
import { type Choice, ChoiceScreen } from "./choice_screen";

/** The countries whose mobile operators the app knows. */
export default class ApnCountryList<
  Options extends ScreenOptions = ScreenOptions,
> extends ChoiceScreen<string, Options> {
  #operators: ApnData | undefined;

  override async load(): Promise<void> {
    this.#operators = await loadApnData();
  }

  override choices(): Choice<string>[] | undefined {
    if (!this.#operators) return undefined;
    const countries = Object.keys(this.#operators).sort();
    return countries.map((country) => ({ value: country, label: country }));
  }

  override chosen(): string | undefined {
    return getPanelAPN().Country;
  }

  override choose(country: string): void {
    setAPNCountry(country);
  }
}
