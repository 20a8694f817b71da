import { beforeEach, expect, test, vi } from "vitest";
import { PubSubService } from "@/base/bus";
import { devicesManager } from "@/services/devices/devices_manager";
import { appState } from "@/services/navigation/app_state";
import { pollingRecord } from "@/services/polling/polling_record";
import { findHeld, useSimulatedHouse } from "@/testing/simulated_house";
import { setAttributes } from "../../../../../simulator/zwave_nodes";
import { removeDevice, unpairZwaveDevice } from "./removal";

const house = useSimulatedHouse();
const open = new Set<unknown>();
PubSubService.subscribe("openPopup", ({ popupName, opened }) => {
  open.add(popupName);
  opened?.({ close: () => void open.delete(popupName), whenGone() {} });
});

async function poll() {
  const { devices } = house.simulator.house().hub;
  devicesManager.updateData(structuredClone(devices), [], { overwrite: true });
  vi.spyOn(pollingRecord, "getUpdatedDevices").mockReturnValue(devices);
  appState.trigger("updatedDevices:completed", []);
  await vi.advanceTimersByTimeAsync(1000);
}

const stay = () => new AbortController().signal;

/** Makes the controller report an old removal of a device that the hub didn't know. */
const tellOfStranger = () =>
  setAttributes(house.simulator.house().device("Z-Wave controller"), {
    REMOVED_NON_EXISTING_DEVICE: "True",
  });

beforeEach(poll);

test.each([
  ["unpairing", () => unpairZwaveDevice(1001, stay()), undefined],
  ["deleting", () => removeDevice(findHeld("Garden lights"), stay()), "Garden lights"],
])(
  "%s a Z-Wave device goes on until a device is removed, even if the controller repeats an old report",
  async (_, begin, name) => {
    const end = vi.fn();
    void begin().then(end);
    await vi.advanceTimersByTimeAsync(1000);
    tellOfStranger();
    await poll();
    expect(open.has("message")).toBe(true);
    expect(end).not.toHaveBeenCalled();
    house.simulator.house().pressButton(name);
    await poll();
    expect(open.has("message")).toBe(false);
    expect(end).toHaveBeenCalledOnce();
  },
);

test("deleting a Z-Wave device goes on if the user presses the button of a device that the hub doesn't know", async () => {
  const end = vi.fn();
  void removeDevice(findHeld("Garden lights"), stay()).then(end);
  await vi.advanceTimersByTimeAsync(1000);
  house.simulator.house().pressButton();
  await poll();
  expect(open.has("message")).toBe(true);
  expect(end).not.toHaveBeenCalled();
});

test("after the user has stopped unpairing, pressing a device's button doesn't remove the device", async () => {
  const screen = new AbortController();
  void unpairZwaveDevice(1001, screen.signal);
  await vi.advanceTimersByTimeAsync(1000);
  screen.abort();
  await vi.advanceTimersByTimeAsync(1000);
  expect(() => house.simulator.house().pressButton("Garden lights")).toThrow("not waiting");
});
