import { onceAtATime } from "@/lib/once_at_a_time";
import { panelSettings } from "@/services/hub/panel_settings";
import { post } from "@/services/requests/sync";
import { whenSessionEnds } from "@/services/session/lifetime";
import type { TimeZone } from "@/wire/registration";
import type { Id } from "@/wire/reply";

/** The time zones of one country, or of all, in the server's order. */
class TimeZonesManager {
  /** Absent until they have come. */
  TimeZones: readonly TimeZone[] | undefined;
  #tmpCountry: Id | null = null;
  #request: { countryId: Id | null; load(): Promise<void> } | undefined;
  readonly #known = new Map<string, TimeZone>();

  /** The country to ask for, where it isn't the one in which a new hub is being set up. */
  recoverTmpTimeZone(country: Id | null): void {
    this.#tmpCountry = country;
  }

  resetData(): void {
    this.#tmpCountry = null;
  }

  /** Zones of another country go at once. */
  recoverData(): Promise<void> {
    const countryId = this.#tmpCountry ?? panelSettings.getPanelCountryId() ?? null;
    if (this.#request?.countryId !== countryId) {
      this.TimeZones = undefined;
      this.#request = { countryId, load: onceAtATime(() => this.#load(countryId)) };
    }
    return this.#request.load();
  }

  async #load(countryId: Id | null): Promise<void> {
    const body = { countryId, panelTypeCode: 0 };
    const outcome = await post("settings/GetTimeZones", body, { outlivesSession: true });
    const TimeZones =
      outcome.kind === "reply" && outcome.reply.TimeZones?.filter((zone) => zone?.Name);
    if (!TimeZones) return;
    for (const zone of TimeZones) this.#known.set(String(zone.TimeZoneId), zone);
    if (this.#request?.countryId === countryId) this.TimeZones = TimeZones;
  }

  /** Also one of a country that was listed before. */
  getTimeZone(id: Id | undefined): TimeZone | undefined {
    return this.#known.get(String(id));
  }
}

export const timeZonesManager = new TimeZonesManager();

whenSessionEnds(() => timeZonesManager.resetData());
