/*
 * Runs the list of device kinds against a simulated house and records which devices are welcomed
 * during a search for a siren. The popups are observed through "openPopup" messages, and the
 * timers are moved on after each poll.
 */
import { expect, test, vi } from "vitest";
import { PubSubService } from "@/base/bus";
import { newDeviceChoices } from "@/services/devices/commands/new_device";
import { appState } from "@/services/navigation/app_state";
import { useSimulatedHouse } from "@/testing/simulated_house";
import AddDevice from "./create_devices_list";

const house = useSimulatedHouse();

test("an existing device that the app loads during the search isn't mistaken for the new device", async () => {
  const welcomed: unknown[] = [];
  const { remove } = PubSubService.subscribe("openPopup", ({ popupName, options }) => {
    if (popupName === "addDeviceSuccessPopup") welcomed.push(options?.deviceName);
  });
  const poll = async () => {
    await house.takeDevices();
    appState.trigger("updatedDevices:completed");
    await vi.advanceTimersByTimeAsync(1000);
  };
  // With the kind and the panel already chosen, `onShow` begins the search without a tap on the
  // list.
  newDeviceChoices.set({ PanelId: "1001", deviceType: "Siren" });
  const screen = new AddDevice({}).render();
  screen.triggerMethod("show");
  await vi.advanceTimersByTimeAsync(1000);
  await poll();
  await poll();
  expect(welcomed).toEqual([]);
  house.simulator.house().wakeNewDevice();
  await poll();
  expect(welcomed).toEqual(["New siren"]);
  screen.remove();
  remove();
});
