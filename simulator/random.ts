/**
 * Returns a generator of numbers between 0 and 1. The same seed gives the same numbers, so that a
 * run can be repeated.
 */
export function randomFrom(seed: number): () => number {
  let last = seed;
  return () => {
    last = (last * 48_271) % 2_147_483_647;
    return last / 2_147_483_647;
  };
}
