import { reportError } from "./report_error";

/** Runs a step. An error is reported and doesn't stop the steps after it. */
export function attempt(step: () => void): boolean {
  try {
    step();
    return true;
  } catch (error) {
    reportError(error);
    return false;
  }
}

/** Reads the records of a list one by one. A record that can't be read is reported and left out. */
export function attemptEach<Item, Result>(
  items: Iterable<Item>,
  read: (item: Item) => Result,
): Result[] {
  const results: Result[] = [];
  for (const item of items) attempt(() => results.push(read(item)));
  return results;
}
