import { readSettings } from "../scripts/read_settings";
import type { AppProperties } from "../src/lib/app_properties";

/** The build's settings, as the app's page loads them. */
export const settings: Partial<AppProperties> =
  readSettings<typeof globalThis>("public/app/properties.js").appProperties ?? {};

/** The first part of the addresses at which the simulated cloud answers. */
export const api = "ORX.API/API/";

/**
 * What the tests expect of the app, so that they pass whatever the build has chosen here. The
 * brand's names, codes and passwords aren't listed: the tests take them from the build.
 */
export const settingsForTests = {
  api,
  minimumTimeBetweenDuplicatedRequests: 500,
  requestsTimeout: 50_000,
  repeatersSynchronizationTimeout: 15_000,
  areAboutScreenLinksVisible: true,
  supportedLanguages: ["en", "es", "ru", "da", "ja"],
  invalidTemperatureThreshold: { celsius: 80, fahrenheit: 176 },
  notificationVersion: "1",
  isPinCodeEnabledByDefault: true,
  validateServerPincodeAfterBackground: false,
  desktopAppPincodeShowTimeoutMinutes: 10,
  passwordExpirationNotificationDays: "7",
  isHubRegistrationEnabled: "true",
  isServicePackagePopupUrlEnabled: false,
  doorLockToggleTimeout: 20_000,
  hideInfoCenterNoSimAndBackupChannelNotificationsAndFilters: false,
  nestAccountEnabled: true,
  nestDeviceControlSendDelay: 2000,
  IFTTTUrl: "https://applets.example/?channel=home",
  cameramanagerAccountEnabled: false,
  cameramanagerCloudTimeForwardRewindHoursInterval: 1,
  provisionAccountEnabled: true,
  provisionCameraCodecType: 2,
  hdCameraSetUnsecuredWiFiNetworksEnabled: true,
  ipdPlayTimeout: 30_000,
  isAppCachePopupsEnabled: true,
} satisfies Partial<AppProperties>;
