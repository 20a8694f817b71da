import Backbone from "backbone";
import { PubSubService } from "@/base/bus";
import { reportError } from "@/base/report_error";
import type { ViewOptions } from "@/base/view";

export type Params = Readonly<Record<string, string | undefined>>;

/** What every screen is made with. */
export interface ScreenOptions extends ViewOptions {
  params?: Params;
}

/** One stay at an address. */
export interface Visit {
  /** The address's parameters, by the names that the pattern gives them. */
  params: Params;
  /** Ends with the next route, whichever router has it: what waits for anything gives up then. */
  ended: AbortSignal;
}

export type ShowRoute = (visit: Visit) => unknown;

let stay = new AbortController();
let isArriving = false;

/** Ends when the user goes to another address. */
export const untilNextRoute = (): AbortSignal => stay.signal;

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
    const names = Array.from(pattern.matchAll(/:(\w+)/g), ([, param = ""]) => param);
    this.route(pattern, name, (...values) => {
      const params = names.map((param, index) => [param, values[index]]);
      void this.#visit(show, Object.fromEntries(params));
    });
  }

  /** A parameter that can't be decoded stays as it is: an id that nothing has. */
  protected override _extractParameters(route: RegExp, fragment: string): string[] {
    const [, ...values] = route.exec(fragment) ?? [];
    return values.map((value) => {
      try {
        return value && decodeURIComponent(value);
      } catch {
        return value;
      }
    });
  }

  async #visit(show: ShowRoute, params: Params): Promise<void> {
    stay.abort();
    stay = new AbortController();
    const { signal: ended } = stay;
    isArriving = true;
    try {
      await show({ params, ended });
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
