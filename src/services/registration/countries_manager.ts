import Backbone from "backbone";
import { onceAtATime } from "@/lib/once_at_a_time";
import { post } from "@/services/requests/sync";
import { forPhone } from "@/services/session/lifetime";
import type { Country } from "@/wire/registration";

/** The countries that can be chosen for a hub or a payment, in the server's order. */
class CountriesManager extends Backbone.Model<{ Countries?: readonly Country[] }> {
  recoverData = onceAtATime(async () => {
    const body = { panelTypeCode: 0 };
    const outcome = await post("settings/GetCountries", body, { outlivesSession: true });
    const Countries =
      outcome.kind === "reply" && outcome.reply.countries?.filter((country) => country?.name);
    if (Countries) this.set({ Countries });
  });
}

export const countriesManager = forPhone(new CountriesManager());
