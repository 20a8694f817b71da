/*
 * Maps the addresses of the device list, of a single device, and of adding and setting up devices
 * to screens. The code of the screens defined here is imported only when they are loaded.
 */
import { closePopup } from "@/lib/popups";
import { type Addresses, type FramedScreen, redirect, screen } from "@/modules/main/screen";
import { devicesManager } from "@/services/devices/devices_manager";
import { installationToolService } from "@/services/installation/installation_tool_service";
import { addingAddresses } from "./adding/addresses";
import { deviceSettingsAddresses } from "./settings/addresses";

const deviceList = screen({
  load: () => import("./list/controls"),
  title: "devices",
  toplevel: true,
  animation: "level",
});

/**
 * The list as the installer's dashboard opens it. The dashboard is a popup that has covered the
 * screen, so no animation is needed.
 */
function listWithoutAnimation(): FramedScreen {
  closePopup("installationToolDashboard");
  // A copy, so that `deviceList` keeps its own animation for the other addresses.
  if (!installationToolService.isInInstallationMode()) return { ...deviceList, animation: "none" };
  return screen({
    load: () => import("@/modules/main/installation/installer_devices"),
    title: "devices",
    animation: "none",
    hideAside: true,
  });
}

export const devicesAddresses: Addresses = {
  controls: deviceList,
  "controls&:option": ({ params }) =>
    params.option === "noAnim" ? listWithoutAnimation() : deviceList,
  "control/:id": ({ params }) => {
    const model = devicesManager.get(params.id ?? "");
    // The id may belong to a device that has been removed since; the list is shown then.
    if (!model) return redirect("controls");
    return screen({
      load: () => import("./list/detail"),
      options: () => ({ model }),
      title: () => model.get("title"),
    });
  },
  ...addingAddresses,
  ...deviceSettingsAddresses,
};
