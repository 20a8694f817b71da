import Backbone from "backbone";
import { PubSubService } from "@/base/bus";
import { reportError } from "@/base/report_error";
import type { ViewClass, ViewOptions } from "@/base/view";
import { isLanguageLost, loadTranslation } from "@/i18n/manager";

/** The parameters of an address, by their names in its pattern. */
export type Params = Readonly<Record<string, string | undefined>>;

/** The options that every screen is created with. */
export interface ScreenOptions extends ViewOptions {
  params?: Params;
}

/** Loads a screen's module when it is needed. The module's default export is the screen's class. */
export type LoadScreen<Screen extends ViewClass = ViewClass> = () => Promise<{ default: Screen }>;

/** One visit of an address. */
export interface Visit {
  /** The address as the browser shows it, without "#". */
  address: string;
  /** Aborted when the user goes to another address, whichever router handles it. */
  ended: AbortSignal;
}

export type ShowRoute = (visit: Visit) => unknown;

let stay = new AbortController();
let isArriving = false;

/** A signal that is aborted when the user goes to another address. */
export const untilNextRoute = (): AbortSignal => stay.signal;

/**
 * Aborts everything that belongs to the present screen. Also called when that screen is removed
 * before the user goes to another address.
 */
export function leaveHere(): void {
  stay.abort();
  stay = new AbortController();
}

/** Whether the screen of the present address is still loading, and so isn't on show yet. */
export const isLoadingScreen = (): boolean => isArriving;

export interface Here {
  isHere(): boolean;
  goTo(address: string): void;
  goBack(): void;
}

/**
 * Ways to lead on from the present screen once an answer has come. They do nothing if the user has
 * gone to another address meanwhile.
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
 * A router whose screens may load slowly. It triggers "shown" when a screen is on show, and
 * "failed" with the error when it couldn't be loaded.
 */
export class ScreenRouter extends Backbone.Router {
  addRoute(pattern: string, name: string, show: ShowRoute): void {
    this.route(pattern, name, (address) => void this.#visit(show, address));
  }

  /** Passes the whole address to the route. The address tables read its parameters. */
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
