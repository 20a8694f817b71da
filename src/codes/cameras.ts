/** State of a failed connection to an HD camera. */
export const provisionConnectErrorCodes = {
  TIMER_TIMEOUT: 0,
  PPPP_STATUS_CONNECTING: 0,
  PPPP_STATUS_INITIALING: 1,
  PPPP_STATUS_ON_LINE: 2,
  PPPP_STATUS_CONNECT_FAILED: 3,
  PPPP_STATUS_DISCONNECT: 4,
  PPPP_STATUS_INVALID_ID: 5,
  PPPP_STATUS_DEVICE_NOT_ON_LINE: 6,
  PPPP_STATUS_CONNECT_TIMEOUT: 7,
  PPPP_STATUS_CONNECT_ERROR: 8,
  PPPP_STATUS_UNKNOWN: 4294967295,
} as const;

/** `security` of a Wi-Fi network that an HD camera sees. */
export const provisionWifiSecurityModes = {
  NO: 0,
  WEP: 1,
  "WPA PSK(AES)": 2,
  "WPA PSK(TKIP)": 3,
  "WPA2 PSK(AES)": 4,
  "WPA2 PSK(TKIP)": 5,
} as const;

/** Results of the cloud-camera streaming plugin. */
export const cameraManagerStreamerActionCodes = {
  STREAMING_STARTED: 100,
  STREAMING_STOPPED: 101,
  EOF_EXCEPTION: 401,
  GENERIC_EXCEPTION: 402,
  STREAM_EXCEPTION: 403,
  SUCCESSFUL_GET_SNAPSHOT_TASK: 500,
  UNSUCCESSFUL_GET_SNAPSHOT_TASK: 501,
} as const;

/** Errors of the cloud-camera set-up plugin. */
export const cameraManagerWizardErrorCodes = {
  NO_WIFI: 100,
  INVALID_CAMERA_NAME: 101,
  INVALID_ZONE_ID: 102,
  INVALID_CAMERA_USERNAME_FORMAT: 103,
  INVALID_CAMERA_PASSWORD_FORMAT: 104,
  UNATHORIZE_CAMERA_ACCESS: 105,
  INVALID_SESSION_ID: 106,
  UNSUPPORTED_CAMERA: 107,
  SUCCESSFUL_TASK: 200,
  ERROR_CHECK_CREDENTIALS: 300,
  ERROR_SETTING_CREDENTIALS: 400,
  ERROR_STARTING_SNIFFER: 500,
  ERROR_ADDING_CAMERA_DC: 600,
  ERROR_ADDING_CAMERA_DCI: 601,
  ERROR_ADDING_CAMERA_DCII: 602,
  ERROR_ADDING_CAMERA_DCIII: 603,
  ERROR_ADDING_CAMERA_DCIV: 604,
  ERROR_ADDING_CAMERA_ALREADY_ADDED: 605,
  ERROR_DELETING_CAMERA: 700,
  ERROR_DELETING_ZONE: 701,
  ERROR_RETRIEVING_WIFI_SETTINGS: 800,
  ERROR_UPDATING_WIFI_SETTINGS: 801,
  ERROR_CANCELLING_WIFI_SETTINGS_TASK: 802,
} as const;

/** `ZoneProfile` of a cloud camera. */
export const cameramanagerZoneProfileModesCodes = {
  Armed: "Armed",
  Silent: "Silent",
  Disarmed: "Disarmed",
  Private: "Private",
  Custom: "Custom",
} as const;

/** `Status` of a cloud camera's firmware upgrade. */
export const cameramanagerUpgadeStatusCodes = {
  Started: "Started",
  Busy: "Busy",
  Success: "Success",
  Failed: "Failed",
} as const;

/** Wi-Fi bands of a cloud camera. */
export const cameramanagerWifiBandModes = { B: "B", Bgn: "Bgn", G: "G" } as const;

/** Wi-Fi encryption of a cloud camera. */
export const cameramanagerWifiEncryptionModes = {
  None: "None",
  WEP: "WEP",
  WPA: "WPA",
  WPA2: "WPA2",
} as const;
