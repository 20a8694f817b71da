import { attempt } from "@/base/attempt";
import type { Subscription } from "@/base/bus";

/** What can let go of all that it holds: `clearData` says how, where emptying isn't enough. */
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
 * Whoever keeps something says where it is made how long it holds: `forHub` while this hub is in use,
 * `forSession` while this user is logged in, `forPhone` for everybody who uses the phone.
 */
export function forHub<Thing extends Emptied>(thing: Thing): Thing {
  whenHubEnds(() => empty(thing));
  return thing;
}

export function forSession<Thing extends Emptied>(thing: Thing): Thing {
  whenSessionEnds(() => empty(thing));
  return thing;
}

/** Nothing in it is about a user or a hub. */
export const forPhone = <Thing extends object>(thing: Thing): Thing => thing;

/**
 * For screens, and for whoever still has to tell the hub something: the account and the hub that it is
 * about are there, and no answer will count.
 */
export const beforeHubEnds = (end: Ending): Subscription => add(endings.screens, end);

/** For what takes more than forgetting, and sends nothing. A logout ends the hub, too. */
export const whenHubEnds = (end: Ending): Subscription => add(endings.hub, end);

export const whenSessionEnds = (end: Ending): Subscription => add(endings.session, end);

function add(list: Set<Ending>, end: Ending): Subscription {
  const own = () => end();
  list.add(own);
  return { remove: () => void list.delete(own) };
}

/** Listeners hear of it when all is gone. */
function empty(thing: Emptied): void {
  if ("clearData" in thing) thing.clearData();
  if ("clear" in thing) thing.clear();
  else if ("reset" in thing) thing.reset();
}

/** Whoever is in the middle of something gives it up, and tells the hub. */
export function endWork(): void {
  isEnding = true;
  endAll(endings.screens);
  isEnding = false;
  dropWhatIsUnderWay();
}

/** What is sent now ends something on the hub, and has to arrive even if the page reloads. */
export const isWorkEnding = () => isEnding;

/** The user goes to another hub, which is named after this. */
export function endHub(): void {
  endWork();
  endAll(endings.hub);
}

/** The logout: nobody is logged in any more when the hub's data goes. */
export function endSession(): void {
  endWork();
  endAll(endings.session);
  endAll(endings.hub);
}

/** What was made last stands on what was there before, and goes first. */
function endAll(list: Set<Ending>): void {
  for (const end of [...list].reverse()) if (list.has(end)) attempt(end);
}

/**
 * Sessions are numbered: a logout and a hub switch raise the number, and whatever was begun under
 * an older one (a request, a timer, a plugin's answer) is dropped when it comes back.
 */
export function sessionNumber(): number {
  return current;
}

export function dropWhatIsUnderWay(): void {
  current += 1;
  stay.abort();
  stay = new AbortController();
}

/** Ends with the hub of this moment, for what has to be called off. */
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
