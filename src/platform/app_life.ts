import type { AppPlugin } from "@capacitor/app";
import { hasPlugin, listenToPlugin, nativePlugin, type Subscription } from "./shell";

/** The phone sends the app to the background. A browser's tabs don't pause. */
export function onPause(listener: () => void): Subscription {
  return listenToPlugin("App", "pause", () => listener());
}

export function onResume(listener: () => void): Subscription {
  return listenToPlugin("App", "resume", () => listener());
}

/** The hardware back key. While anybody listens, the shell does nothing of its own with it. */
export function onBackKey(listener: () => void): Subscription {
  return listenToPlugin("App", "backButton", () => listener());
}

export function exitApp(): void {
  if (hasPlugin("App")) void nativePlugin<AppPlugin>("App").exitApp();
}
