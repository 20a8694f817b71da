import { expect, test, vi } from "vitest";
import { PubSubService } from "@/base/bus";
import { appState } from "@/services/navigation/app_state";
import { pollingRecord } from "@/services/polling/polling_record";
import { useSimulatedHouse } from "@/testing/simulated_house";
import { excludeZwaveDevice } from "./removal";

const house = useSimulatedHouse();

test("unpairing ends with a device that the hub never knew", async () => {
  await house.takeDevices();
  const open = new Set<unknown>();
  const { remove } = PubSubService.subscribe("openPopup", ({ popupName, opened }) => {
    open.add(popupName);
    opened?.({ close: () => void open.delete(popupName), whenGone() {} });
  });
  const end = vi.fn();
  void excludeZwaveDevice(1001, new AbortController().signal).then(end);
  await vi.advanceTimersByTimeAsync(1000);
  const poll = () => {
    vi.spyOn(pollingRecord, "getUpdatedDevices").mockReturnValue(
      house.simulator.house().hub.devices,
    );
    appState.trigger("updatedDevices:completed", []);
    return vi.advanceTimersByTimeAsync(1000);
  };
  await poll();
  expect([open.has("message"), end.mock.calls.length]).toEqual([true, 0]);
  house.simulator.house().pressButton();
  await poll();
  expect([open.has("message"), end.mock.calls.length]).toEqual([false, 1]);
  remove();
});

test("nobody's button removes a device once the user has left", async () => {
  await house.takeDevices();
  const screen = new AbortController();
  void excludeZwaveDevice(1001, screen.signal);
  await vi.advanceTimersByTimeAsync(1000);
  screen.abort();
  await vi.advanceTimersByTimeAsync(1000);
  expect(() => house.simulator.house().pressButton("Garden lights")).toThrow("not waiting");
});
