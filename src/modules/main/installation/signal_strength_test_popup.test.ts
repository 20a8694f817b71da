/*
 * Checks the ways in which the signal popup ends: a tap or Escape during the replay of a report,
 * the way back during a live test, and a long silence. The manager gets the real signal popup but
 * an empty view for messages, so the names on the popup stack tell whether a failure message has
 * taken the place of the test. Time passes as the tests advance it, and a poll is made by
 * triggering the update agent.
 */
import { expect, test, vi } from "vitest";
import { PubSubService } from "@/base/bus";
import { View } from "@/base/view";
import { ReportReplay } from "@/services/installation/report_replay";
import { updateAgent } from "@/services/polling/update_agent";
import { popupManager } from "@/services/popups/popup_manager";
import { endSession } from "@/services/session/lifetime";
import { findHeld, useSimulatedHouse } from "@/testing/simulated_house";
import SignalStrengthTestPopup from "./signal_strength_test_popup";
import { testSignal } from "./signal_test";

const house = useSimulatedHouse();
popupManager.start({
  signalStrengthTestPopup: {
    rank: "other",
    make: (options) => new SignalStrengthTestPopup(options as never),
  },
  message: { rank: "message", make: () => new (class extends View {})() },
});

test.each([
  ["a tap", () => popupManager.popupStack[0]?.view?.find(".process-figure")?.click()],
  ["Escape", () => popupManager.leaveTop()],
])(
  "%s ends the whole replay of an installation report, not only the part about one device",
  async (_, leave) => {
    await house.takeDevices();
    const devices = ["Siren", "Front door", "Back door"].map((name) => ({
      devicePkId: Number(findHeld(name).id),
      rfLevel: 5,
    }));
    new ReportReplay().start(devices as never);
    // After four seconds the replay has gone from the first device to the second, so the popup is
    // left in the middle of the report.
    await vi.advanceTimersByTimeAsync(4000);
    expect(popupManager.popupStack[0]?.view?.el.textContent).toContain("Front door");
    leave();
    // Gives the replay time to open the next device, if leaving had closed only the current popup.
    await vi.advanceTimersByTimeAsync(4000);
    expect(popupManager.popupStack).toEqual([]);
    endSession();
  },
);

test("the back key ends a device's signal test, and doesn't refuse the device", async () => {
  await house.takeDevices();
  const [accept, refuse, leave] = [vi.fn(), vi.fn(), vi.fn()];
  testSignal(findHeld("Siren"), { accept, refuse, leave }, new AbortController().signal);
  await vi.advanceTimersByTimeAsync(100);
  popupManager.leaveTop();
  expect(leave).toHaveBeenCalledOnce();
  expect(accept).not.toHaveBeenCalled();
  expect(refuse).not.toHaveBeenCalled();
  expect(popupManager.popupStack).toEqual([]);
});

test("a signal test fails after thirty seconds without a signal, not counting the time in the background", async () => {
  await house.takeDevices();
  const [accept, refuse, leave] = [vi.fn(), vi.fn(), vi.fn()];
  testSignal(findHeld("Siren"), { accept, refuse, leave }, new AbortController().signal);
  await vi.advanceTimersByTimeAsync(100);
  const names = () => popupManager.popupStack.map(({ name }) => name);
  const poll = async (seconds: number) => {
    for (let polls = 0; polls < seconds; polls += 1) {
      await vi.advanceTimersByTimeAsync(1000);
      updateAgent.trigger("polling:received");
    }
  };
  await poll(25);
  // A level sets the silence back to 0. Without it, about five more polls would end the test.
  PubSubService.publish("updatedDeviceOnRFTest", 3);
  await poll(20);
  // Two minutes without a poll. The first poll afterwards counts as 3 seconds, not 121, so the
  // silence is 20 + 3 + 5 = 28 seconds after the six polls below.
  await vi.advanceTimersByTimeAsync(120_000);
  await poll(6);
  expect(names()).toEqual(["signalStrengthTestPopup"]);
  // The second of these polls brings the silence to 30 seconds, which is enough to fail.
  await poll(3);
  expect(names()).toEqual(["message"]);
  popupManager.closePopup("message", true);
});
