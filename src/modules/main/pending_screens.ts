/**
 * Screens that are not there yet: their addresses show one plain page that says so. When you write one,
 * move its name from here to `screens.ts`.
 */
export const pendingScreens = ["ipCamera/wifi/wifi_network_band"] as const;
