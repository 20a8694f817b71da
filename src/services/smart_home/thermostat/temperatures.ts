/** 0 Celsius, 1 Fahrenheit. */
export type Scale = 0 | 1;

/** Reads digits whose last ones, as many as `precision`, stand behind the point. */
export function readDigits(digits: string, precision: number): number {
  const value = Number.parseFloat(digits);
  return digits.length > precision ? value / 10 ** precision : value;
}

/** In whole degrees. */
export function convertTemperature(value: number, from: Scale, to: Scale): number {
  if (from === to) return Math.round(value);
  return Math.round(to === 0 ? ((value - 32) * 5) / 9 : value * 1.8 + 32);
}

/** The last values that can't be set, for thermostats and for infrared extenders. */
const boundaries = {
  thermostat: { 0: [1, 35], 1: [34, 95] },
  extender: { 0: [18, 29], 1: [66, 85] },
} as const;

/** The lowest and the highest temperature that can be set. */
export function getTemperatureRange(kind: keyof typeof boundaries, scale: Scale): [number, number] {
  const [min, max] = boundaries[kind][scale];
  return [min + 1, max - 1];
}

/** The set point after a step up or down. One that lies outside comes in with a step towards it. */
export function getTempBetweenBoundaries(
  current: number,
  step: 1 | -1,
  kind: keyof typeof boundaries,
  scale: Scale,
): number {
  const [min, max] = boundaries[kind][scale];
  const next = current + step;
  if (next <= min) return step > 0 ? min + 1 : current;
  if (next >= max) return step < 0 ? max - 1 : current;
  return next;
}
