/*
 * Frames for the dashboard, the favorites with their shortcuts, and the debug page. All are plain
 * objects, so these addresses open without a lookup or a redirect.
 */
import { kept, type ScreenMethods } from "@/modules/main/screen_method";
import { panelSettings } from "@/services/hub/panel_settings";

export const dashboardScreens = {
  activateDashboard: {
    page: "dashboard",
    screen: "application_dashboard",
    animation: "fade",
    section: "dashboard",
    toplevel: true,
    // Asked whenever the title is wanted, since the panel and its name can differ from those at
    // load.
    title: () => panelSettings.getCurrentPanelName(),
    backLink: kept,
  },
  activateFavorites: {
    page: "favorites",
    screen: "favorites",
    animation: "fade",
    section: "favorites",
    title: "favorites",
    backLink: "dashboard",
  },
  activateShortcuts: {
    page: "shortcuts",
    screen: "shortcuts/shortcuts_list",
    animation: "fade",
    section: "shortcuts",
    title: "favorites",
    backLink: "favorites",
    hideAside: true,
  },
  activateShortcutsDetail: {
    page: "shortcutsDetail",
    screen: "shortcuts/shortcuts_detail",
    section: "shortcutsDetail",
    title: "favorites",
  },
  activateDebug: {
    page: "debug",
    screen: "debug",
    section: "debug",
    toplevel: true,
    title: () => "Zol Debug",
  },
} satisfies ScreenMethods;
