let current = 0;
let stay = new AbortController();

/**
 * Sessions are numbered: a logout and a hub switch raise the number, and whatever was begun under
 * an older one (a request, a timer, a plugin's answer) is dropped when it comes back.
 */
export function sessionNumber(): number {
  return current;
}

export function endSession(): void {
  current += 1;
  stay.abort();
  stay = new AbortController();
}

/** Ends with the session of this moment, for what has to be called off. */
export const untilSessionEnds = (): AbortSignal => stay.signal;

/** Wraps a callback so that it does nothing once the session of this moment has ended. */
export function whileSessionLasts<Args extends unknown[]>(
  run: (...args: Args) => void,
): (...args: Args) => void {
  const begun = current;
  return (...args) => {
    if (begun === current) run(...args);
  };
}
