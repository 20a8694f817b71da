/*
 * Checks, against a simulated house, which settings a new device is sent and that it ends up with
 * the name the user entered.
 */
import { expect, test, vi } from "vitest";
import { findHeld, useSimulatedHouse } from "@/testing/simulated_house";
import { saveNewDevice, setUpNewDevice } from "./saving";

const house = useSimulatedHouse();

test.each<[string, name: string, first: object[]]>([
  [
    "lock sensor gets its default settings and its name",
    "LOCK SENSOR-2",
    [{ lockedPosition: "Horizontal", reportingInterval: 60, ledIndication: 1 }],
  ],
  ["glass break detector gets only its name", "GLASS BREAK DETECTOR-7", []],
])("a new %s", async (_, name, first) => {
  await house.takeDevices();
  const naming = { deviceName: "Back door", buttonClicked: "" };
  // Not awaited, because the timers are advanced by hand below.
  void saveNewDevice(setUpNewDevice(findHeld(name)), naming, new AbortController().signal);
  await vi.advanceTimersByTimeAsync(1000);
  const sent = house.simulator.sent("ZolDevices/ModifyDevice");
  // The lengths must match too, so `[]` proves that the glass break detector got no such request.
  expect(sent.map((body) => body.modifyDeviceParameters)).toMatchObject(first);
  expect(findHeld("Back door")).toBeTruthy();
});
