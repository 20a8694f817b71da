import Backbone from "backbone";
import { loadApnData, type OperatorPreset } from "@/lib/apn_data";
import { panelSettings } from "@/services/hub/panel_settings";
import { RequestService } from "@/services/requests/request_service";
import type { ServiceModeInfo } from "@/wire/hubs";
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

interface Choices {
  CountryCode: Id;
  CountryName: string;
  timezone: Id;
  timezoneName: string;
  /** As the places screen shows it. */
  TmpTimezoneName: string;
}

/** Where each choice keeps the value that it had before. */
const previousKeys = {
  CountryName: "previousCountryName",
  CountryCode: "previousCountryCode",
  timezone: "previousTimeZone",
  TmpTimezoneName: "previousTmpTimeZoneName",
  timezoneName: "previousTimeZoneName",
} as const satisfies Record<keyof Choices, string>;

type PreviousChoices = { [Key in keyof Choices as (typeof previousKeys)[Key]]: Choices[Key] };

interface SettingsRecord extends Choices, PreviousChoices {
  tmpData: Record<string, unknown>;
  panelApn: PanelApn;
  loginUserPanelId: Id;
  loginUserEmail: string;
  loginUserPassword: string;
  eulaSection: EulaContent;
  panelServiceModeInfo: ServiceModeInfo;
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
  countries: { get(field: "Countries"): Country[] | undefined };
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
    this.viewModel.clear().set(nothingChosen());
  }

  setTempData(tmpData: Record<string, unknown>): void {
    this.viewModel.set({ tmpData });
  }

  getTmpData = () => this.viewModel.get("tmpData") ?? {};
  clearTmpData = () => this.setTempData({});

  setCountryCode = (code: Id) => this.#choose("CountryCode", code);
  setCountryName = (name: string) => this.#choose("CountryName", name);
  setTimeZoneId = (id: Id) => this.#choose("timezone", id);
  setTimeZoneName = (name: string) => this.#choose("timezoneName", name, "timezone");
  setTmpTimezoneName = (name: string) => this.#choose("TmpTimezoneName", name);

  getCountryCode = () => this.viewModel.get("CountryCode");
  getCountryName = () => this.viewModel.get("CountryName");
  getTimeZoneId = () => this.viewModel.get("timezone");
  getTimeZoneName = () => this.viewModel.get("timezoneName");
  getTmpTimezoneName = () => this.viewModel.get("TmpTimezoneName");

  /** A first choice counts as the one before it, too. `tested` tells whether it is the first. */
  #choose<Key extends keyof Choices>(
    key: Key,
    value: Choices[Key],
    tested: keyof Choices = key,
  ): void {
    const before = this.viewModel.get(tested) ? this.viewModel.get(key) : value;
    this.viewModel.set({ [previousKeys[key]]: before, [key]: value });
  }

  protected restoreChoices(): void {
    for (const [key, previousKey] of Object.entries(previousKeys)) {
      this.viewModel.set({ [key]: this.viewModel.get(previousKey) });
    }
    panelSettings.setPanelCountryId(this.getCountryCode());
  }

  protected forgetPreviousChoices(): void {
    for (const previousKey of Object.values(previousKeys)) this.viewModel.unset(previousKey);
  }

  /** The chosen country may be held by its code or by its id. */
  getCountryNameByCode(): Country | undefined {
    const code = this.getCountryCode();
    const countries = this.neighbours.countries?.get("Countries") ?? [];
    return (
      countries.find((country) => country.code === code) ??
      countries.find((country) => country.id === Number(code))
    );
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
