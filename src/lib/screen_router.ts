import Backbone from "backbone";
import { PubSubService } from "@/base/bus";
import { reportError } from "@/base/report_error";
import type { ViewClass, ViewOptions } from "@/base/view";
import { isLanguageLost, loadTranslation } from "@/i18n/manager";

/** The parameters of an address, by the names that its pattern gives them. */
export type Params = Readonly<Record<string, string | undefined>>;

/** What every screen is made with. */
export interface ScreenOptions extends ViewOptions {
  params?: Params;
}

/** A screen's module exports its class as its default, and loads when it is needed. */
export type LoadScreen<Screen extends ViewClass = ViewClass> = () => Promise<{ default: Screen }>;

/** One stay at an address. */
export interface Visit {
  /** As it stands in the browser, without "#". */
  address: string;
  /** Ends with the next route, whichever router has it: what waits for anything gives up then. */
  ended: AbortSignal;
}

export type ShowRoute = (visit: Visit) => unknown;

let stay = new AbortController();
let isArriving = false;

/** Ends when the user goes to another address. */
export const untilNextRoute = (): AbortSignal => stay.signal;

/** Before the next address is heard of: the screen on show has been taken away. */
export function leaveHere(): void {
  stay.abort();
  stay = new AbortController();
}

/** Whether the screen of the present address has yet to come, and the one before is still on show. */
export const isOnTheWay = (): boolean => isArriving;

export interface Here {
  isHere(): boolean;
  goTo(address: string): void;
  goBack(): void;
}

/**
 * The ways on from the screen on show, for what comes after an answer: they lead nowhere once the user
 * has gone elsewhere.
 */
export function fromHere(): Here {
  const here = untilNextRoute();
  return {
    isHere: () => !here.aborted,
    goTo(address) {
      if (!here.aborted) location.hash = address;
    },
    goBack() {
      if (!here.aborted) PubSubService.publish("routeBack");
    },
  };
}

/**
 * A router whose screens may take their time. It raises "shown" when one is there, and "failed" with
 * the error when it can't be.
 */
export class ScreenRouter extends Backbone.Router {
  addRoute(pattern: string, name: string, show: ShowRoute): void {
    this.route(pattern, name, (address) => void this.#visit(show, address));
  }

  /** A route gets the address as it is: whoever knows its parameters reads them. */
  protected override _extractParameters(_route: RegExp, address: string): string[] {
    return [address];
  }

  async #visit(show: ShowRoute, address: string): Promise<void> {
    leaveHere();
    const { signal: ended } = stay;
    isArriving = true;
    try {
      if (isLanguageLost()) await loadTranslation();
      if (ended.aborted) return;
      await show({ address, ended });
      if (ended.aborted) return;
      isArriving = false;
      this.trigger("shown");
    } catch (error) {
      reportError(error);
      if (ended.aborted) return;
      isArriving = false;
      this.trigger("failed", error);
    }
  }
}
