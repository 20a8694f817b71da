/** Texts that any screen may show, from the start on. */
export const shell = {
  loading: "Loading",
  offline: "Offline",
  cameraErrorPermissions:
    "To access the camera, allow camera access permission in the phone application settings",
  PopupOfflineTitle: "No Data Connectivity",
  PopupOfflineMsg: "Internet access unavailable. Try again later.",
  ControlPanel: "Hub",
} as const;
