/*
 * Offers the countries that the manager holds, loading them when the screen is shown. Subclasses
 * decide what a choice does and which country is marked.
 */
import { emptyList } from "@/common/templates";
import { texts } from "@/i18n/manager";
import type { ScreenOptions } from "@/lib/screen_router";
import { countriesManager } from "@/services/registration/countries_manager";
import type { Country } from "@/wire/registration";
import { type Choice, ChoiceScreen } from "./choice_screen";

/** The countries in which a hub can stand. */
export abstract class CountryChoice<
  Options extends ScreenOptions = ScreenOptions,
> extends ChoiceScreen<Country, Options> {
  override load = () => countriesManager.recoverData();

  override empty = () => emptyList({ icon: "info", title: texts.ftrEmptyCountryList });

  override choices(): Choice<Country>[] | undefined {
    // The whole country object is the value, and the base class compares with `===`. So `chosen`
    // has to return the object from this list, since an equal copy wouldn't be marked.
    return countriesManager.get("Countries")?.map((value) => ({ value, label: value.name }));
  }
}
