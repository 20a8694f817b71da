import type { PasswordPolicy } from "./account";
import type { Account, FlagReply, Id, Reply } from "./reply";

export interface PanelReadyReply extends Reply {
  IsEmailConfirmationEnabled?: boolean;
  Policy?: PasswordPolicy;
}

export interface NewPanelReply extends Reply {
  PanelId?: number;
}

export interface Language {
  code: number;
  englishName: string;
  localName: string;
  cultureName: string;
}

export interface Country {
  id: number;
  name: string;
  code: string;
}

export interface TimeZone {
  CountryCode: string;
  TimeZoneId: number;
  OlsonName: string;
  IsEnabled: boolean;
  Name: string;
}

export interface RegistrationRequests {
  "Panels/IsPanelReadyForRegistration": {
    body: { panelSerialNumber: string; methodToInvoke: "IsPanelReadyForRegistration" };
    reply: PanelReadyReply;
  };
  "Panels/AddNewUserToNewPanel": {
    body: Account & {
      panelSerialNumber: string;
      /** The person's name. */
      name: string;
      phoneNumber: string;
      languageCode: number;
      SendEulaEmail?: boolean;
      methodToInvoke: "AddNewUserToNewPanel";
    };
    reply: NewPanelReply;
  };
  "Panels/AddExistingUserToNewPanel": {
    body: Account & {
      panelSerialNumber: string;
      SendEulaEmail?: boolean;
      methodToInvoke: "AddExistingUserToNewPanel";
    };
    reply: NewPanelReply;
  };
  "Panels/SetPanelApnMobile": {
    body: {
      phoneNumber: string;
      apnAddress: string;
      apnUser: string;
      apnPassword: string;
      serialNumber: string;
    };
    reply: FlagReply;
  };
  "settings/GetLanguages": {
    body: Record<string, never>;
    reply: Reply & { languages?: Language[] };
  };
  "settings/GetCountries": {
    body: { panelTypeCode: Id };
    reply: Reply & { countries?: Country[] };
  };
  "settings/GetTimeZones": {
    /** Without a country the reply holds every zone. */
    body: { countryId: Id | null; panelTypeCode: Id };
    reply: Reply & { TimeZones?: TimeZone[] };
  };
}
