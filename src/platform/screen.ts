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
