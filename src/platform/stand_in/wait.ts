/** Devices take their time. */
export const after = <T>(milliseconds: number, result: T): Promise<T> =>
  new Promise((resolve) => setTimeout(() => resolve(result), milliseconds));
