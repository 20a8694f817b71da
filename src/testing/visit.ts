import Backbone from "backbone";
import { ScreenRouter } from "@/lib/screen_router";

let isStarted = false;

/** Goes to another address, as a tap, the way back or an alarm does. */
export function visit(address: string): void {
  if (!isStarted) {
    new ScreenRouter().addRoute("*page", "page", () => {});
    Backbone.history.start({ silent: true });
  }
  isStarted = true;
  location.hash = address;
  Backbone.history.loadUrl(address);
}
