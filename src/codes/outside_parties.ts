/** Accounts of outside services. */
export const externalPartyTypes = { Nest: 1, Cameramanager: 2 } as const;

/** Errors of the Nest connection. */
export const nestErrors = {
  ExternalServerUnavailable: 1,
  ExternalAuthTokenExpired: 2,
  ExternalAuthTokenInvalid: 3,
  TimerConnectionTimeout: 4,
  HttpError: 5,
  NestPluginErrorResultMissingParams: 6,
  NestPluginErrorResultNoToken: 7,
  NestPluginErrorResultException: 8,
  NestPluginErrorResultUnknown: 9,
  ExternalDeviceControlRequestNotValid: 10,
  ExternalDeviceControlTooManyRequests: 11,
  ExternalDeviceBadRequest: 12,
  ExternalDeviceSetHomeNotExists: 13,
} as const;

/** `State` of a Nest home in its history events. */
export const nestHomeAwayStates = { Away: 0, Home: 1, AutoAway: 2, Unknown: 3 } as const;

/** `HvacMode` of a Nest thermostat as polled. */
export const nestHVACModes = {
  heat: "heat",
  cool: "cool",
  "heat-cool": "heat-cool",
  off: "off",
} as const;

/** `CommandType` of a Nest command. */
export const externalPartyNestControlCommandTypes = {
  HomeState: "HomeState",
  Temperature: "Temperature",
  Hvac: "Hvac",
  Fan: "Fan",
} as const;

/** `HomeState` of a Nest command. */
export const externalPartyNestControlCommandHomeStateTypes = {
  Home: "Home",
  Away: "Away",
} as const;

/** `HvacMode` of a Nest command. Not the texts that are polled. */
export const externalPartyNestControlCommandHvacTypes = {
  Heat: "Heat",
  Cool: "Cool",
  HeatCool: "HeatCool",
  Off: "Off",
} as const;

/** `Scale` of a Nest command. */
export const externalPartyNestControlCommandTemperatureScaleTypes = {
  Celsius: "Celsius",
  Fahrenheit: "Fahrenheit",
} as const;
