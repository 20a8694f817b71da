import Backbone from "backbone";
import { post } from "@/services/requests/sync";
import type { Country } from "@/wire/registration";

/** The countries in which a hub or the holder of a card can be. */
class CountriesManager extends Backbone.Model<{ Countries?: readonly Country[] }> {
  async recoverData(): Promise<void> {
    const outcome = await post("settings/GetCountries", { panelTypeCode: 0 });
    if (outcome.kind === "reply") this.set({ Countries: outcome.reply.countries });
  }
}

export const countriesManager = new CountriesManager();
