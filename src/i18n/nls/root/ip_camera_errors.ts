/**
 * English popups for failures to reach or play an IP camera. The entries share one shape of title,
 * message and button, so the same popup code can show whichever one fits the error.
 * IpCameraConnectionFailed and IpCameraNoNetwork have identical wording under separate keys, so a
 * change to one has to be repeated in the other if they are to stay alike.
 */
export const ipCameraErrors = {
  IpCameraConnectionFailed: {
    title: "Action Failed",
    message:
      "Could not connect to the camera. Please check your internet connectivity and try again.",
    button: "Close",
  },
  IpCameraNoNetwork: {
    title: "Action Failed",
    message:
      "Could not connect to the camera. Please check your internet connectivity and try again.",
    button: "Close",
  },
  IpCameraExceededTunels: {
    title: "Action Failed",
    message: "The camera is busy. Please try again later.",
    button: "Close",
  },
  IpCameraPlugInNotLoaded: {
    title: "Action Failed",
    message: "Could not connect to the camera. Please restart the application and try again.",
    button: "Close",
  },
  IpCameraGeneralError: {
    title: "Action Failed",
    message: "Could not connect to the camera. Please try again later.",
    button: "Close",
  },
  IpCameraPlayerError: {
    title: "Action Failed",
    message: "Error occurred while trying to play the video. Please try again later.",
    button: "Close",
  },
} as const;
