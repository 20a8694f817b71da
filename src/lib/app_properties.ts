/** The settings of `public/app/properties.js`, which the page loads before the app. */
export interface AppProperties {
  versionMarketing: string;
  versionNativeContainer: string;
  versionAssets: string;
  versionChangeDns: string;
  versionSvnRevision: string;
  domain: string;
  api: string;
  resetPasswordPath: string;
  changeDnsServerUrl: string;
  sendEmailServerUrl: string;
  minimumTimeBetweenDuplicatedRequests: number;
  requestsTimeout: number;
  /**
   * A number written as text, unlike `requestsTimeout`; convert it before adding or comparing.
   */
  shortPollingInterval: string;
  shortPollingMaxErrors: string;
  repeatersSynchronizationTimeout: number;
  serviceProviderType: string;
  applicationName: string;
  productName: string;
  applicationType: string;
  poweredByQuorvalText: string;
  tradeMarkSign: string;
  callNumber: string;
  eula: string;
  areAboutScreenLinksVisible: boolean;
  aboutScreenAboutLink: string;
  aboutScreenPrivacyPolicyLink: string;
  aboutScreenLicensesLink: string;
  aboutScreenTermsLink: string;
  isSupportShown: boolean;
  supportLink: string;
  isReferFriendLinkEnabled: boolean;
  referFriendLink: string;
  appLinkOnGooglePlayStore: string;
  appLinkOnAppleItunesStore: string;
  FTRTutorialVideoUrl: string;
  /**
   * A list that may be missing as a whole, so a caller needs a default before searching it.
   */
  supportedLanguages: string[];
  /**
   * Applied before the locale's own pattern, so it shows only where that one can't be used.
   * "d.M.yyyy" becomes "DD.MM.YYYY"; a pattern without three parts is ignored.
   */
  defaultDatePattern: string;
  /**
   * Also applied before the locale's pattern, and kept only if that one is empty. "HH:mm" gives
   * two-digit hours without AM or PM, while "h:mm a" gives "9:05 AM".
   */
  defaultTimePattern: string;
  temperatureThreshold: { cold: number; hot: number };
  invalidTemperatureThreshold: { celsius: number; fahrenheit: number };
  pushSenderId: string;
  usePushyAndroidPushService: boolean;
  notificationVersion: string;
  nativePushNotificationIconColor: string;
  isPinCodeEnabledByDefault: boolean;
  defaultPinCode: string;
  pincodeDigestPrefix: string;
  validateServerPincodeAfterBackground: boolean;
  desktopAppPincodeShowTimeoutMinutes: number;
  maxTimeOnBackground: string;
  passwordExpirationNotificationDays: string;
  /**
   * A text and not a boolean: even "false" is truthy, so compare its content. The same goes for
   * `isHubRegistrationEnabled`.
   */
  isStaffLoginEnabled: string;
  isResetPanelToFactoryEnabled: boolean;
  isHubRegistrationEnabled: string;
  isServicePackagePopupUrlEnabled: boolean;
  servicePackagePopupUrlEnabled: string;
  termsOfSaleLink: string;
  privacyPolicyLink: string;
  cookiesLink: string;
  cancellationRightsLink: string;
  legalNoticeLink: string;
  isLedBulbReplaceFailingNodeDisabled: boolean;
  /**
   * Each entry is a tuple of one boolean and four numbers, so the position alone tells the values
   * apart.
   */
  smokeCannonDefaultConfigurations: [boolean, number, number, number, number][];
  gdcCommandsDelay: number;
  doorLockToggleTimeout: number;
  hideInfoCenterNoSimAndBackupChannelNotificationsAndFilters: boolean;
  nestAccountEnabled: boolean;
  nestAccountConnectSuccessPopupUrl: string;
  nestDeviceControlSendDelay: number;
  IFTTTUrl: string;
  cameramanagerAccountEnabled: boolean;
  cameramanagerCameraModelFilterEnabled: boolean;
  cameramanagerCameraModelFilter: string[];
  cameramanagerCameraDefaultPassword: string;
  cameramanagerCloudCameraFilterEnabled: boolean;
  cameramanagerCloudTimeForwardRewindHoursInterval: number;
  cameramanagerCloudTimeInitialEarlierMinutesBeforeNow: number;
  cameramanagerSetUnsecuredWiFiNetworksEnabled: boolean;
  provisionAccountEnabled: boolean;
  provisionCameraDefaultUsername: string;
  provisionCameraDefaultPassword: string;
  provisionCameraCodecType: number;
  hdCameraSetUnsecuredWiFiNetworksEnabled: boolean;
  cameraCredentialKey: string;
  ipdPlayTimeout: number;
  VideoAttachmentFileName: string;
  isTransitionPageAnimationDisable: boolean;
  isAppCachePopupsEnabled: boolean;
  /**
   * Holds a list of texts despite the form of its name. An empty list is truthy, so test its
   * content or length.
   */
  isPhoneWithScreenNotch: string[];
  isDebugLoggingMenuEnabled: boolean;
  debugLoggingTokenLogglyDotCom: string;
  googleAnalyticsId: string;
}

/**
 * Only tells the compiler about the variable and creates nothing at run time; the page's script
 * has to set it before a setting is read.
 */
declare global {
  // `var` is needed here, since `let` or `const` wouldn't make it a property of `globalThis`.
  // `Partial` makes callers handle a missing setting.
  var appProperties: Partial<AppProperties> | undefined;
}

/** Returns a setting as it is configured. For a missing one, each caller has its own default. */
export function getSetting<Key extends keyof AppProperties>(
  key: Key,
): AppProperties[Key] | undefined {
  // Without the global object this gives `undefined` and doesn't throw. A configured `false`, `0`
  // or empty text is returned as it is, so a caller's default should follow `??`; with `||` it
  // would replace those values too.
  return globalThis.appProperties?.[key];
}
