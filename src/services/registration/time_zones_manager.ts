import { onceAtATime } from "@/lib/once_at_a_time";
import { panelSettings } from "@/services/hub/panel_settings";
import { post } from "@/services/requests/sync";
import { whenHubEnds } from "@/services/session/lifetime";
import type { TimeZone } from "@/wire/registration";
import type { Id } from "@/wire/reply";

/** The time zones of one country, or of all, in the server's order. */
class TimeZonesManager {
  /** Missing until the zones are loaded. */
  TimeZones: readonly TimeZone[] | undefined;
  #tmpCountry: Id | null = null;
  #request: { countryId: Id | null; load(): Promise<void> } | undefined;
  readonly #known = new Map<string, TimeZone>();

  /** Sets the country whose zones to load, in place of the one chosen for a new hub. */
  recoverTmpTimeZone(country: Id | null): void {
    this.#tmpCountry = country;
  }

  resetData(): void {
    this.#tmpCountry = null;
  }

  /** Loads the time zones. Those of another country are removed at once. */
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

  /** Returns a time zone by its id, even if it was only in a list that was loaded earlier. */
  getTimeZone(id: Id | undefined): TimeZone | undefined {
    return this.#known.get(String(id));
  }
}

export const timeZonesManager = new TimeZonesManager();

whenHubEnds(() => timeZonesManager.resetData());
