/**
 * Hands an error to the page's handler of uncaught errors without stopping the work at hand.
 */
export function reportError(error: unknown): void {
  queueMicrotask(() => {
    throw error;
  });
}

/** Takes a step whose failure must not keep the next ones from being taken. */
export function attempt(step: () => void): void {
  try {
    step();
  } catch (error) {
    reportError(error);
  }
}
