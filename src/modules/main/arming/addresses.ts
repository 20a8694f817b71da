import { type Addresses, screen } from "@/modules/main/screen";
import { panelSettings } from "@/services/hub/panel_settings";
import { appState } from "@/services/navigation/app_state";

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
      back: appState.getLastPage(),
      animation: "level",
    }),
};
