/** How much longer `run` takes than `reference`, from runs that alternate. */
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

/** What else the machine does only adds time, so the quicker runs tell. */
function undisturbed(values: number[]): number {
  return values.toSorted((a, b) => a - b)[Math.floor(values.length / 5)] ?? Number.NaN;
}
