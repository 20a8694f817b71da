export const wait = (milliseconds: number) =>
  new Promise<void>((resolve) => setTimeout(resolve, milliseconds));

const interval = 100;

/** Waits until a condition holds. False when the signal ended the wait before. */
export function waitUntil(condition: () => boolean, ended: AbortSignal): Promise<boolean> {
  return new Promise((resolve) => {
    const look = () => {
      if (ended.aborted || condition()) resolve(!ended.aborted);
      else setTimeout(look, interval);
    };
    look();
  });
}

/** Waits, but no longer than for what it is for. */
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
