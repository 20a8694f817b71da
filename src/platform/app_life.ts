import type { AppPlugin } from "@capacitor/app";
import { hasPlugin, listenToPlugin, nativePlugin, type Subscription } from "./shell";

/** Calls back when the phone sends the app to the background. Never happens in a browser. */
export function onPause(listener: () => void): Subscription {
  return listenToPlugin("App", "pause", () => listener());
}

export function onResume(listener: () => void): Subscription {
  return listenToPlugin("App", "resume", () => listener());
}

/**
 * Calls back for the phone's back key. While there is a listener, the native shell doesn't handle
 * the key itself.
 */
export function onBackKey(listener: () => void): Subscription {
  return listenToPlugin("App", "backButton", () => listener());
}

export function exitApp(): void {
  if (hasPlugin("App")) void nativePlugin<AppPlugin>("App").exitApp();
}
