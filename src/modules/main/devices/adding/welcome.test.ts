import { expect, test, vi } from "vitest";
import { PubSubService } from "@/base/bus";
import type { OpenPopupMessage } from "@/lib/popups";
import { findHeld, useSimulatedHouse } from "@/testing/simulated_house";
import { welcome } from "./welcome";

const house = useSimulatedHouse();

test.each([
  ["Dana's key fob", "RenameDevice", { newName: "Dana Demo's remote control 1" }, 0],
  [
    "LOCK SENSOR-2",
    "ZolDevices/ModifyDevice",
    { modifyDeviceParameters: expect.objectContaining({ reportingInterval: 60 }) },
    1,
  ],
])("a new %s is set up before anybody answers its popup", async (name, request, body, renames) => {
  let popup: OpenPopupMessage | undefined;
  const { remove } = PubSubService.subscribe("openPopup", (message) => {
    if (message.popupName === "addDeviceSuccessPopup") popup = message;
  });
  await house.takeDevices();
  const device = findHeld(name);
  welcome(device, new AbortController().signal);
  await vi.advanceTimersByTimeAsync(1000);
  expect(house.simulator.sent(request)).toMatchObject([body]);
  const before = house.simulator.sent("RenameDevice").length;
  const accept = popup?.acceptCb as ((naming: object) => void) | undefined;
  accept?.({ deviceName: popup?.options?.deviceName, buttonClicked: "OK" });
  await vi.advanceTimersByTimeAsync(1000);
  expect(house.simulator.sent("RenameDevice")).toHaveLength(before + renames);
  expect(house.simulator.sent(request).length).toBe(1);
  remove();
});
