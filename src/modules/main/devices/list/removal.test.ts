import { beforeEach, expect, test, vi } from "vitest";
import { PubSubService } from "@/base/bus";
import { noPopup } from "@/lib/popups";
import { includeZwaveDevice } from "@/modules/main/devices/adding/inclusion";
import { leaveNetwork } from "@/modules/main/devices/settings/controller_network";
import { joinExistingNetwork } from "@/modules/main/devices/settings/network_join";
import { Device } from "@/services/devices/device";
import { devicesManager } from "@/services/devices/devices_manager";
import { appState } from "@/services/navigation/app_state";
import { pollingRecord } from "@/services/polling/polling_record";
import { findHeld, useSimulatedHouse } from "@/testing/simulated_house";
import { setAttributes } from "../../../../../simulator/zwave_nodes";
import { removeDevice, unpairZwaveDevice } from "./removal";
import { replaceDevice } from "./replacement";
import { outsideAccount } from "./sections";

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

test.each<[process: string, begin: () => Promise<void>]>([
  ["remove an extender", () => removeDevice(findHeld("Garage"), stay())],
  [
    "disconnect the cloud thermostats",
    () => removeDevice(new Device({ Type: outsideAccount }), stay()),
  ],
  ["replace a Z-Wave device", () => replaceDevice(findHeld("Garden lights"), stay())],
  ["add a Z-Wave device", () => includeZwaveDevice(1001, () => {}, stay())],
  ["leave its Z-Wave network", () => leaveNetwork(stay())],
  ["join another Z-Wave network", () => joinExistingNetwork(stay())],
])('if the user answers "Cancel", the hub isn\'t told to %s', async (_process, begin) => {
  const { remove } = PubSubService.subscribe("openPopup", ({ opened }) => opened?.(noPopup));
  void begin();
  await vi.advanceTimersByTimeAsync(1000);
  remove();
  expect(house.simulator.requests).toEqual([]);
});
