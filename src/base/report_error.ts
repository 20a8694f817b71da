/**
 * Hands an error to the page's handler of uncaught errors without stopping the work at hand.
 */
export function reportError(error: unknown): void {
  queueMicrotask(() => {
    throw error;
  });
}
