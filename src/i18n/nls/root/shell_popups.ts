/** The popups of the start, the updates and the login. */
export const shellPopups = {
  popupDesktopApplicationUpdate: {
    title: "Attention",
    message: "Your version is out of date and might not work properly. Relaunch the app to update.",
    button: "OK",
  },
  popupStoreApplicationUpdate: {
    title: "Attention",
    message:
      "Your version is out of date and might not work properly. Please update to the current version.",
    buttonCancel: "Close",
    buttonOk: "Update",
  },
  popupAppcacheApplicationUpdate: {
    title: "App Update",
    message: "A new version of the app is available. Update now?",
    buttonCancel: "Cancel",
    buttonOk: "OK",
  },
  appCache: {
    detectedUpdatePopup: {
      title: "Downloading updated version",
      content:
        "A new app version is being downloaded. Keep your app and phone open to enable the process to finish successfully.",
      showProgressButton: "Show progress",
      okButton: "Ok",
    },
    status: {
      DOWNLOADING: "Downloading software version...",
    },
  },
  popupDeviceReadyFailed: {
    title: "Application Loading Error",
    message:
      "{{appName}} is experiencing a problem loading. Please press Retry. If the problem persists contact your Service Provider ({{error}}).",
  },
  ForgotPassword: {
    title: "Forgot Password",
    message: "Enter your email address and tap Forgot Password again.",
    cancel: "Close",
  },
  PasswordReset: {
    title: "Reset Password",
    message: "We will send a link to: {{userName}}. Open the link and follow the instructions.",
    buttonOk: "OK",
    buttonCancel: "Cancel",
  },
  getEmail: {
    title: "Reset Password ",
    message: "A message with a reset password link has been sent to your email address",
    cancel: "Close",
  },
  sendEmailFailed: {
    title: "Reset Password",
    message:
      "Error sending password email. Try again in a few minutes.<br> If the problem continues, contact your service provider.",
    cancel: "Close",
  },
} as const;
