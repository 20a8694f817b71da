import { getSetting } from "@/lib/app_properties";

/** Read access to the settings of this build. Nothing writes them while the app runs. */
export const runtimeService = {
  get: getSetting,

  /** The server's address. It ends with a slash. */
  getDomain: () => getSetting("domain") ?? "/",
  getAPI: () => getSetting("api") ?? "",
  getApplicationType: () => getSetting("applicationType") ?? "",
  getNotificationVersion: () => getSetting("notificationVersion") ?? "",
  isPinCodeEnabledByDefault: () => Boolean(getSetting("isPinCodeEnabledByDefault")),
};
