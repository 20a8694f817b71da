/*
 * Checks where `leaveWhenGone` takes the user when the held devices are replaced by none: to the
 * list, or nowhere while another route is still loading.
 */
import Backbone from "backbone";
import { expect, test, vi } from "vitest";
import { View } from "@/base/view";
import { ScreenRouter } from "@/lib/screen_router";
import { devicesManager } from "@/services/devices/devices_manager";
import { useSimulatedHouse } from "@/testing/simulated_house";
import { leaveWhenGone } from "./deletions";

useSimulatedHouse();

test("when a device is removed, its screen leads to the list, unless another screen is already loading", async () => {
  const router = new ScreenRouter();
  router.addRoute("zwaves/7", "control", () => {});
  // This promise never settles, so the screen keeps loading and `goToList` leaves the address
  // alone.
  router.addRoute("history", "history", () => new Promise(() => {}));
  Backbone.history.start({ silent: true });
  const screen = new View();
  leaveWhenGone(screen, "7");
  const loseDeviceAt = async (address: string) => {
    Backbone.history.navigate(address, { trigger: true });
    await vi.advanceTimersByTimeAsync(0);
    devicesManager.updateData([], [], { overwrite: true });
    // `leaveWhenGone` looks for the device after a delay of 0 ms, so the timers have to run before
    // the address is read.
    await vi.advanceTimersByTimeAsync(0);
    return location.hash;
  };
  expect(await loseDeviceAt("zwaves/7")).toBe("#zwaves");
  expect(await loseDeviceAt("history")).toBe("#history");
  screen.remove();
});
