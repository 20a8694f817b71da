/**
 * Holds the English texts for finding, adding, watching and upgrading HD cameras, and for their
 * Wi-Fi and SD card settings. Entries of popups differ in shape: some are plain strings, others
 * objects, and IpCameraFailed has only a message, so check the entry before reading a title. The
 * unit is part of IpCamerasManagerSDCardCapacity: 1200 and 8000 give "1200MB used of 8000MB". The
 * text messageUpToDateCurrentVersion ends in two line breaks, ready for another text after it.
 * Once its version is filled in, it no longer equals the table's text, so messageMarkup needs the
 * result of markup for that part.
 */
export const ipCameraManagerSection = {
  IpCamerasManagerTitle: "HD Camera",
  IpCamerasManagerWifiNetworksTitle: "Wi-Fi Networks",
  LookingForCameras: "Searching for HD cameras...",
  LookingForCamerasFailed: "No HD cameras found",
  LookingForWiFiNetworks: "Searching for Wi-Fi networks...",
  LookingForWiFiNetworksFailed: "No Wi-Fi networks found",
  OtherWifiNetwork: "Other network",
  OtherWifiNetworkDescription: "Enter the network settings manually",
  IpCamerasManagerWifiNetworkSettingsTitle: "Wi-Fi Network Settings",
  IpCamerasManagerWifiNetworkSettingsSSID: "SSID",
  IpCamerasManagerWifiNetworkSettingsCommunication: "Communication mode",
  IpCamerasManagerWifiNetworkSettingsSecurity: "Security mode",
  IpCamerasManagerWifiNetworkSettingsSignal: "Signal strength",
  IpCamerasManagerWifiNetworkSettingsPassword: "Password",
  IpCamerasManagerPlay: "Play",
  IpCamerasManagerOk: "OK",
  IpCamerasManagerSDCardSettingsTitle: "SD Card Settings",
  IpCamerasManagerSDCardRecordingMode: "Recording Mode",
  IpCamerasManagerSDCardRecordingModeAlways: "Always",
  IpCamerasManagerSDCardRecordingMotionDetection: "Motion detection",
  IpCamerasManagerSDCardMotionSensitivityMode: "Sensitivity",
  IpCamerasManagerSDCardMotionSensitivityLow: "Low",
  IpCamerasManagerSDCardMotionSensitivityMiddle: "Medium",
  IpCamerasManagerSDCardMotionSensitivityHigh: "High",
  IpCamerasManagerSDCardRecordSound: "Record sound",
  IpCamerasManagerSDCardFormat: "Format SD Card",
  IpCamerasManagerSDCardCapacity: "{{usedSpace}}MB used of {{totalSpace}}MB",
  IpCamerasManagerSDCardStatusMissing: "Missing",
  IpCamerasManagerSDCardStatusMissingScreenMessage: "Can't find the SD card",
  ipCamerasSetTimeAccordingToPhoneSuccessToastMessage: "Synched with phone time",
  IpCamerasManagerSDCardStatusMissingToastMessage: "Insert or format SD card",
  IpCamerasManagerSDCardExitWhileDownloadingVideo:
    "The video is still downloading. If you leave now, it will not be saved.",
  IpCamerasManagerCloudVideoTitle: "Stored Video",
  IpCamerasManagerCloudVideo: "Stored Video",
  IpCamerasManagerCloudDay: "Date",
  IpCamerasManagerCloudTime: "Hub time",
  IpCamerasManagerCloudInstructions: "View Stored Videos",
  IpCamerasManagerServicePackage: "HD Camera Service Level",
  IpCamerasManagerServicePackageScreenName: "HD Camera: {{name}}",
  IpCameraAddMethodNetworkSearch: "Find camera",
  IpCameraAddMethodManual: "Add manually",
  IpCameraAddMethodScanBarcode: "Scan QR code",
  IpCameraUidInputPlaceholder: "Or enter camera UID manually",
  IpCameraUidLengthMessage: "Incomplete UID. Try again",
  IpCameraNetworkSearchMessage: "Make sure your phone and camera are using the same network.",
  IpCameraManualMessage:
    "If the camera is connected to a different network or you are having trouble:",
  ptzRight: "Right",
  ptzLeft: "Left",
  ptzUp: "Up",
  ptzDown: "Down",
  IRTurnedOn: "IR on",
  IRTurnedOff: "IR off",
  popups: {
    connectIpCamera: "Connecting to HD camera...",
    cameraWizardPopupMessageNoWifi:
      "No WiFi connection. Please ensure your WiFi is enabled and working.",
    cameraWizardPopupMessageNoConnection: "Can't connect to camera. Please try again later.",
    cameraWizardPopupMessageErrorAdding:
      "Error adding the camera. If the problem persists do a factory reset on the camera and add it again.",
    cameraWizardPopupMessageErrorDeleting: "Error deleting the camera.",
    cameraWizardPopupMessageErrorGettingWifiNetworks: "Wi-Fi Error. Please try again later.",
    cameraWizardPopupMessageErrorSettingWifiSettings: "Wi-Fi Error. Please try again later.",
    cameraWizardPopupMessageErrorWifiNetworkMissingSSID: "Please enter the Wi-Fi SSID.",
    cameraWizardPopupMessageErrorWifiNetworkMissingPassword: "Please enter the Wi-Fi password.",
    cameraWizardPopupMessageErrorWifiNetworkNotSupported:
      "The HD camera does not support this Wi-Fi network.",
    cameraWizardPopupMessageSuccessSettingWifiSettings:
      "Disconnect the network cable from the camera, if connected. It may take a few moments to connect to Wi-Fi. If you experience any Wi-Fi issues, reconnect the network cable and try again.",
    cameraWizardPopupMessageErrorStartingSniffer: "Error finding HD cameras. Try again later.",
    cameraWizardPopupMessageErrorCameraRequireResetNew:
      "Can't connect to the HD camera. If the problem persists remove the camera, do a factory reset on the camera and add it again.",
    cameraWizardPopupMessageErrorCameraRequireReset:
      "Can't connect to the HD camera. Do a factory reset on the camera and try again.",
    cameraWizardPopupMessageCameraResetting:
      "The HD camera is being reset. It may take a few moments before the camera is available.",
    cameraStreamingPopupMessageErrorPlayingLive:
      "An error occurred while playing the video. Check the camera's network connectivity and try again.",
    cameraStreamingPopupMessageErrorPlayingRecorded:
      "An error occurred while playing the video. It's possible that there is no stored video for the selected date and time.",
    cameraStreamingPopupMessageSuccessTakingSnapshot:
      "Snapshot saved to your phone's image gallery",
    cameraStreamingPopupMessageSuccessDownloadVideo: "Video saved to your phone's image gallery",
    cameraStreamingPopupMessageErrorTakingSnapshot: "Error taking snapshot",
    cameraStreamingVideoParamsResetToDefault:
      "The HD camera video parameters are being reset to default",
    cameraStreamingPopupMessageErrorTakingSnapshotPermissions:
      "Please Allow Photo Access<br><br>1. Open phone Settings<br>2. Tap Privacy<br>3. Tap Photos<br>4. Set {{applicationName}} to ON",
    cameraStreamingPopupMessageErrorTakingSnapshotPermissionsGeneric:
      "To take a snapshot, allow access to the photo gallery in the phone application settings",
    cameraStreamingPopupMessageErrorSavingVideoPermissionsGeneric:
      "To save a video, allow access to the photo gallery in the phone application settings",
    cameraStreamingPopupMessageErrorChangePrivacyMode:
      "Error changing the HD camera Video Transmission mode.",
    cameraStreamingPopupMessageErrorPlayingPrivacyMode:
      "Video Transmission is turned off. Turn on Video Transmission in the HD camera settings.",
    cameraStreamingPopupMessageErrorNoCloudVideoInDate:
      "There is no stored video for the selected date and time.",
    cameraPopupMessageErrorPossibleThatCameraIsOffline:
      "The HD camera may be offline. Check the camera's network connectivity and try again.",
    IpCameraSDCardFormatConfirmation: {
      title: "Format SD Card",
      message: "All data on the SD Card will be lost",
    },
    IpCameraFailed: {
      message: "Unable to connect to HD camera. Please try again later.",
    },
    IpCameraFindingFailed: {
      message:
        "<b>No HD cameras found.</b></br></br>Make sure your phone and camera are using the same Wi-Fi network.<br>Tap OK to try again.",
    },
    IpCameraWifiNetworkFindingFailed: {
      message: "No Wi-Fi networks found.",
    },
    IpCameraUpgrade: {
      title: "Firmware Upgrade",
      messageInstructions:
        "Upgrade may take several minutes and the HD camera will not be accessible during this time.<br><br>Continue?",
      messageStarting:
        "Upgrade has begun.<br><br>Check the events screen to see when the upgrade was finished.",
      messageUpToDateCurrentVersion:
        "<span class='cameraUpgrade'>Current version:<br>{{currentVersion}}.</span><br><br>",
      messageUpToDate: "Firmware is <b>up to date</b>.",
      messageAlreadyUpdating: "Upgrade is <b>in progress</b>.",
      messageUpdatingError: "Error upgrading the HD camera firmware.",
    },
  },
} as const;
