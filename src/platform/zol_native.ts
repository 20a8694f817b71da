import { getPlatform, hasPlugin, nativePlugin } from "./shell";

/** The native plugin that was written for this app. */
interface ZolNativePlugin {
  stopMediaPlayer(): Promise<void>;
  setLoggedIn(options: { value: string }): Promise<void>;
  clearNativeStorage(): Promise<void>;
  setDebugLogging(options: { value: boolean }): Promise<void>;
}

/** Whether the phone shows the app's push messages, and whether those about alarms make a sound. */
interface PushSettings {
  isSettingsEnablePushNotifications(): Promise<{ value: boolean }>;
  setSettingsEnablePushNotifications(options: { value: boolean }): Promise<void>;
  isSettingsPushNotificationsAlarmSound(): Promise<{ value: boolean }>;
  setSettingsPushNotificationsAlarmSound(options: { value: boolean }): Promise<void>;
}

type Reader = "isSettingsEnablePushNotifications" | "isSettingsPushNotificationsAlarmSound";
type Writer = "setSettingsEnablePushNotifications" | "setSettingsPushNotificationsAlarmSound";

/** Some versions of the plugin lack these methods. The call then fails and nothing happens. */
const withPushSettings = (run: (plugin: PushSettings) => Promise<void>) => {
  if (!hasPlugin("ZolNativePlugin")) return;
  run(nativePlugin<PushSettings>("ZolNativePlugin")).catch((error) => console.log(error));
};

/** Without the plugin, the function returns true and never calls back. */
const readPushSetting = (name: Reader) => (answer: (isOn: boolean) => void) => {
  withPushSettings(async (plugin) => answer((await plugin[name]()).value));
  return hasPlugin("ZolNativePlugin") ? undefined : true;
};

const writePushSetting = (name: Writer) => (value: boolean) =>
  withPushSettings((plugin) => plugin[name]({ value }));

/** The plugin's iPhone version does nothing. */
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
  isSettingsEnablePushNotifications: readPushSetting("isSettingsEnablePushNotifications"),
  setSettingsEnablePushNotifications: writePushSetting("setSettingsEnablePushNotifications"),
  isSettingsPushNotificationsAlarmSound: readPushSetting("isSettingsPushNotificationsAlarmSound"),
  setSettingsPushNotificationsAlarmSound: writePushSetting(
    "setSettingsPushNotificationsAlarmSound",
  ),
};
