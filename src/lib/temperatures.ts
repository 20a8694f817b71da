/** Whole degrees: the fraction is dropped. */
export function toFarenheit(celsius: number): number {
  return Math.trunc((celsius * 9) / 5 + 32);
}

export function toCelsius(fahrenheit: number): number {
  return Math.trunc(((fahrenheit - 32) * 5) / 9);
}
