import Backbone from "backbone";
import { loadApnData, type OperatorPreset } from "@/lib/apn_data";
import { panelSettings } from "@/services/hub/panel_settings";
import { countriesManager } from "@/services/registration/countries_manager";
import { timeZonesManager } from "@/services/registration/time_zones_manager";
import { RequestService } from "@/services/requests/request_service";
import type { Country } from "@/wire/registration";
import type { Id } from "@/wire/reply";
import type { EulaContent } from "./eula_content";

/** How a hub reaches the mobile network. */
export interface PanelApn {
  Country?: string;
  Operator?: string;
  ApnName?: string;
  ApnUser?: string;
  ApnPassword?: string;
}

/** Where the hub is to stand, as the screens on the way to a time zone have it. */
interface Choices {
  /** Its id in the list of countries. */
  CountryCode: Id;
  CountryName: string;
  timezone: Id;
  timezoneName: string;
}

interface SettingsRecord extends Choices {
  tmpData: Record<string, unknown>;
  panelApn: PanelApn;
  loginUserPanelId: Id;
  loginUserEmail: string;
  loginUserPassword: string;
  eulaSection: EulaContent;
}

/** Higher services that the settings reach. */
export interface Neighbours {
  registration: {
    getFtrData(): {
      panelSerialNumber?: string;
      userName?: string;
      password?: string;
      name?: string;
      languageCode?: Id;
    };
  };
}

const nothingChosen = () => ({ tmpData: {}, panelApn: {} });

/** What the settings screens have chosen and not sent yet. */
export class SettingsState extends RequestService {
  readonly viewModel = new Backbone.Model<Partial<SettingsRecord>>(nothingChosen());
  protected neighbours: Partial<Neighbours> = {};

  connect(neighbours: Partial<Neighbours>): void {
    Object.assign(this.neighbours, neighbours);
  }

  /** The next user must neither find nor continue what this one has begun. */
  protected forgetAll(): void {
    this.viewModel.clear();
    this.forgetChoices();
    timeZonesManager.resetData();
  }

  protected forgetChoices(): void {
    this.viewModel.set(nothingChosen());
  }

  setTempData(tmpData: Record<string, unknown>): void {
    this.viewModel.set({ tmpData });
  }

  getTmpData = () => this.viewModel.get("tmpData") ?? {};
  clearTmpData = () => this.setTempData({});

  getCountryCode = () => this.viewModel.get("CountryCode");
  getCountryName = () => this.viewModel.get("CountryName");
  getTimeZoneId = () => this.viewModel.get("timezone");
  getTimeZoneName = () => this.viewModel.get("timezoneName");

  /** It takes a time zone there to move the hub. */
  chooseCountry({ id, name }: Country): void {
    this.viewModel.set({ CountryCode: id, CountryName: name, timezoneName: undefined });
  }

  /** Goes back to what the hub has. Names that haven't come yet stay empty. */
  followHubTimeZone(): void {
    const { CountryCode, TimeZoneId } = panelSettings.get("Value")?.TimeZone ?? {};
    const country = countriesManager.get("Countries")?.find(({ code }) => code === CountryCode);
    this.viewModel.set({
      CountryCode: country?.id,
      CountryName: country?.name,
      timezone: TimeZoneId,
      timezoneName: timeZonesManager.getTimeZone(TimeZoneId)?.Name,
    });
  }

  /** Loads the lists that name it, as far as they are missing. */
  async loadTimeZoneNames(): Promise<void> {
    if (!countriesManager.get("Countries")) await countriesManager.recoverData();
    this.followHubTimeZone();
    if (this.getTimeZoneId() === undefined || this.getTimeZoneName()) return;
    timeZonesManager.recoverTmpTimeZone(this.getCountryCode() ?? null);
    await timeZonesManager.recoverData();
    this.followHubTimeZone();
  }

  getPanelAPN = (): PanelApn => this.viewModel.get("panelApn") ?? {};

  /** Nothing before a country was chosen. */
  getAPN(): PanelApn | undefined {
    const apn = this.getPanelAPN();
    return apn.Country ? apn : undefined;
  }

  setAPNCountry(Country: string): void {
    if (Country !== this.getPanelAPN().Country) this.viewModel.set({ panelApn: { Country } });
  }

  async setAPNOperator(operator: string): Promise<void> {
    const { Country = "" } = this.getPanelAPN();
    this.setAPNOperatorWithData(operator, (await loadApnData())[Country]?.[operator] ?? {});
  }

  setAPNOperatorWithData(Operator: string, preset: OperatorPreset): void {
    this.#changeApn({
      Operator,
      ApnName: preset.APN,
      ApnUser: preset.User_name ?? "",
      ApnPassword: preset.Password ?? "",
    });
  }

  setApnName = (ApnName: string) => this.#changeApn({ ApnName, ApnUser: "", ApnPassword: "" });
  setApnUser = (ApnUser = "") => this.#changeApn({ ApnUser });
  setApnPassword = (ApnPassword = "") => this.#changeApn({ ApnPassword });

  #changeApn(fields: PanelApn): void {
    this.viewModel.set({ panelApn: { ...this.getPanelAPN(), ...fields } });
  }
}
