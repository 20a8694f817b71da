import { attempt } from "@/base/attempt";
import type { Subscription } from "@/base/bus";

/** Anything that can delete its data. `clearData` is for what `clear` or `reset` doesn't delete. */
type Emptied = { clear(): unknown } | { reset(): unknown } | { clearData(): void };

type Ending = () => void;

let current = 0;
let isEnding = false;
let stay = new AbortController();
const endings = {
  screens: new Set<Ending>(),
  hub: new Set<Ending>(),
  session: new Set<Ending>(),
};

/**
 * A module that keeps data says here how long it stays valid. `forHub` empties it when the user
 * goes to another hub or logs out, `forSession` at the logout, and `forPhone` never.
 */
export function forHub<Thing extends Emptied>(thing: Thing): Thing {
  whenHubEnds(() => empty(thing));
  return thing;
}

export function forSession<Thing extends Emptied>(thing: Thing): Thing {
  whenSessionEnds(() => empty(thing));
  return thing;
}

/** Marks data that is about neither a user nor a hub. */
export const forPhone = <Thing extends object>(thing: Thing): Thing => thing;

/**
 * Registers what has to happen before the hub's data goes, such as closing a screen or ending a
 * test on the hub. Requests still go out with the old account and hub, but their answers are
 * ignored.
 */
export const beforeHubEnds = (end: Ending): Subscription => add(endings.screens, end);

/**
 * Registers what a module has to do when the hub's data is deleted, at a hub switch or a logout, if
 * `forHub` isn't enough. It must not send requests.
 */
export const whenHubEnds = (end: Ending): Subscription => add(endings.hub, end);

export const whenSessionEnds = (end: Ending): Subscription => add(endings.session, end);

function add(list: Set<Ending>, end: Ending): Subscription {
  const own = () => end();
  list.add(own);
  return { remove: () => void list.delete(own) };
}

/** Emptying triggers events, so `clearData` runs first: listeners find no old data. */
function empty(thing: Emptied): void {
  if ("clearData" in thing) thing.clearData();
  if ("clear" in thing) thing.clear();
  else if ("reset" in thing) thing.reset();
}

/** Ends everything that is under way, and tells the hub where it has to know. */
export function endWork(): void {
  isEnding = true;
  endAll(endings.screens);
  isEnding = false;
  dropWhatIsUnderWay();
}

/**
 * Whether `endWork` is running. Requests sent then end something on the hub, so they have to arrive
 * even if the page reloads.
 */
export const isWorkEnding = () => isEnding;

/** Called when the user goes to another hub, before that hub is set as the current one. */
export function endHub(): void {
  endWork();
  endAll(endings.hub);
}

/**
 * Called at the logout. The session's data goes first, so nobody is logged in any more when the
 * hub's data goes.
 */
export function endSession(): void {
  endWork();
  endAll(endings.session);
  endAll(endings.hub);
}

/**
 * Runs the endings in reverse order, since what was registered later may depend on what was there
 * before.
 */
function endAll(list: Set<Ending>): void {
  for (const end of [...list].reverse()) if (list.has(end)) attempt(end);
}

/**
 * Sessions are numbered: a logout and a hub switch raise the number. Whatever began under an older
 * number (a request, a timer, a plugin's answer) is ignored when it comes back.
 */
export function sessionNumber(): number {
  return current;
}

export function dropWhatIsUnderWay(): void {
  current += 1;
  stay.abort();
  stay = new AbortController();
}

/** A signal that is aborted at the next logout or hub switch. */
export const untilSessionEnds = (): AbortSignal => stay.signal;

/** Wraps a callback so that it does nothing after the next logout or hub switch. */
export function whileSessionLasts<Args extends unknown[]>(
  run: (...args: Args) => void,
): (...args: Args) => void {
  const begun = current;
  return (...args) => {
    if (begun === current) run(...args);
  };
}
