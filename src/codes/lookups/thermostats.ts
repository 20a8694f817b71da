/*
 * Makes the look-ups for thermostats and for the infrared extender. Most are plain bindings of a
 * table to `find.ts`; the last two search the rows of the storage table by their contents and
 * return the whole row.
 */
import {
  irRZXT120StorageLocationParametersInfo,
  irZXT120ConfigurationMethodCodes,
  irZXT120LearningStateCodes,
  irZXT120ModeLearningStatusCodes,
  irZXT120ParameterConfigurationValues,
  irZXT120Parameters,
  type StorageLocation,
  thermostatFanMap,
  thermostatModeMap,
} from "@/codes/thermostats";
import { codeByName, nameByCode } from "./find";

export const getThermostatModeCode = codeByName(thermostatModeMap);
export const getThermostatModeString = nameByCode(thermostatModeMap);
export const getThermostatFanModeString = nameByCode(thermostatFanMap);
export const getIRZXT120LearningStateCode = codeByName(irZXT120LearningStateCodes);
export const getIRZXT120LearningStateString = nameByCode(irZXT120LearningStateCodes);
export const getIRZXT120ModeLearningStatusCode = codeByName(irZXT120ModeLearningStatusCodes);
export const getIRZXT120Parameter = codeByName(irZXT120Parameters);
export const getIRZXT120ParameterConfigurationValue = codeByName(
  irZXT120ParameterConfigurationValues,
);
export const getIRZXT120ConfigurationMethodCodes = codeByName(irZXT120ConfigurationMethodCodes);
export const getIRZXT120StorageLocationParametersInfo = codeByName(
  irRZXT120StorageLocationParametersInfo,
);

/**
 * Lists the rows in the order of the table, which decides the row that `find` returns if several
 * match.
 */
const storageLocations = (): StorageLocation[] =>
  Object.values(irRZXT120StorageLocationParametersInfo);

/**
 * A learned row has one slot for cooling and one for heating, so 3 and 13 both give
 * `Temperature2`. Rows that have just a `storageLocation`, such as `DryAir` with 22, aren't found.
 */
export const getIRZXT120StorageLocationParametersInfoByStorageLocation = (location: number) =>
  storageLocations().find(
    (row) => row.storageLocationCool === location || row.storageLocationHeat === location,
  );

/** Scale 0 is Celsius. Finds the first row whose text contains the temperature. */
export const getIRZXT120StorageLocationParametersInfoByTemperature = (
  temperature: number | string,
  scale: number,
) =>
  storageLocations().find((row) =>
    (scale === 0 ? row.temperatureCelsius : row.temperatureFahrenheit)?.includes(
      String(temperature),
    ),
  );
