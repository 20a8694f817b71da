import { loadApnData, type OperatorPreset } from "@/lib/apn_data";
import { sameId } from "@/lib/ids";
import { post } from "@/services/requests/sync";
import { currentHub, hubAccountFields } from "@/services/session/data_model";
import { whenHubEnds } from "@/services/session/lifetime";
import type { Id } from "@/wire/reply";

/** How a hub reaches the mobile network. */
export interface PanelApn {
  Country?: string;
  Operator?: string;
  ApnName?: string;
  ApnUser?: string;
  ApnPassword?: string;
  /** The phone number of the SIM card in the hub. */
  sim?: string;
  /** The hub's serial number. */
  serial?: string;
}

/**
 * What was chosen on the screens and not sent yet, and for which hub. Before a login the hub's id
 * is empty.
 */
let chosen: { hub: Id; panelApn: PanelApn } = { hub: "", panelApn: {} };

whenHubEnds(() => keep({}));

function keep(panelApn: PanelApn): void {
  chosen = { hub: currentHub(), panelApn };
}

/** The choices for the current hub. Those for another hub are ignored. */
export const getPanelAPN = () => (sameId(chosen.hub, currentHub()) ? chosen.panelApn : {});

/** Undefined until a country has been chosen. */
export const getAPN = () => (getPanelAPN().Country ? getPanelAPN() : undefined);

export function setAPNCountry(Country: string): void {
  const { Country: before, sim, serial } = getPanelAPN();
  if (Country !== before) keep({ Country, sim, serial });
}

export async function setAPNOperator(operator: string): Promise<void> {
  const { Country = "" } = getPanelAPN();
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
  keep({ ...getPanelAPN(), ...fields });
}

/** Makes the server send the mobile data settings to the hub in a text message. */
export function sendSMSToHub(phoneNumber: string) {
  return post("Panels/SetPanelApn", { ...hubAccountFields(), phoneNumber, ...apnFields() });
}

/** Does the same during a registration, when there is no account yet. */
export function setPanelApnInRegestration({ phoneNumber = "", serialNumber = "" }) {
  return post("Panels/SetPanelApnMobile", { phoneNumber, ...apnFields(), serialNumber });
}

function apnFields() {
  const { ApnName = "", ApnUser = "", ApnPassword = "" } = getPanelAPN();
  return { apnAddress: ApnName, apnUser: ApnUser, apnPassword: ApnPassword };
}
