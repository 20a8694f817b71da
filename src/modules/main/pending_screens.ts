/**
 * Screens that are not there yet: their addresses show one plain page that says so. When you write one,
 * move its name from here to `screens.ts`.
 */
export const pendingScreens = [
  "ipCamera/find_camera",
  "ipCamera/ip_camera_add_manual",
  "ipCamera/ip_camera_add_method",
  "ipCamera/ip_camera_sd_card_recording_mode",
  "ipCamera/ip_camera_sd_card_sensitivity_mode",
  "ipCamera/ip_camera_sd_card_settings",
  "ipCamera/wifi/find_wifi",
  "ipCamera/wifi/wifi_network_band",
  "ipCamera/wifi/wifi_network_encryption",
  "ipCamera/wifi/wifi_network_settings",
] as const;
