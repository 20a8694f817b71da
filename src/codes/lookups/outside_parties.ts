/*
 * Makes look-ups for the tables of outside services and of Nest. Only the party types can be
 * looked up in both directions; the other tables go from name to code.
 */
import {
  externalPartyNestControlCommandHomeStateTypes,
  externalPartyNestControlCommandHvacTypes,
  externalPartyNestControlCommandTemperatureScaleTypes,
  externalPartyNestControlCommandTypes,
  externalPartyTypes,
  nestErrors,
  nestHomeAwayStates,
  nestHVACModes,
} from "@/codes/outside_parties";
import { codeByName, nameByCode } from "./find";

export const getExternalPartyType = codeByName(externalPartyTypes);
export const getExternalPartyString = nameByCode(externalPartyTypes);
export const getNestErrorCode = codeByName(nestErrors);
export const getNestHomeAwayStates = codeByName(nestHomeAwayStates);
/**
 * Takes the lower-case names that are polled, such as "heat-cool". The look-up for commands below
 * takes "HeatCool" instead, and neither accepts the other's names.
 */
export const getNestHVACModes = codeByName(nestHVACModes);
export const getExternalPartyNestControlCommandType = codeByName(
  externalPartyNestControlCommandTypes,
);
export const getExternalPartyNestControlCommandHomeStateType = codeByName(
  externalPartyNestControlCommandHomeStateTypes,
);
export const getExternalPartyNestControlCommandHvacType = codeByName(
  externalPartyNestControlCommandHvacTypes,
);
export const getExternalPartyNestControlCommandTemperatureScaleType = codeByName(
  externalPartyNestControlCommandTemperatureScaleTypes,
);
