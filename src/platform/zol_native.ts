import { getPlatform, hasPlugin, nativePlugin } from "./shell";

/** The maker's own native plugin. */
interface ZolNativePlugin {
  stopMediaPlayer(): Promise<void>;
  setLoggedIn(options: { value: string }): Promise<void>;
  clearNativeStorage(): Promise<void>;
  setDebugLogging(options: { value: boolean }): Promise<void>;
}

/** Only its Android side has anything to do. */
function onAndroid(action: (plugin: ZolNativePlugin) => Promise<void>): void {
  if (getPlatform() !== "android" || !hasPlugin("ZolNativePlugin")) return;
  void action(nativePlugin<ZolNativePlugin>("ZolNativePlugin"));
}

export const zolnative = {
  /** Stops the alarm sound. */
  stopMediaPlayer: () => onAndroid((plugin) => plugin.stopMediaPlayer()),
  setLoggedIn: (value: string) => onAndroid((plugin) => plugin.setLoggedIn({ value })),
  clearNativeStorage: () => onAndroid((plugin) => plugin.clearNativeStorage()),
  setDebugLogging: (value: boolean) => onAndroid((plugin) => plugin.setDebugLogging({ value })),
};
