import { expect, test, vi } from "vitest";
import { ReportReplay } from "@/services/installation/report_replay";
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
});

test.each([
  ["a tap", () => popupManager.popupStack[0]?.view?.find(".process-figure")?.click()],
  ["Escape", () => popupManager.leaveTop()],
])("%s ends the whole replay of a report", async (_, leave) => {
  await house.takeDevices();
  const devices = ["Siren", "Front door", "Back door"].map((name) => ({
    devicePkId: Number(findHeld(name).id),
    rfLevel: 5,
  }));
  new ReportReplay().start(devices as never);
  await vi.advanceTimersByTimeAsync(4000);
  expect(popupManager.popupStack[0]?.view?.el.textContent).toContain("Front door");
  leave();
  await vi.advanceTimersByTimeAsync(4000);
  expect(popupManager.popupStack).toEqual([]);
  endSession();
});

test("the back key ends a device's test, and doesn't refuse the device", async () => {
  await house.takeDevices();
  const [accept, refuse, leave] = [vi.fn(), vi.fn(), vi.fn()];
  testSignal(findHeld("Siren"), { accept, refuse, leave }, new AbortController().signal);
  await vi.advanceTimersByTimeAsync(100);
  popupManager.leaveTop();
  expect([accept, refuse, leave].map(({ mock }) => mock.calls.length)).toEqual([0, 0, 1]);
  expect(popupManager.popupStack).toEqual([]);
});
