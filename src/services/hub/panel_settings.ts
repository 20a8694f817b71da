import Backbone from "backbone";
import { PubSubService } from "@/base/bus";
import { isHubId } from "@/lib/ids";
import { isAccepted, post } from "@/services/requests/sync";
import { currentHub, dataModel, hubAccountFields } from "@/services/session/data_model";
import { forSession, whenHubEnds } from "@/services/session/lifetime";
import type { PanelInfo, PanelSettings, TemperatureDevice } from "@/wire/hubs";
import type { Id } from "@/wire/reply";

interface HubSettings extends PanelInfo, PanelSettings {
  /** The polled settings as a whole. */
  Value: PanelSettings;
}

const defaults = {
  TagAccessCodeAvailableLengths: [4, 8],
  GuardAccessCodeLength: 6,
  OffsetFromUtcInMinutes: 0,
};

const noHub = { defaultId: "", currentName: "", currentId: "" };

/**
 * The hub's settings, and which hub is the current one. While a new hub is set up, also that hub's
 * country and time zone.
 */
class PanelSettingsService extends Backbone.Model<Partial<HubSettings>> {
  #hub = { ...noHub };
  #countryId: Id = "";
  #countryName = "";
  #timeZoneId: Id | undefined;
  #timeZoneName = "";
  #panelTypeCode = "";

  start(): void {
    PubSubService.subscribe("setPanelSettingsData", (settings) =>
      // The bus passes an empty record if the reply had no settings.
      this.setPanelSettingsData(settings?.TimeZone && settings),
    );
    whenHubEnds(() => this.setPanelSettingsData());
  }

  updateData(info?: PanelInfo, settings?: PanelSettings): void {
    if (info && isHubId(info.PanelId)) {
      this.set(info);
      this.#hub.currentName = info.Name || this.#hub.currentName;
      this.#hub.currentId = String(info.PanelId);
    }
    if (settings?.TimeZone) this.set({ ...settings, Value: this.#complete(settings) });
    this.trigger("polling:received:PanelSettings");
  }

  /**
   * Adds the fields that a record leaves out, from the settings known so far. They are needed since
   * a request that changes one setting sends others along.
   */
  #complete(settings: PanelSettings): PanelSettings {
    return Object.assign(settings, { ...this.get("Value"), ...settings });
  }

  setPanelSettingsData(settings?: PanelSettings): void {
    this.set({ Value: settings });
  }

  clearData(): void {
    this.resetData();
  }

  resetData(): void {
    this.#hub = { ...noHub };
    this.#timeZoneName = "";
    this.#countryId = "";
  }

  async reload(): Promise<void> {
    const outcome = await post(
      "Commands/invokeApi",
      { methodToInvoke: "GetPanelSettings", ...hubAccountFields() },
      { doNotThrowError: true },
    );
    if (!isAccepted(outcome)) return;
    const { url, apiMethod, Response, ResponseDescription, Value, ...settings } = outcome.reply;
    this.set(settings);
  }

  isCelsiusFormat = () => this.get("Value")?.TemperatureUnit === 0;

  /** The sign after every temperature. */
  getScaleString = () => "º";

  setTemperature = (TemperatureUnit: number) => this.amend({ TemperatureUnit });
  setTimeZone = (TimeZone: PanelSettings["TimeZone"]) => this.amend({ TimeZone });

  setNewDeviceTemperature(DefaultTemperatureDevice: TemperatureDevice | null): void {
    this.amend({ DefaultTemperatureDevice });
  }

  /**
   * Changes some settings and shows them. The record itself is changed: a poll without changes sets
   * the same record again, so a copy would be lost.
   */
  amend(fields: Partial<PanelSettings>): void {
    const settings = this.get("Value");
    if (!settings) return;
    Object.assign(settings, fields);
    this.trigger("change", this);
  }

  getGuardAccessCodeLength = () => this.#read("GuardAccessCodeLength");
  getOffsetFromUtcInMinutes = () => this.#read("OffsetFromUtcInMinutes");
  getBillingParameters = () => this.get("Value")?.billingParameters;

  getAccessCodeAvailableLengths(): number[] {
    const lengths = this.#read("TagAccessCodeAvailableLengths");
    return lengths.length ? lengths : defaults.TagAccessCodeAvailableLengths;
  }

  #read<Name extends keyof typeof defaults>(name: Name): (typeof defaults)[Name] {
    return (this.get("Value")?.[name] || defaults[name]) as (typeof defaults)[Name];
  }

  setCurrentPanelName(name: string): void {
    dataModel.setCredentials({ panelName: name });
    this.showPanelName(name);
  }

  showPanelName(name: string): void {
    this.#hub.currentName = name;
    this.trigger("panelNameChange");
  }

  /** Sets the hub that all later requests are about. */
  setCurrentPanelId(id: Id): void {
    this.#hub.currentId = String(id);
    dataModel.session.setCurrentPanelId(String(id));
  }

  setDefaultPanelId(id: Id): void {
    this.#hub.defaultId = String(id);
  }

  getDefaultPanelId = () => this.#hub.defaultId || String(currentHub());
  getCurrentPanelName = () => this.#hub.currentName || dataModel.session.get("panelName") || "";
  getCurrentPanelId = () => this.#hub.currentId;

  setPanelCountryId(id: Id = ""): void {
    this.#countryId = id;
  }

  setPanelCountryName(name: string): void {
    this.#countryName = name;
  }

  clearSelectedCountry(): void {
    this.#countryId = "";
  }

  getPanelCountryId = () => (this.#countryId === "" ? undefined : this.#countryId);
  getPanelCountryName = () => this.#countryName;

  setTimeZoneId(id: Id): void {
    this.#timeZoneId = id;
  }

  setTimeZoneName(name: string): void {
    this.#timeZoneName = name;
  }

  clearSelectedTimeZone(): void {
    this.#timeZoneId = "";
  }

  getTimeZoneId = () => this.#timeZoneId;
  getTimeZoneName = () => this.#timeZoneName;

  setPanelTypeCode(code: string): void {
    this.#panelTypeCode = code;
  }

  getPanelTypeCode = () => this.#panelTypeCode || "0";
}

export const panelSettings = forSession(new PanelSettingsService());
