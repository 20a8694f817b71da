import { expect, test, vi } from "vitest";
import { PubSubService } from "@/base/bus";
import { appState } from "@/services/navigation/app_state";
import { pollingRecord } from "@/services/polling/polling_record";
import { useSimulatedHouse } from "@/testing/simulated_house";
import { includeZwaveDevice } from "./inclusion";

const house = useSimulatedHouse();

async function poll() {
  await house.takeDevices();
  const { devices } = house.simulator.house().hub;
  vi.spyOn(pollingRecord, "getUpdatedDevices").mockReturnValue(devices);
  appState.trigger("updatedDevices:completed");
  await vi.advanceTimersByTimeAsync(1000);
}

test.each<[string, (screen: AbortController) => unknown]>([
  ["the user leaves before the device has left its old network", (screen) => screen.abort()],
  [
    "the user leaves before the device has joined",
    async (screen) => {
      house.simulator.house().pressButton();
      await poll();
      expect(house.simulator.sent("AddDevice")).toHaveLength(1);
      screen.abort();
    },
  ],
  [
    "the device has joined by another way",
    () => {
      house.simulator.house().add("zwave", "Plug");
      return poll();
    },
  ],
])("the hub stops waiting for a device's button when %s", async (_when, end) => {
  const { remove } = PubSubService.subscribe("openPopup", ({ popupName, acceptCb }) => {
    if (popupName === "addNewZwaveDevicePairPopup") acceptCb?.();
  });
  await poll();
  const screen = new AbortController();
  void includeZwaveDevice(1001, () => {}, screen.signal);
  await vi.advanceTimersByTimeAsync(1000);
  await end(screen);
  await vi.advanceTimersByTimeAsync(1000);
  expect(() => house.simulator.house().pressButton("Garden lights")).toThrow("not waiting");
  remove();
});
