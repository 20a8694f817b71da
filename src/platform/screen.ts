import { SystemBars, type SystemBarsStyle } from "@capacitor/core";
import type { OrientationLockType, ScreenOrientationPlugin } from "@capacitor/screen-orientation";
import type { SplashScreenPlugin } from "@capacitor/splash-screen";
import type { StatusBarPlugin } from "@capacitor/status-bar";
import { getPlatform, hasPlugin, nativePlugin } from "./shell";

export async function hideSplashScreen(): Promise<void> {
  if (hasPlugin("SplashScreen")) await nativePlugin<SplashScreenPlugin>("SplashScreen").hide();
}

/** Lets the page extend under the status bar, or keeps it below. */
export async function overlayStatusBar(overlay: boolean): Promise<void> {
  if (!hasPlugin("StatusBar")) return;
  await nativePlugin<StatusBarPlugin>("StatusBar").setOverlaysWebView({ overlay });
}

/**
 * Android draws its clock and signs on top of the page, so they have to be light on the dark theme
 * and dark on the light one. The native shell only sets this at the start.
 */
export function matchSystemBars(): void {
  if (!hasPlugin("SystemBars")) return;
  const isDark = matchMedia("(prefers-color-scheme: dark)");
  const match = () =>
    void SystemBars.setStyle({ style: (isDark.matches ? "DARK" : "LIGHT") as SystemBarsStyle });
  isDark.addEventListener("change", match);
  match();
}

/** Holds an iPhone's screen upright or on its side. Android's always turns with the phone. */
export async function lockOrientation(orientation: OrientationLockType): Promise<void> {
  if (getPlatform() === "android" || !hasPlugin("ScreenOrientation")) return;
  await nativePlugin<ScreenOrientationPlugin>("ScreenOrientation").lock({ orientation });
}

export async function unlockOrientation(): Promise<void> {
  if (!hasPlugin("ScreenOrientation")) return;
  await nativePlugin<ScreenOrientationPlugin>("ScreenOrientation").unlock();
}

/** The longest time for which one tap keeps the phone from locking itself, in milliseconds. */
const longestWatch = 600_000;
/**
 * How long the screen stays on after the last watch, in milliseconds. The next step of a process
 * often begins without a tap, and an iPhone only lets a tap keep the screen on.
 */
const handover = 5000;

let watches = 0;
let end: ReturnType<typeof setTimeout> | undefined;
let dropLock = () => {};

/**
 * Keeps the screen on while the user waits for something that ends if the phone locks itself. Call
 * it at the user's tap. Returns a function that ends it. Some phones lack or refuse this.
 */
export function keepScreenOn(): () => void {
  let isOver = false;
  watches += 1;
  void renewLock();
  return () => {
    if (isOver) return;
    isOver = true;
    watches -= 1;
    clearTimeout(end);
    end = setTimeout(() => {
      if (watches === 0) dropLock();
    }, handover);
  };
}

/** If the phone refuses a new lock, the one before stays for the rest of its time. */
async function renewLock(): Promise<void> {
  const lock = await navigator.wakeLock?.request("screen").catch(() => undefined);
  if (!lock) return;
  dropLock();
  const limit = setTimeout(() => dropLock(), longestWatch);
  dropLock = () => {
    clearTimeout(limit);
    void lock.release();
  };
  if (watches === 0) dropLock();
}
