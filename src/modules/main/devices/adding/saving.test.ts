import { expect, test, vi } from "vitest";
import { findHeld, useSimulatedHouse } from "@/testing/simulated_house";
import { saveNewDevice, setUpNewDevice } from "./saving";

const house = useSimulatedHouse();

test.each<[name: string, first: object[]]>([
  ["LOCK SENSOR-2", [{ lockedPosition: "Horizontal", reportingInterval: 60, ledIndication: 1 }]],
  ["GLASS BREAK DETECTOR-7", []],
])("a new %s gets the settings that it can't do without, and its name", async (name, first) => {
  await house.takeDevices();
  const naming = { deviceName: "Back door", buttonClicked: "" };
  void saveNewDevice(setUpNewDevice(findHeld(name)), naming, new AbortController().signal);
  await vi.advanceTimersByTimeAsync(1000);
  const sent = house.simulator.sent("ZolDevices/ModifyDevice");
  expect(sent.map((body) => body.modifyDeviceParameters)).toMatchObject(first);
  expect(findHeld("Back door")).toBeTruthy();
});
