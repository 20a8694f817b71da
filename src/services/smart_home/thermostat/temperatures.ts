/** 0 Celsius, 1 Fahrenheit. */
export type Scale = 0 | 1;

/** Reads a number without a decimal point, whose last `precision` digits are decimals. */
export function readDigits(digits: string, precision: number): number {
  const value = Number.parseFloat(digits);
  return digits.length > precision ? value / 10 ** precision : value;
}

/** Converts a temperature and rounds it to whole degrees. */
export function convertTemperature(value: number, from: Scale, to: Scale): number {
  if (from === to) return Math.round(value);
  return Math.round(to === 0 ? ((value - 32) * 5) / 9 : value * 1.8 + 32);
}

/** The temperatures just below and just above those that can be set. */
const boundaries = {
  thermostat: { 0: [1, 35], 1: [34, 95] },
  extender: { 0: [18, 29], 1: [66, 85] },
} as const;

/** The lowest and the highest temperature that can be set. */
export function getTemperatureRange(kind: keyof typeof boundaries, scale: Scale): [number, number] {
  const [min, max] = boundaries[kind][scale];
  return [min + 1, max - 1];
}

/**
 * Returns the set point after a step up or down. From outside the range, a step towards it leads to
 * its nearer end.
 */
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
