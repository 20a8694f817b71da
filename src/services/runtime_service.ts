import type { AppProperties } from "./app_properties";

declare global {
  var appProperties: Partial<AppProperties> | undefined;
}

/** Read access to the settings of this build. Nothing writes them while the app runs. */
export const runtimeService = {
  /** The setting as it is configured; readers have their own value for a missing one. */
  get<Key extends keyof AppProperties>(key: Key): AppProperties[Key] | undefined {
    return globalThis.appProperties?.[key];
  },

  /** The server's address. It ends with a slash. */
  getDomain: () => runtimeService.get("domain") ?? "/",
  getAPI: () => runtimeService.get("api") ?? "",
  getApplicationType: () => runtimeService.get("applicationType") ?? "",
  getNotificationVersion: () => runtimeService.get("notificationVersion") ?? "",
  isPinCodeEnabledByDefault: () => Boolean(runtimeService.get("isPinCodeEnabledByDefault")),
};
