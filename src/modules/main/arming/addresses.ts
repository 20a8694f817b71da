/*
 * Describes the home screen and the list of temperatures for the table of addresses. The second
 * row is a function, so its back address is asked for at each call and not once at loading.
 */
import { type Addresses, screen } from "@/modules/main/screen";
import { panelSettings } from "@/services/hub/panel_settings";
import { navigationState } from "@/services/navigation/navigation_state";

export const dashboard = screen({
  load: () => import("./application_dashboard"),
  title: () => panelSettings.getCurrentPanelName(),
  toplevel: true,
  animation: "fade",
});

export const armingAddresses: Addresses = {
  dashboard,
  temperature: () =>
    screen({
      load: () => import("./temperature_list"),
      title: "temperature",
      back: navigationState.getPageBefore(),
      animation: "level",
    }),
};
