import { ScreenRouter, type ShowRoute } from "./screen_router";

/** Calls `show` if the user is logged in, and leads to the login otherwise. */
type LoginGuard = (show: () => void) => void;

/** A router whose routes are all behind the login guard. */
export class ProtectedRouter extends ScreenRouter {
  readonly #requiresLogin: LoginGuard;

  constructor(requiresLogin: LoginGuard) {
    super();
    this.#requiresLogin = requiresLogin;
  }

  override addRoute(pattern: string, name: string, show: ShowRoute): void {
    super.addRoute(pattern, name, async (visit) => {
      let shown: unknown;
      this.#requiresLogin(() => {
        shown = show(visit);
      });
      await shown;
    });
  }
}
