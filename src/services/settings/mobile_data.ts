import { loadApnData, type OperatorPreset } from "@/lib/apn_data";
import { post } from "@/services/requests/sync";
import { hubAccountFields } from "@/services/session/data_model";
import { whenHubEnds } from "@/services/session/lifetime";

/** How a hub reaches the mobile network. */
export interface PanelApn {
  Country?: string;
  Operator?: string;
  ApnName?: string;
  ApnUser?: string;
  ApnPassword?: string;
  /** Of the SIM card in the hub. */
  sim?: string;
  /** Of the hub. */
  serial?: string;
}

/** What the screens have chosen and not sent yet. */
let panelApn: PanelApn = {};

whenHubEnds(() => {
  panelApn = {};
});

export const getPanelAPN = () => panelApn;

/** Nothing before a country was chosen. */
export const getAPN = () => (panelApn.Country ? panelApn : undefined);

export function setAPNCountry(Country: string): void {
  const { sim, serial } = panelApn;
  if (Country !== panelApn.Country) panelApn = { Country, sim, serial };
}

export async function setAPNOperator(operator: string): Promise<void> {
  const { Country = "" } = panelApn;
  setAPNOperatorWithData(operator, (await loadApnData())[Country]?.[operator] ?? {});
}

export function setAPNOperatorWithData(Operator: string, preset: OperatorPreset): void {
  change({
    Operator,
    ApnName: preset.APN,
    ApnUser: preset.User_name ?? "",
    ApnPassword: preset.Password ?? "",
  });
}

export const setApnName = (ApnName: string) => change({ ApnName, ApnUser: "", ApnPassword: "" });
export const setApnUser = (ApnUser = "") => change({ ApnUser });
export const setApnPassword = (ApnPassword = "") => change({ ApnPassword });

export const setHubNumbers = (numbers: Pick<PanelApn, "sim" | "serial">) => change(numbers);

function change(fields: PanelApn): void {
  panelApn = { ...panelApn, ...fields };
}

/** The server sends the mobile data settings to the hub in a text message. */
export function sendSMSToHub(phoneNumber: string) {
  return post("Panels/SetPanelApn", { ...hubAccountFields(), phoneNumber, ...apnFields() });
}

/** During a registration, when there is no account yet. */
export function setPanelApnInRegestration({ phoneNumber = "", serialNumber = "" }) {
  return post("Panels/SetPanelApnMobile", { phoneNumber, ...apnFields(), serialNumber });
}

function apnFields() {
  const { ApnName = "", ApnUser = "", ApnPassword = "" } = panelApn;
  return { apnAddress: ApnName, apnUser: ApnUser, apnPassword: ApnPassword };
}
