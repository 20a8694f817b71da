/*
 * Opens the installer's start page on a simulated house, before and after the service learns that
 * installation mode is over. The popup manager knows only the two popups registered here.
 */
import { expect, test } from "vitest";
import { View } from "@/base/view";
import { openPopup } from "@/lib/popups";
import { panelCapabilitiesService } from "@/services/hub/panel_capabilities_service";
import { installationToolService as tool } from "@/services/installation/installation_tool_service";
import { popupManager } from "@/services/popups/popup_manager";
import { useSimulatedHouse } from "@/testing/simulated_house";
import { installationInfo } from "../../../../simulator/installer";
import InstallationToolDashboard from "./installation_tool_dashboard";

const house = useSimulatedHouse();
panelCapabilitiesService.updateData([{ type: 1024, value: true }]);
popupManager.start({
  installationToolDashboard: {
    rank: "other",
    make: (options) => new InstallationToolDashboard(options),
  },
  spinner: { rank: "other", make: () => new View() },
});

test("the installation tool closes once a poll shows that its mode is over, and doesn't open after that", async () => {
  const { hub } = house.simulator.house();
  const open = () => {
    openPopup("installationToolDashboard", undefined, undefined, { preventClose: true });
    return popupManager.isPopupOpen("installationToolDashboard");
  };
  await tool.startInstallationMode();
  tool.updateData(installationInfo(hub, hub.id));
  // The simulated hub leaves the mode here, but the service gets the matching poll data only with
  // the next `updateData`. Until then the popup can still open.
  await tool.stopInstallationMode(false);
  expect(open()).toBe(true);
  tool.updateData(installationInfo(hub, hub.id));
  expect(popupManager.isPopupOpen("installationToolDashboard")).toBe(false);
  // This time no event closes the popup. Its own `onShow` finds that the mode is over and cancels
  // it.
  expect(open()).toBe(false);
});
