import Backbone from "backbone";
import { attempt } from "./attempt";

/**
 * Triggers an event on an object, then calls the object's own handler: "add:child" calls
 * `onAddChild`.
 */
export function triggerMethod(target: Backbone.Events, name: string, ...args: unknown[]): void {
  target.trigger(name, ...args);
  const handlerName = `on${name
    .split(":")
    .map((part) => part.charAt(0).toUpperCase() + part.slice(1))
    .join("")}`;
  const handler = (target as unknown as Record<string, unknown>)[handlerName];
  if (typeof handler === "function") handler.apply(target, args);
}

// Backbone offers its events as a mixin; this gives them the shape of a class.
export const EventBase = function EventBase() {} as unknown as new () => Backbone.EventsMixin;
Object.assign(EventBase.prototype, Backbone.Events);

interface Listener {
  callback: (...args: unknown[]) => void;
  ctx: unknown;
}

/**
 * Replaces Backbone's `trigger`. If a listener throws, the error is reported and the others are
 * still called, as on the bus. Backbone would pass the error on to the caller. A model that this
 * interrupts in the middle of a change never triggers "change" again.
 */
function trigger(
  this: { _events?: Record<string, Listener[]> },
  name: string,
  ...args: unknown[]
): unknown {
  const { [name]: own = [], all = [] } = this._events ?? {};
  const calls = [
    ...own.map(
      ({ callback, ctx }) =>
        () =>
          callback.apply(ctx, args),
    ),
    ...all.map(
      ({ callback, ctx }) =>
        () =>
          callback.call(ctx, name, ...args),
    ),
  ];
  calls.forEach(attempt);
  return this;
}

for (const { prototype } of [EventBase, Backbone.Model, Backbone.Collection]) {
  Object.assign(prototype, { trigger });
}

/** An object that triggers events. */
export class Vent extends EventBase {
  triggerMethod(name: string, ...args: unknown[]): void {
    triggerMethod(this as unknown as Backbone.Events, name, ...args);
  }
}
