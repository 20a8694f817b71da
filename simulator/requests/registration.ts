/*
 * Registers new hubs, either with a newly created account or with an existing one, and serves the
 * lists of languages, countries and time zones. Both ways check the serial number first, then take
 * it off `cloud.freeSerials`, create the hub and return its id. Refusals come before the first
 * change, so a refused registration leaves neither an account nor a hub behind.
 */
import { bool, id, int, just, nullable, optional, text } from "../checks";
import type { Account, Cloud } from "../cloud";
import { refuse } from "../codes";
import { addZwaveController } from "../devices";
import { account, request } from "../endpoint";
import { countries, languages, timeZones } from "../places";
import { passwordPolicy } from "./account";

/**
 * A free serial number yields `undefined`, which lets callers go on with `??` or a plain test.
 * Otherwise, a hub that already has the number tells a taken serial from an unknown one.
 */
function serialProblem(cloud: Cloud, serial: string) {
  if (cloud.freeSerials.includes(serial)) return undefined;
  const isTaken = cloud.hubs.some((hub) => hub.serialNumber === serial);
  return isTaken ? refuse.PanelAlreadyRegistered : refuse.PanelNotExist;
}

/**
 * Callers must have checked the number with `serialProblem`, since this function doesn't. Taking
 * it off the free list makes a second registration fail with `PanelAlreadyRegistered`.
 */
function registerHub(cloud: Cloud, serialNumber: string, owner: Account) {
  cloud.freeSerials = cloud.freeSerials.filter((serial) => serial !== serialNumber);
  const hub = cloud.addHub({ name: "New hub", serialNumber });
  cloud.addMember(hub, owner, "master");
  addZwaveController(hub);
  return { PanelId: hub.id };
}

export const registration = [
  request(
    "Panels/IsPanelReadyForRegistration",
    "open",
    { panelSerialNumber: text, methodToInvoke: just("IsPanelReadyForRegistration") },
    ({ panelSerialNumber }, { cloud }) =>
      serialProblem(cloud, panelSerialNumber) ?? {
        IsEmailConfirmationEnabled: true,
        Policy: passwordPolicy,
      },
  ),
  request(
    "Panels/AddNewUserToNewPanel",
    "open",
    {
      ...account,
      panelSerialNumber: text,
      name: text,
      phoneNumber: text,
      languageCode: int,
      SendEulaEmail: optional(bool),
      methodToInvoke: just("AddNewUserToNewPanel"),
    },
    (body, { cloud }) => {
      const problem = serialProblem(cloud, body.panelSerialNumber);
      if (problem) return problem;
      // This has to precede `addAccount`, or the refused user name would get a second account.
      if (cloud.findAccount(body.userName)) return refuse.UserNameError;
      const owner = cloud.addAccount({
        email: body.userName,
        password: body.password,
        name: body.name,
        phone: body.phoneNumber,
        languageCode: body.languageCode,
      });
      return registerHub(cloud, body.panelSerialNumber, owner);
    },
  ),
  request(
    "Panels/AddExistingUserToNewPanel",
    "account",
    {
      ...account,
      panelSerialNumber: text,
      SendEulaEmail: optional(bool),
      methodToInvoke: just("AddExistingUserToNewPanel"),
    },
    ({ panelSerialNumber }, { cloud, account }) =>
      serialProblem(cloud, panelSerialNumber) ?? registerHub(cloud, panelSerialNumber, account),
  ),
  request(
    "Panels/SetPanelApnMobile",
    "open",
    { phoneNumber: text, apnAddress: text, apnUser: text, apnPassword: text, serialNumber: text },
    ({ phoneNumber, apnAddress }, { cloud }) => {
      cloud.mails.push({ to: phoneNumber, subject: "APN", body: apnAddress });
      return { Value: true };
    },
  ),
  request("settings/GetLanguages", "open", {}, () => ({ languages })),
  request("settings/GetCountries", "open", { panelTypeCode: id }, () => ({ countries })),
  request(
    "settings/GetTimeZones",
    "open",
    { countryId: nullable(id), panelTypeCode: id },
    ({ countryId }) => {
      // `Number` lets an id sent as text match too. A null id returns all zones whatever is found
      // here; an unknown id leaves `code` undefined.
      const code = countries.find((country) => country.id === Number(countryId))?.code;
      return {
        TimeZones: timeZones.filter((zone) => countryId === null || zone.CountryCode === code),
      };
    },
  ),
];
