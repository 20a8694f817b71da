/** Resolves after a time, as real devices take time to answer. */
export const after = <T>(milliseconds: number, result: T): Promise<T> =>
  new Promise((resolve) => setTimeout(() => resolve(result), milliseconds));
