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

export async function lockOrientation(orientation: OrientationLockType): Promise<void> {
  if (!hasPlugin("ScreenOrientation")) return;
  await nativePlugin<ScreenOrientationPlugin>("ScreenOrientation").lock({ orientation });
}

export async function unlockOrientation(): Promise<void> {
  if (!hasPlugin("ScreenOrientation")) return;
  await nativePlugin<ScreenOrientationPlugin>("ScreenOrientation").unlock();
}
