import { ScreenRouter, type ShowRoute } from "./screen_router";

/** Runs what only a logged-in user may see, or sends the visitor away. */
type LoginGuard = (show: () => void) => void;

/** A router whose every route passes the login guard. */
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
