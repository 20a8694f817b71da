import { attempt } from "./attempt";

/**
 * The payload of each topic. The module that publishes a topic declares it:
 * `declare module "@/base/bus" { interface Topics { routeBack: undefined } }`
 */
// biome-ignore lint/suspicious/noEmptyInterface: filled by the modules that publish
export interface Topics {}

export type Topic = keyof Topics & string;

export interface Subscription {
  remove(): void;
}

type Listener = (payload: never) => void;

class Bus {
  readonly #listeners = new Map<string, Set<{ call: Listener }>>();

  subscribe<T extends Topic>(topic: T, listener: (payload: Topics[T]) => void): Subscription {
    const slot = { call: listener as Listener };
    const slots = this.#listeners.get(topic) ?? new Set();
    this.#listeners.set(topic, slots.add(slot));
    return { remove: () => void slots.delete(slot) };
  }

  /**
   * Calls the topic's listeners in the order in which they subscribed, and returns after the last
   * one. A listener that subscribes meanwhile isn't called. If one throws, the error is reported
   * and the others are still called.
   */
  publish<T extends Topic>(
    topic: T,
    ...[payload]: undefined extends Topics[T] ? [payload?: Topics[T]] : [payload: Topics[T]]
  ): void {
    const slots = this.#listeners.get(topic);
    for (const slot of [...(slots ?? [])]) {
      if (!slots?.has(slot)) continue;
      attempt(() => slot.call((payload ?? {}) as never));
    }
  }
}

/** The one page-wide bus. */
export const PubSubService = new Bus();
