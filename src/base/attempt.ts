import { reportError } from "./report_error";

/** Takes a step whose failure must not keep the next ones from being taken. */
export function attempt(step: () => void): boolean {
  try {
    step();
    return true;
  } catch (error) {
    reportError(error);
    return false;
  }
}

/** Takes in the records of a list one by one: one that can't be read costs only itself. */
export function attemptEach<Item, Result>(
  items: Iterable<Item>,
  read: (item: Item) => Result,
): Result[] {
  const results: Result[] = [];
  for (const item of items) attempt(() => results.push(read(item)));
  return results;
}
