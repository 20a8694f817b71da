/**
 * Z-Wave thermostat modes in the order in which they are offered. `On` is no Z-Wave mode: only the
 * app uses it.
 */
export const thermostatModeMap = {
  On: -1,
  Off: 0,
  Heat: 1,
  Cool: 2,
  Auto: 3,
  AuxHeat: 4,
  Resume: 5,
  FanOnly: 6,
  Furnace: 7,
  DryAir: 8,
  MoistAir: 9,
  AutoChangeover: 10,
  EnergySaveHeat: 11,
  EnergySaveCool: 12,
  Away: 13,
} as const;

/** Z-Wave thermostat set-point types. */
export const thermostatSetPointTypeMap = {
  Heat: 1,
  Cool: 2,
  Furnace: 7,
  DryAir: 8,
  MoistAir: 9,
  AutoChangeover: 10,
  EnergySaveHeat: 11,
  EnergySaveCool: 12,
  Away: 13,
} as const;

/** Z-Wave thermostat fan modes. */
export const thermostatFanMap = {
  AutoLow: 0,
  Low: 1,
  AutoHigh: 2,
  High: 3,
  AutoMed: 4,
  Med: 5,
  Circ: 6,
  HumCirc: 7,
} as const;

/** Steps of the infrared learning wizard. */
export const irZXT120LearningStateCodes = {
  SwitchACRemoteControlBeforeSetupTemperature: 0,
  SetupACRemoteTemperature: 1,
  SwitchACRemoteControlBeforeSendingCommand: 2,
  MoveACRemoteToZXT120: 3,
  PrepareZXT120: 4,
  PressACRemoteCommand: 5,
} as const;

/** How much of a mode was learned. */
export const irZXT120ModeLearningStatusCodes = {
  LearnedNone: 0,
  LearnedPartial: 1,
  LearnedComplete: 2,
} as const;

/** Z-Wave configuration parameters of the infrared extender. */
export const irZXT120Parameters = {
  learningStorageLocation: "25",
  learningStatusRegister: "26",
  setCode: "27",
  learnedStorageStatus: "35",
} as const;

/** Values written to those parameters. */
export const irZXT120ParameterConfigurationValues = { setCodeForLearning: "000" } as const;

/** How the infrared extender was set up. */
export const irZXT120ConfigurationMethodCodes = { Code: 0, Learning: 1 } as const;

export interface StorageLocation {
  storageLocation?: number;
  storageLocationCool?: number;
  storageLocationHeat?: number;
  temperatureCelsius?: string;
  /** One degree, or two neighbours as in "68/69". */
  temperatureFahrenheit?: string;
}

/* @__NO_SIDE_EFFECTS__ */
function learned(cool: number, heat: number, celsius: string, fahrenheit: string) {
  return {
    storageLocationCool: cool,
    storageLocationHeat: heat,
    temperatureCelsius: celsius,
    temperatureFahrenheit: fahrenheit,
  };
}

/** Where the infrared extender keeps its learned commands, by mode and temperature. */
export const irRZXT120StorageLocationParametersInfo = {
  Off: { storageLocation: 0 },
  On: { storageLocation: 1 },
  Temperature1: learned(2, 12, "19", "67"),
  Temperature2: learned(3, 13, "20", "68/69"),
  Temperature3: learned(4, 14, "21", "70/71"),
  Temperature4: learned(5, 15, "22", "72/73"),
  Temperature5: learned(6, 16, "23", "74/75"),
  Temperature6: learned(7, 17, "24", "76"),
  Temperature7: learned(8, 18, "25", "77/78"),
  Temperature8: learned(9, 19, "26", "79/80"),
  Temperature9: learned(10, 20, "27", "81/82"),
  Temperature10: learned(11, 21, "28", "83/84"),
  DryAir: { storageLocation: 22 },
} satisfies Record<string, StorageLocation>;
