import Backbone from "backbone";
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

/** Ends when the user goes to another address. */
export const untilNextRoute = (): AbortSignal => stay.signal;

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
    try {
      await show({ params, ended });
      if (!ended.aborted) this.trigger("shown");
    } catch (error) {
      reportError(error);
      if (!ended.aborted) this.trigger("failed", error);
    }
  }
}
