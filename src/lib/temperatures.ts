/** Whole degrees: the fraction is dropped. */
export function toFarenheit(celsius: number): number {
  return Math.trunc((celsius * 9) / 5 + 32);
}
