import Backbone from "backbone";
import { attempt } from "./attempt";
import { PubSubService } from "./bus";

// biome-ignore lint/suspicious/noExplicitAny: a popup's options belong to the popup that is opened
export type PopupOptions = Record<string, any>;

/** Every popup by its name. The list of popups fills it in. */
// biome-ignore lint/suspicious/noEmptyInterface: filled from above
export interface PopupNames {}

export type PopupName = keyof PopupNames & string;

export interface OpenPopupMessage {
  popupName: PopupName;
  acceptCb?: (...args: never[]) => void;
  cancelCb?: (...args: never[]) => void;
  options?: PopupOptions;
  /** Gets the popup that was opened. */
  opened?: (popup: PopupHandle) => void;
}

/** One popup on the screen. */
export interface PopupHandle {
  /** Takes away just this one. */
  close(): void;
  /** Runs when it has gone, after its answer, whoever closed it. */
  whenGone(run: () => void): void;
}

declare module "./bus" {
  interface Topics {
    openPopup: OpenPopupMessage;
    closePopup: { popupName: PopupName; forceClose?: boolean };
    closeCurrentPopup: { options?: PopupOptions; forceClose?: boolean };
  }
}

/** A popup that wasn't opened, since its like is there already, has gone from the start. */
const noPopup: PopupHandle = { close() {}, whenGone: queueMicrotask };

/** Gathers what is opened while somebody wants to know. */
let witness: PopupHandle[] | undefined;

/** Runs something, and gives the popups that it has opened. */
export function popupsOpenedBy(run: () => void): readonly PopupHandle[] {
  const before = witness;
  const opened: PopupHandle[] = [];
  witness = opened;
  try {
    run();
  } finally {
    witness = before;
  }
  return opened;
}

export function openPopup(
  popupName: PopupName,
  acceptCb?: OpenPopupMessage["acceptCb"],
  cancelCb?: OpenPopupMessage["cancelCb"],
  options?: PopupOptions,
): PopupHandle {
  let handle = noPopup;
  const opened = (popup: PopupHandle) => {
    handle = popup;
  };
  PubSubService.publish("openPopup", { popupName, acceptCb, cancelCb, options, opened });
  // Only its own button may take away what the user has to answer.
  witness?.push(options?.preventClose ? noPopup : handle);
  return handle;
}

export function closePopup(popupName: PopupName): void {
  PubSubService.publish("closePopup", { popupName });
}

export function closeCurrentPopup(options?: PopupOptions): void {
  PubSubService.publish("closeCurrentPopup", { options });
}

/** Raises an event on an object, then calls its own handler: "add:child" calls `onAddChild`. */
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
 * Raises an event as the bus delivers a message: a listener that throws is reported and keeps it
 * from nobody. Backbone's own way lets the error through, and a model that it leaves in the middle
 * of a change never tells of another.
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

/** An object that raises events and opens popups. */
export class Vent extends EventBase {
  triggerMethod(name: string, ...args: unknown[]): void {
    triggerMethod(this as unknown as Backbone.Events, name, ...args);
  }

  openPopup = openPopup;
  closePopup = closePopup;
  closeCurrentPopup = closeCurrentPopup;
}
