/** Returns how many times longer `run` takes than `reference`. Both run alternately. */
export async function ratio(
  run: () => number | Promise<number>,
  reference: () => number | Promise<number>,
  times = 60,
): Promise<number> {
  const runs: number[] = [];
  const references: number[] = [];
  for (let i = 0; i < times; i++) {
    runs.push(await run());
    references.push(await reference());
  }
  return undisturbed(runs) / undisturbed(references);
}

/**
 * The machine's other work can only make a run slower, so the quicker runs are the better measure.
 */
function undisturbed(values: number[]): number {
  return values.toSorted((a, b) => a - b)[Math.floor(values.length / 5)] ?? Number.NaN;
}
