// The settings of this build. The page loads them before the app, so they change without a build.
window.appProperties = {
  // Versions
  versionMarketing: "5.2.0",
  versionNativeContainer: "5.2.40",
  versionAssets: "5.2.40",
  versionChangeDns: "1.0.3",
  versionSvnRevision: "25559",

  // Server
  domain: "https://cloud.lumivar.example/",
  api: "ORX.API/API/",
  resetPasswordPath: "orx.api/users/",
  changeDnsServerUrl: "https://assets.lumivar.example/Zol-change-dns",
  minimumTimeBetweenDuplicatedRequests: 500,
  requestsTimeout: 50000,
  repeatersSynchronizationTimeout: 15000,
  serviceProviderType: "quorval",

  // Brand
  applicationName: "Lumivar Home Security App",
  productName: "Lumivar Home Security App",
  applicationType: "lumivar.homesecurity",
  poweredByQuorvalText: "",
  tradeMarkSign: "",
  callNumber: "",
  eula: "/app/eula.html",
  areAboutScreenLinksVisible: true,
  aboutScreenAboutLink: "https://www.lumivar.example/about",
  aboutScreenLicensesLink: "/app/tpn.html",
  isSupportShown: true,
  supportLink: "https://support.lumivar.example/",
  isReferFriendLinkEnabled: true,
  referFriendLink: "https://www.lumivar.example/refer-a-friend",
  appLinkOnGooglePlayStore: "https://www.lumivar.example/get/android",
  appLinkOnAppleItunesStore: "https://www.lumivar.example/get/ios",
  FTRTutorialVideoUrl: "https://www.lumivar.example/videos/registration?autoplay=1",

  // Languages, dates and temperatures
  supportedLanguages: ["en", "es", "ru", "da", "ja"],
  defaultDatePattern: "MM/DD/YYYY",
  defaultTimePattern: "hh:mm a",
  temperatureThreshold: { cold: 15, hot: 25 },
  invalidTemperatureThreshold: { celsius: 80, fahrenheit: 176 },

  // Push messages
  usePushyAndroidPushService: false,
  notificationVersion: "1",

  // Login, PIN and password
  isPinCodeEnabledByDefault: true,
  defaultPinCode: "5860",
  // Every client of the same accounts uses this prefix: the server holds one digest for them all.
  pincodeDigestPrefix: "kiwi@plank",
  validateServerPincodeAfterBackground: false,
  desktopAppPincodeShowTimeoutMinutes: 10,
  passwordExpirationNotificationDays: "7",
  isResetPanelToFactoryEnabled: false,
  isHubRegistrationEnabled: "true",

  // Service plans and payment
  isServicePackagePopupUrlEnabled: false,
  servicePackagePopupUrlEnabled: "https://www.lumivar.example/plans",
  termsOfSaleLink: "",
  privacyPolicyLink: "",
  cookiesLink: "",
  cancellationRightsLink: "",
  legalNoticeLink: "",

  // Devices
  isLedBulbReplaceFailingNodeDisabled: true,
  smokeCannonDefaultConfigurations: [
    [true, 1.45, 1, 16, 15.5],
    [true, 1.45, 1, 16, 15.5],
  ],
  gdcCommandsDelay: 35,
  doorLockToggleTimeout: 20000,
  hideInfoCenterNoSimAndBackupChannelNotificationsAndFilters: false,

  // Accounts of other services
  nestAccountEnabled: true,
  nestAccountConnectSuccessPopupUrl: "https://www.lumivar.example/thermostat-connected",
  nestDeviceControlSendDelay: 2000,
  IFTTTUrl:
    "https://cloud.lumivar.example/zol/5.2.40/iftttlogin/build/iftttChannelLogin.html?channelUrl=https%3A%2F%2Fchannel.lumivar.example%2Fhome-security%3Finvite_code%3D70352-3ad8e61c0f2b49a7d5c8e0b6a1f47c92",

  // Cloud cameras
  cameramanagerAccountEnabled: false,
  // What new cameras come with.
  cameramanagerCameraDefaultPassword: "60817",
  cameramanagerCloudCameraFilterEnabled: false,
  cameramanagerCloudTimeForwardRewindHoursInterval: 1,
  cameramanagerCloudTimeInitialEarlierMinutesBeforeNow: 5,
  cameramanagerSetUnsecuredWiFiNetworksEnabled: true,

  // HD cameras
  provisionAccountEnabled: true,
  provisionCameraDefaultUsername: "admin",
  provisionCameraDefaultPassword: "305172",
  provisionCameraCodecType: 2,
  hdCameraSetUnsecuredWiFiNetworksEnabled: true,
  // Part of the key that camera credentials are enciphered with. Stored ones are lost if it changes.
  cameraCredentialKey:
    "biePIEvERpIRhIKKPTt0ELgW8f3Pbe8KL3NYR/bW7UDRvXLfo/GXestxzBmuBg2lTgxZXW8ok+Rq/1bEFUU2CmBE5iOWlkAf0qgJz6YvLcDUe550fTyV5pdBbjzMFtmz",

  // Video
  ipdPlayTimeout: 30000,
  VideoAttachmentFileName: "",

  // Page
  isTransitionPageAnimationDisable: false,
  isAppCachePopupsEnabled: true,
  isPhoneWithScreenNotch: [
    "iPhone10,3",
    "iPhone10,6",
    "iPhone11,2",
    "iPhone11,4",
    "iPhone11,6",
    "iPhone11,8",
    "iPhone12,1",
    "iPhone12,3",
    "iPhone12,5",
    "iPhone13,1",
    "iPhone13,2",
    "iPhone13,3",
    "iPhone13,4",
  ],

  // Logging and analytics
  isDebugLoggingMenuEnabled: true,
  debugLoggingTokenLogglyDotCom: "9d7f2a60-b3c1-4f85-8e2d-d06a1c4b7e95",
  googleAnalyticsId: "UA-00000000-1",

  // The app reads none of these: changing them does nothing.
  sendEmailServerUrl: "http://mail.lumivar.example/",
  shortPollingInterval: "3",
  shortPollingMaxErrors: "5",
  aboutScreenPrivacyPolicyLink: "https://www.lumivar.example/privacy",
  aboutScreenTermsLink: "https://www.lumivar.example/terms",
  pushSenderId: "",
  nativePushNotificationIconColor: "#71b5c1",
  maxTimeOnBackground: "60000",
  isStaffLoginEnabled: "false",
  cameramanagerCameraModelFilterEnabled: false,
  cameramanagerCameraModelFilter: ["LC-100", "LC-200", "LC-300"],
};
