import type { AppPlugin, AppState } from "@capacitor/app";
import { getPlatform, hasPlugin, listenToPlugin, nativePlugin, type Subscription } from "./shell";

/** Calls back when the phone sends the app to the background. Never happens in a browser. */
export function onPause(listener: () => void): Subscription {
  return listenToPlugin("App", "pause", () => listener());
}

export function onResume(listener: () => void): Subscription {
  return listenToPlugin("App", "resume", () => listener());
}

/**
 * Calls back with false when the app stops being active, and with true when it is active again. A
 * dialog of the phone, such as the one for a fingerprint, pauses an Android app but leaves it
 * active. On an iPhone it is the other way round.
 */
export function onActivity(listener: (isActive: boolean) => void): Subscription {
  return listenToPlugin<AppState>("App", "appStateChange", ({ isActive }) => listener(isActive));
}

/**
 * Calls back when the user leaves the app or puts the phone away. Unlike `onPause` and `onActivity`,
 * it doesn't count a dialog of the phone on either platform.
 */
export function onLeave(listener: () => void): Subscription {
  if (getPlatform() === "ios") return onPause(listener);
  return onActivity((isActive) => {
    if (!isActive) listener();
  });
}

let presence = new AbortController();
let hasPaused = false;

/** A signal that is aborted when the user leaves the app. */
export const untilLeft = (): AbortSignal => presence.signal;

/** Whether the user has left the app and hasn't come back yet. */
export const isAway = (): boolean => presence.signal.aborted;

/**
 * Whether the app is paused. On Android, a dialog of the phone pauses it, too, and only a moment
 * later it is known whether the user has left.
 */
export const isPaused = (): boolean => hasPaused;

/** Call it before others listen to `onLeave` or `onResume`, so that `isAway` is right for them. */
export function watchLeaving(): void {
  onPause(() => {
    hasPaused = true;
  });
  onLeave(() => presence.abort());
  onResume(() => {
    hasPaused = false;
    if (isAway()) presence = new AbortController();
  });
}

/** Waits until the app is active. On an iPhone this is a moment after `onResume`. */
export async function untilActive(): Promise<void> {
  if (!hasPlugin("App")) return;
  let activity: Subscription | undefined;
  await new Promise<void>((resolve) => {
    const note = (isActive: boolean) => {
      if (isActive) resolve();
    };
    activity = onActivity(note);
    void nativePlugin<AppPlugin>("App")
      .getState()
      .then((state) => note(state.isActive));
  });
  activity?.remove();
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
