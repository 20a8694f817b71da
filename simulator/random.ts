/** The same numbers between 0 and 1 for the same seed, so that a run can be repeated. */
export function randomFrom(seed: number): () => number {
  let last = seed;
  return () => {
    last = (last * 48_271) % 2_147_483_647;
    return last / 2_147_483_647;
  };
}
