/*
 * Drives the device list by hand, without a router, and reads from the requests sent to the
 * simulated hub which tests were ended. The flag `includeInReport` tells them apart: true comes
 * from the explicit completion, false from the list.
 */
import { expect, test, vi } from "vitest";
import { panelCapabilitiesService } from "@/services/hub/panel_capabilities_service";
import { installationToolService as tool } from "@/services/installation/installation_tool_service";
import { findHeld, useSimulatedHouse } from "@/testing/simulated_house";
import { installationInfo } from "../../../../simulator/installer";
import InstallerDevices from "./installer_devices";

const house = useSimulatedHouse();
panelCapabilitiesService.updateData([{ type: 1024, value: true }]);

test("the installer's list of devices ends a test that was left, but not one that this phone has just ended", async () => {
  const home = house.simulator.house();
  const visitList = async () => {
    // Each visit makes a new list, whose `#finished` is empty, so the list can't know from its own
    // memory that a test has ended.
    const list = new InstallerDevices({});
    list.render();
    list.onShow();
    await vi.advanceTimersByTimeAsync(1000);
    list.remove();
    await vi.advanceTimersByTimeAsync(1000);
  };
  const ends = () =>
    house.simulator
      .sent("DeviceInstallationCompleted")
      .map(({ includeInReport }) => includeInReport);
  await house.takeDevices();
  const device = findHeld("Siren");
  await tool.startInstallationMode();
  const begin = async () => {
    await tool.setDeviceCurrentlyInInstallationProcess(device);
    home.powerUp("Siren");
    tool.updateData(installationInfo(home.hub, home.hub.id));
  };
  await begin();
  await tool.completeDeviceInstallation(device, true);
  await visitList();
  expect(ends()).toEqual([true]);

  // The same device is powered up again but not completed, so this visit has to add one more end,
  // with false.
  await begin();
  await visitList();
  expect(ends()).toEqual([true, false]);
});
