/** Makes sure that a task runs only once at a time: a call while it runs gets the same promise. */
export function onceAtATime<T>(run: () => Promise<T>): () => Promise<T> {
  let running: Promise<T> | undefined;
  return () => {
    running ??= run().finally(() => {
      running = undefined;
    });
    return running;
  };
}
