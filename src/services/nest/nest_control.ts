import { omit, pick } from "underscore";
import type { Device } from "@/services/devices/device";
import type { DeviceRecord } from "@/wire/devices";
import type { NestCommand } from "@/wire/external_parties";

export type NestMode = NonNullable<DeviceRecord["HvacMode"]>;
export type Bound = "target" | "low" | "high";

/** What can be set on a cloud thermostat. Temperatures are in the hub's unit. */
export interface NestChoice extends Record<Bound, number> {
  mode: NestMode;
  isFanOn: boolean;
}

interface Unit {
  letter: "C" | "F";
  step: number;
  min: number;
  max: number;
  /**
   * The least distance between the two temperatures of a range, so that heating and cooling don't
   * work against each other.
   */
  gap: number;
}

const celsius: Unit = { letter: "C", step: 0.5, min: 9, max: 32, gap: 1.5 };
const fahrenheit: Unit = { letter: "F", step: 1, min: 50, max: 90, gap: 3 };

export const unitOf = (isCelsius: boolean): Unit => (isCelsius ? celsius : fahrenheit);

const modeNames = { heat: "Heat", cool: "Cool", "heat-cool": "HeatCool", off: "Off" } as const;

/** Returns the modes in the order in which taps switch through them. */
export function getModes(device: Device): readonly NestMode[] {
  const { CanCool, CanHeat } = device.attributes;
  if (CanCool && CanHeat) return ["cool", "heat", "heat-cool", "off"];
  if (CanCool) return ["cool", "off"];
  return CanHeat ? ["heat", "off"] : ["off"];
}

/** What the thermostat reports. */
export function readChoice(device: Device, isCelsius: boolean): NestChoice {
  const { HvacMode, HasFan, FanTimerActive } = device.attributes;
  const { letter, min } = unitOf(isCelsius);
  const read = (name: "" | "Low" | "High") =>
    device.get(`TargetTemperature${name}${letter}`) ?? min;
  const modes = getModes(device);
  const reported = HvacMode && HvacMode in modeNames ? HvacMode : "off";
  // A mode that the thermostat doesn't support is replaced by the first one that it has.
  const mode = reported === "off" || modes.includes(reported) ? reported : (modes[0] ?? "off");
  const lowest = (degrees: number) => (isCelsius ? degrees : Math.max(degrees, min));
  return {
    mode,
    isFanOn: Boolean(HasFan && FanTimerActive),
    target: lowest(read("")),
    low: lowest(read("Low")),
    high: read("High"),
  };
}

export interface NestRequest {
  commands: NestCommand[];
  /** Values that the thermostat was told. */
  wanted: Partial<NestChoice>;
  /** What it reported before, and what earlier requests had told it: it may still report these. */
  before: readonly Partial<NestChoice>[];
}

/** The temperatures that don't count in each mode, and so aren't sent. */
const unused = {
  cool: ["low", "high"],
  heat: ["low", "high"],
  "heat-cool": ["target"],
  off: ["target", "low", "high"],
} as const;

/** Returns the values for which the thermostat hasn't reported a new one yet. */
export function getAwaited(
  { wanted, before }: NestRequest,
  reported: NestChoice,
): Partial<NestChoice> {
  const names = Object.keys(wanted) as (keyof NestChoice)[];
  const isAwaited = (name: keyof NestChoice) =>
    reported[name] !== wanted[name] && before.some((each) => each[name] === reported[name]);
  const awaited: Partial<NestChoice> = pick(wanted, names.filter(isAwaited));
  return omit(awaited, ...unused[awaited.mode ?? reported.mode]);
}

/**
 * Returns the choice after a step of one temperature, which may push the other one along. Returns
 * `undefined` if the temperature is at its limit.
 */
export function step(
  choice: NestChoice,
  bound: Bound,
  by: 1 | -1,
  isCelsius: boolean,
): NestChoice | undefined {
  const { step: size, min, max, gap } = unitOf(isCelsius);
  const lowest = bound === "high" ? min + gap : min;
  const highest = bound === "low" ? max - gap : max;
  const isAtLimit = by > 0 ? choice[bound] >= highest : choice[bound] <= lowest;
  if (isAtLimit) return undefined;
  const next = { ...choice, [bound]: choice[bound] + by * size };
  if (bound !== "target" && next.high - next.low < gap) {
    next[bound === "low" ? "high" : "low"] += by * size;
  }
  return next;
}

/**
 * Returns the commands for the values that the user has tapped. A value that the thermostat already
 * reports needs none, unless the last command (`told`) set another value that it hasn't reported
 * yet.
 */
export function toCommands(
  device: Device,
  tapped: Partial<NestChoice>,
  isCelsius: boolean,
  told = readChoice(device, isCelsius),
): NestCommand[] {
  const { NestId: NestDeviceId = "", HvacMode, FanTimerActive = false } = device.attributes;
  const { letter } = unitOf(isCelsius);
  const { mode, isFanOn, target, low, high } = { ...told, ...tapped };
  const differs = (name: keyof NestChoice, reported: unknown) =>
    name in tapped && (tapped[name] !== reported || tapped[name] !== told[name]);
  const reported = (name: "" | "Low" | "High") => device.get(`TargetTemperature${name}${letter}`);
  const temperature = {
    CommandType: "Temperature",
    NestDeviceId,
    Scale: isCelsius ? "Celsius" : "Fahrenheit",
  } as const;
  const commands: NestCommand[] = [];
  if (differs("mode", HvacMode)) {
    commands.push({ CommandType: "Hvac", NestDeviceId, HvacMode: modeNames[mode] });
  }
  if (device.get("HasFan") && differs("isFanOn", FanTimerActive)) {
    commands.push({ CommandType: "Fan", NestDeviceId, FanTimerActive: isFanOn });
  }
  if ((mode === "cool" || mode === "heat") && differs("target", reported(""))) {
    commands.push({ ...temperature, TemperatureValue: target });
  }
  if (
    mode === "heat-cool" &&
    (differs("low", reported("Low")) || differs("high", reported("High")))
  ) {
    commands.push({ ...temperature, TemperatureLowValue: low, TemperatureHighValue: high });
  }
  return commands;
}
