/**
 * Holds the English texts for connecting a thermostat account, choosing a home and showing
 * thermostat states. Unlike in many other sections, the popups here are plain strings, with the
 * title and text of a successful login under two separate keys. Two errors take an errorId value,
 * so that with 12 the message contains "(12)". The link in connectSuccessText must keep its exact
 * spelling, quotes included: markup.ts compares the whole tag, and with any other attribute or
 * quote style it would be escaped and shown as text. Its click has to be handled by whoever shows
 * the message.
 */
export const nestAccount = {
  title: "Nest Account",
  accountScreenTitle: "",
  accountConnectScreenText1:
    "{{productName}} can connect to your Nest account and manage your Nest Thermostats.",
  accountConnectScreenText:
    "Note: Currently, only Nest Accounts with a Nest home that contains one or more Nest Thermostats are supported.",
  accountConnectScreenText2: "",
  accountConnectScreenButton: "Sign in to Nest",
  accountDisconnectScreenText1: "Connected to Nest:",
  accountDisconnectScreenText2: "",
  accountDisconnectScreenButton: "Sign out from Nest",
  accountSelectNestHome: "Select Nest Home",
  nestHome: "home",
  nestAway: "away",
  nestAuto: "auto",
  nestThermostatCool: "cool",
  nestThermostatHeat: "heat",
  nestThermostatHeatCool: "Heat - Cool",
  nestThermostatOff: "off",
  nestThermostatOffline: "Offline",
  nestThermostatOn: "on (timer)",
  popups: {
    ExternalServerUnavailable: "Trouble connecting to your Nest account. Please try again.",
    ExternalAuthTokenInvalid: "Authentication with Nest failed",
    ExternalAuthTokenExpired: "Authentication with Nest expired",
    ExternalOkHomeHasNoDevices: "No Thermostats in the selected home",
    ExternalDeviceBadRequest: "Communication error with Nest",
    ExternalDeviceControlRequestNotValid: "Communication error with Nest",
    ExternalDeviceControlTooManyRequests: "Nest rate limit exceeded",
    ExternalDeviceSetHomeNotExists: "Nest device does not exist",
    connectSuccessTitle: "Successfully logged in to Nest account.",
    connectSuccessText:
      "<a class='js-goto'>Click here</a> to learn more about what you can do with Nest",
    accountDeleteConfirmationMessage: "Are you sure you want to disconnect from your Nest account?",
    errorConnectingToNestServer:
      "Trouble connecting to your Nest account ({{errorId}}). Please try again.",
    errorControllingNest:
      "Trouble connecting to your Nest Thermostat ({{errorId}}). Please try again.",
    noNestHomes: "Your Nest account doesn't have any homes. Please add homes and try again.",
    noNestThermostats:
      "There are no Nest Thermostats in your account. Use your Nest account to add.",
    ExternalDeviceNotResponding: "Your Nest Thermostats is not responding.",
  },
} as const;
