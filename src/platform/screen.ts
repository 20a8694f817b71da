import { SystemBars, type SystemBarsStyle } from "@capacitor/core";
import type { OrientationLockType, ScreenOrientationPlugin } from "@capacitor/screen-orientation";
import type { SplashScreenPlugin } from "@capacitor/splash-screen";
import type { StatusBarPlugin } from "@capacitor/status-bar";
import { hasPlugin, nativePlugin } from "./shell";

export async function hideSplashScreen(): Promise<void> {
  if (hasPlugin("SplashScreen")) await nativePlugin<SplashScreenPlugin>("SplashScreen").hide();
}

/** Lets the page reach under the status bar, or keeps it below. */
export async function overlayStatusBar(overlay: boolean): Promise<void> {
  if (!hasPlugin("StatusBar")) return;
  await nativePlugin<StatusBarPlugin>("StatusBar").setOverlaysWebView({ overlay });
}

/**
 * The clock and the other signs in Android's bars stand on the page, and so go by its look. The shell
 * keeps the ones that it began with.
 */
export function matchSystemBars(): void {
  if (!hasPlugin("SystemBars")) return;
  const isDark = matchMedia("(prefers-color-scheme: dark)");
  const match = () =>
    void SystemBars.setStyle({ style: (isDark.matches ? "DARK" : "LIGHT") as SystemBarsStyle });
  isDark.addEventListener("change", match);
  match();
}

export async function lockOrientation(orientation: OrientationLockType): Promise<void> {
  if (!hasPlugin("ScreenOrientation")) return;
  await nativePlugin<ScreenOrientationPlugin>("ScreenOrientation").lock({ orientation });
}

export async function unlockOrientation(): Promise<void> {
  if (!hasPlugin("ScreenOrientation")) return;
  await nativePlugin<ScreenOrientationPlugin>("ScreenOrientation").unlock();
}
