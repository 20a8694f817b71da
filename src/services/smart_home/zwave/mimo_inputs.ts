import type { DeviceLike } from "@/lib/zwave_util";
import { readConfigurationReport } from "./configuration_report";
import type { ConfigurationParameter } from "./requests";

/** An input of a module. */
export type MimoInput = 1 | 2;

/**
 * The settings of an input. Each number is the distance from the input's first configuration
 * parameter.
 */
export const InputConfigurationsKeys = {
  INPUT_TRIGGER_SELECTION: 0,
  LOWER_THRESHOLD_HIGH: 1,
  LOWER_THRESHOLD_LOW: 2,
  UPPER_THRESHOLD_HIGH: 3,
  UPPER_THRESHOLD_LOW: 4,
} as const;

export type InputKey = (typeof InputConfigurationsKeys)[keyof typeof InputConfigurationsKeys];

/**
 * An input's settings: whether it triggers inside or outside its thresholds, and the thresholds
 * from 0 to 16. These may be texts as the user typed them.
 */
export type InputConfiguration = { [Key in InputKey]?: boolean | number | string };

export const inputKeys: readonly InputKey[] = [0, 1, 2, 3, 4];

const firstParameters: Record<MimoInput, number> = { 1: 3, 2: 9 };
const inside = 192;
const outside = 64;
const greatest = 4095;

export function getInputParameters(input: MimoInput): number[] {
  return inputKeys.map((key) => firstParameters[input] + key);
}

/** Returns a setting as the configuration parameter that the module expects. */
export function convertInputConfigurationValue(
  input: MimoInput,
  key: InputKey,
  value: boolean | number | string,
): ConfigurationParameter {
  const isTrigger = key === InputConfigurationsKeys.INPUT_TRIGGER_SELECTION;
  const configurationValue = isTrigger ? [value ? inside : outside] : toBytes(Number(value));
  return {
    parameterNumber: firstParameters[input] + key,
    size: configurationValue.length,
    configurationValue,
  };
}

/** The module ignores the lowest four bits of a value that takes two bytes. */
function toBytes(threshold: number): number[] {
  const value = Math.min(Math.round(threshold * 1000), greatest);
  if (value < 256) return [value];
  return [value >> 8, value === greatest ? 255 : value & 0xf0];
}

/** Returns an input's settings as the module reported them. */
export function convertConfigurationReportValues(
  device: DeviceLike,
  input: MimoInput,
): InputConfiguration | undefined {
  const report = readConfigurationReport(device);
  if (!report.length) return undefined;
  const values: InputConfiguration = {};
  for (const { parameterNumber, configurationValue } of report) {
    const key = inputKeys.find((each) => parameterNumber === firstParameters[input] + each);
    if (key === undefined) continue;
    const [high = 0, low] = configurationValue;
    if (key === InputConfigurationsKeys.INPUT_TRIGGER_SELECTION) values[key] = high === inside;
    else values[key] = (low === undefined ? high : high * 256 + low) / 1000;
  }
  return values;
}

/** Returns a threshold as a number, or `NaN` if it is none. */
export const readThreshold = (value: InputConfiguration[InputKey]): number =>
  /^[\d.]+$/.test(String(value)) ? Number(value) : Number.NaN;

/**
 * Whether the thresholds are in order: the high end of each above its low end, and the upper
 * threshold above the lower one.
 */
export function validateGenericInputConfigurations(values: InputConfiguration): boolean {
  const [lowerHigh, lowerLow, upperHigh, upperLow] = inputKeys
    .slice(1)
    .map((key) => readThreshold(values[key])) as [number, number, number, number];
  return lowerHigh > lowerLow && upperHigh > upperLow && upperLow > lowerHigh;
}
