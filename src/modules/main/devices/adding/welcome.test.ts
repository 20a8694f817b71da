/*
 * Runs `welcome` against a simulated house with faked time and looks at the requests, the stored
 * data or the address that result. The popups aren't drawn: the tests catch the `openPopup`
 * message and call its callbacks themselves, as a user's tap would.
 */
import { expect, test, vi } from "vitest";
import { PubSubService } from "@/base/bus";
import type { OpenPopupMessage } from "@/lib/popups";
import { leaveHere } from "@/lib/screen_router";
import { installationToolService } from "@/services/installation/installation_tool_service";
import { findHeld, useSimulatedHouse } from "@/testing/simulated_house";
import { welcome } from "./welcome";

const house = useSimulatedHouse();

test.each([
  [
    "key fob gets its name",
    "Dana's key fob",
    "RenameDevice",
    { newName: "Dana Demo's remote control 1" },
    0,
  ],
  [
    "lock sensor gets its default settings",
    "LOCK SENSOR-2",
    "ZolDevices/ModifyDevice",
    { modifyDeviceParameters: expect.objectContaining({ reportingInterval: 60 }) },
    1,
  ],
])(
  "a new %s at once, not only when the user closes the popup about the device",
  async (_, name, request, body, renames) => {
    let popup: OpenPopupMessage | undefined;
    const { remove } = PubSubService.subscribe("openPopup", (message) => {
      if (message.popupName === "addDeviceSuccessPopup") popup = message;
    });
    await house.takeDevices();
    const device = findHeld(name);
    welcome(device, new AbortController().signal);
    await vi.advanceTimersByTimeAsync(1000);
    expect(house.simulator.sent(request)).toMatchObject([body]);
    // Counted after the first save, so that the comparison below sees only what closing the popup
    // adds: nothing for the key fob, one request for the lock sensor.
    const before = house.simulator.sent("RenameDevice").length;
    const accept = popup?.acceptCb as ((naming: object) => void) | undefined;
    // Hands the proposed name back unchanged, like a user who taps OK without typing.
    accept?.({ deviceName: popup?.options?.deviceName, buttonClicked: "OK" });
    await vi.advanceTimersByTimeAsync(1000);
    expect(house.simulator.sent("RenameDevice")).toHaveLength(before + renames);
    expect(house.simulator.sent(request).length).toBe(1);
    remove();
  },
);

test("the app notes how a new universal transmitter is wired, also if an installer tests its signal first", async () => {
  // Leads `welcome` into the signal test, so the notes must have been stored before the naming
  // popup.
  vi.spyOn(installationToolService, "isInInstallationMode").mockReturnValue(true);
  const gate = house.simulator.house().add("transmitter", "Gate");
  await house.takeDevices();
  const wiring = { isNormallyOpen: true, isPulseDevice: false, utDeviceType: 3 };
  welcome(findHeld("Gate"), new AbortController().signal, wiring);
  await vi.advanceTimersByTimeAsync(1000);
  expect(JSON.parse(gate.additionalData ?? "{}")).toEqual(wiring);
});

test("a user who has opened another screen stays there when the message about an encrypted bulb closes", async () => {
  let close: (() => void) | undefined;
  const { remove } = PubSubService.subscribe("openPopup", ({ cancelCb }) => {
    close = cancelCb as () => void;
  });
  await house.takeDevices();
  const bulb = findHeld("Kids RGB Led Bulb");
  bulb.set({ attributes: [{ name: "SECURITY_STATUS", value: "SecuredDevice" }] });
  welcome(bulb, new AbortController().signal);
  // The user leaves while the message is still open. Its callback would otherwise lead to
  // `#controls`.
  location.hash = "#dashboard";
  leaveHere();
  close?.();
  expect(location.hash).toBe("#dashboard");
  remove();
});
