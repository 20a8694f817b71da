import Backbone from "backbone";
import { pressBackKey } from "./back_key";
import { PubSubService } from "./base/bus";
import { isPhoneWithEdges } from "./lib/util";
import { onBackKey } from "./platform/app_life";
import { getDevice } from "./platform/device";
import { lockOrientation, matchSystemBars, overlayStatusBar } from "./platform/screen";
import { getPlatform, isNative } from "./platform/shell";
import { runtimeService } from "./services/phone/runtime_service";

declare module "./base/bus" {
  interface Topics {
    /** Published for each click when the app runs in a browser. */
    "app:bodyClick": undefined;
  }
}

function block(className: string, ...content: Element[]): HTMLElement {
  const el = document.createElement("div");
  el.className = className;
  el.append(...content);
  return el;
}

/**
 * Lays out the page in layers: the screens, the popups above them, and on top the layer that locks
 * the app.
 */
export function openPage(): void {
  const { body } = document;
  // The splash stays until the first screen takes its place.
  const views = block("views-container", ...body.children);
  if (runtimeService.get("isTransitionPageAnimationDisable")) {
    views.classList.add("no-transition-animations");
  }
  // A screen reader reads a toast out only if its live region is there before it.
  const toasts = block("toast-region", block("validation-box general-toast-element is-hidden"));
  toasts.setAttribute("role", "status");
  body.replaceChildren(
    block("body-container", block("bg", block("bgBlack")), views),
    block("popups-container"),
    block("alarm-container"),
    block("blocking-layer-popups-container"),
    toasts,
  );
}

/** Adds the listeners that all screens need. */
export function listenToPage(): void {
  document.addEventListener("click", (event) => {
    const link = (event.target as Element).closest("a[data-button], a[data-disabled]");
    if (link) event.preventDefault();
  });
  if (!isNative()) {
    document.addEventListener("click", () => PubSubService.publish("app:bodyClick"), true);
  }
  onBackKey(pressBackKey);
  window.addEventListener("error", (event) => {
    const { message, filename, lineno } = event;
    reportUncaught(event, message, `${filename}:${lineno}`, event.error);
  });
  window.addEventListener("unhandledrejection", (event) => {
    reportUncaught(event, String(event.reason), "a promise", event.reason);
  });
  let counted: string | undefined;
  Backbone.history.on("route", () => {
    const { hash } = location;
    // An address that leads on to another one triggers this twice for the other one.
    if (hash === counted) return;
    counted = hash;
    PubSubService.publish("googleAnalyticsEvent", { type: "pageView", hash });
  });
}

/** Logs an error that nothing has caught, and keeps the app running. */
function reportUncaught(event: Event, message: string, source: string, error: unknown): void {
  event.preventDefault();
  console.error(`ERROR Caught[via window.onerror]: '${message}' from ${source}`, error);
  PubSubService.publish("googleAnalyticsEvent", {
    type: "exception",
    description: message,
    fatal: false,
  });
}

/**
 * Sets up the phone's screen: the colours of the system's bars on Android, the upright position on
 * iPhones, where only players turn with the phone.
 */
export async function settleScreen(): Promise<void> {
  if (getPlatform() === "android") return matchSystemBars();
  if (getPlatform() !== "ios") return;
  if (getDevice()?.model?.startsWith("iPad")) {
    Object.assign(document.body.style, { position: "fixed", inset: "0" });
  }
  if (isPhoneWithEdges()) {
    await overlayStatusBar(true);
    // The page only reaches beside the notch after the phone has been turned once.
    console.log("### lock landscape index");
    await lockOrientation("landscape");
    await lockOrientation("portrait");
  } else setTimeout(() => lockOrientation("portrait"), 1000);
}
