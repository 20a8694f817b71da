/*
 * Holds the English texts with which a user sends the APN settings of a SIM card to the hub: field
 * labels, instructions and the popups for bad input, success and failure. The instructions form
 * one numbered list spread over three keys, (1) in apnSettingsInstructions, (2) in
 * simCardInstructions and (3) in sendSmsInstructions, so a new step means renumbering the others.
 * Steps 1 and 3 contain line-break tags and have to be rendered as markup to show them as breaks.
 */
import { atLogin } from "./at_login";

/**
 * The popups start with those of atLogin, which brings in serialNumberNotValid without a second
 * copy of its wording. The spread comes first, so an entry of the same name added below would
 * replace the shared one here, while the login screen would keep the old text.
 */
export const apn = {
  country: "Country",
  operator: "Operator",
  apnSettings: "APN SETTINGS",
  apnName: "APN Name",
  apnUser: "APN User",
  apnPassword: "APN Password",
  apnSettingsInstructions:
    "Using this option you may be able to solve SIM connectivity problems.<br>if you have inserted your SIM card into the Hub but not green LED light appears (LED remains orange), please do the following:<br>(1) Enter the APN info as supplied by your mobile operator (APN name, APN user and APN password)",
  simCardTitle: "SIM card of the place (Hub)",
  sim: "SIM",
  serialNumber: "Place (Hub) serial number",
  simCardInstructions:
    '(2) Enter the international phone number of the SIM card without a prefix ("+" or "00")',
  sendSms: "Send SMS to Hub",
  sendSmsInstructions:
    '(3) Press "Send SMS to Hub"<br>Wait for the appearance of a green LED light on the Hub (can take up to 15 minutes)',
  popups: {
    ...atLogin.apn.popups,
    missingSerialNumber: {
      title: "Serial Number",
      message: "Serial Number is required",
      button: "OK",
    },
    missingApnNamePopup: {
      title: "APN Address",
      message: "APN Address is required",
      button: "OK",
    },
    missingPhoneNumber: {
      title: "APN SIM card",
      message: "APN SIM card number is required",
      button: "OK",
    },
    PhoneNumberNumeric: {
      title: "APN SIM card",
      message: "SIM card number must be numeric (max 20 chars)",
      button: "OK",
    },
    apnSuccess: {
      title: "APN",
      message: "Processing in the Hub may take up to 5 minutes",
      button: "OK",
    },
    apnFail: {
      title: "APN",
      message: "APN was not sent to Hub",
      button: "OK",
    },
  },
} as const;
