import { attempt } from "./attempt";
import { PubSubService } from "./bus";

declare module "./bus" {
  interface Topics {
    resetModelData: undefined;
    resetCollectionData: undefined;
  }
}

/**
 * Calls `reset` for every instance that still lives when the topic is published. The instances are
 * held weakly: models are also built for a moment's look-up, and those must be free to go.
 */
export function createResetList<T extends object>(
  topic: "resetModelData" | "resetCollectionData",
  reset: (instance: T) => void,
): (instance: T) => void {
  const instances = new Set<WeakRef<T>>();
  const forget = new FinalizationRegistry<WeakRef<T>>((ref) => instances.delete(ref));
  PubSubService.subscribe(topic, () => {
    for (const ref of [...instances]) {
      const instance = ref.deref();
      if (instance) attempt(() => reset(instance));
    }
  });
  return (instance) => {
    const ref = new WeakRef(instance);
    instances.add(ref);
    forget.register(instance, ref);
  };
}
