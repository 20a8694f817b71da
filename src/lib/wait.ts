export const wait = (milliseconds: number) =>
  new Promise<void>((resolve) => setTimeout(resolve, milliseconds));

/** How often `waitUntil` looks, in milliseconds. */
export const lookInterval = 100;

/** Waits until a condition holds. Resolves to false if the signal was aborted first. */
export function waitUntil(condition: () => boolean, ended: AbortSignal): Promise<boolean> {
  return new Promise((resolve) => {
    const look = () => {
      if (ended.aborted || condition()) resolve(!ended.aborted);
      else setTimeout(look, lookInterval);
    };
    look();
  });
}

/** Waits for a time, or until the signal is aborted. */
export function waitUnless(ended: AbortSignal, milliseconds: number): Promise<void> {
  return new Promise((resolve) => {
    const timer = setTimeout(resolve, milliseconds);
    const stop = () => {
      clearTimeout(timer);
      resolve();
    };
    if (ended.aborted) stop();
    ended.addEventListener("abort", stop, { once: true });
  });
}
