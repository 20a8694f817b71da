import Backbone from "backbone";
import { Region } from "./base/region";
import { createFullscreenRouter } from "./modules/fullscreen";
import { createLoginRouter } from "./modules/login";
import { createMainRouter } from "./modules/main";
import { appState } from "./services/app_state";

/** Shows the screen of the present address, and from then on of every other. */
export function startRouters(): void {
  const root = new Region({ el: document.querySelector<HTMLElement>(".views-container") });
  for (const createRouter of [createLoginRouter, createMainRouter, createFullscreenRouter]) {
    createRouter(root).on("shown", () => appState.routeChanged());
  }
  Backbone.history.start();
}
