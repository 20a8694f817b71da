/*
 * Checks that a search for a Z-Wave device ends properly when it's cut short by an aborted signal,
 * by a poll that brings the device, or by the app going to the background. The tests accept the
 * pairing popup themselves. Two presses of the device's button are involved, the first for
 * "RemoveDevice" and the second for "AddDevice", so the end is tried in both phases.
 */
import { expect, test, vi } from "vitest";
import { PubSubService } from "@/base/bus";
import { texts } from "@/i18n/manager";
import { appState } from "@/services/navigation/app_state";
import { pollingRecord } from "@/services/polling/polling_record";
import { pretendPhone } from "@/testing/pretend_phone";
import { useSimulatedHouse } from "@/testing/simulated_house";
import { includeZwaveDevice } from "./inclusion";

const phone = pretendPhone();
const house = useSimulatedHouse();

async function poll() {
  await house.takeDevices();
  const { devices } = house.simulator.house().hub;
  // Must be in place before the event below, so that code reacting to the poll reads the simulated
  // hub's devices as the updated ones.
  vi.spyOn(pollingRecord, "getUpdatedDevices").mockReturnValue(devices);
  appState.trigger("updatedDevices:completed");
  await vi.advanceTimersByTimeAsync(1000);
}

test.each<[string, (screen: AbortController) => unknown]>([
  ["the user leaves before pressing it", (screen) => screen.abort()],
  [
    "the user leaves before pressing it a second time",
    async (screen) => {
      house.simulator.house().pressButton();
      await poll();
      // Makes sure that the second phase has begun. Otherwise the abort would only repeat the case
      // above.
      expect(house.simulator.sent("AddDevice")).toHaveLength(1);
      screen.abort();
    },
  ],
  [
    "a poll returns the device before the button is pressed",
    () => {
      house.simulator.house().add("zwave", "Plug");
      return poll();
    },
  ],
])("the hub stops waiting for a new Z-Wave device's button if %s", async (_when, end) => {
  const { remove } = PubSubService.subscribe("openPopup", ({ popupName, acceptCb }) => {
    if (popupName === "addNewZwaveDevicePairPopup") acceptCb?.();
  });
  // The devices that exist before the search are taken first, so that they are known when it
  // begins.
  await poll();
  const screen = new AbortController();
  void includeZwaveDevice(1001, () => {}, screen.signal);
  await vi.advanceTimersByTimeAsync(1000);
  await end(screen);
  await vi.advanceTimersByTimeAsync(1000);
  // The simulated house throws if its hub isn't waiting for a press, so this error proves that the
  // wait has ended.
  expect(() => house.simulator.house().pressButton("Garden lights")).toThrow("not waiting");
  remove();
});

test.each([
  ["first", "RemoveDevice"],
  ["second", "AddDevice"],
])(
  "if the app goes to the background before the %s press of a new Z-Wave device's button, the search ends",
  async (_step, request) => {
    const told: unknown[] = [];
    const { remove } = PubSubService.subscribe("openPopup", ({ popupName, acceptCb, options }) => {
      if (popupName === "addNewZwaveDevicePairPopup") acceptCb?.();
      if (popupName === "message") told.push(options?.modelParams);
    });
    await poll();
    void includeZwaveDevice(1001, () => {}, new AbortController().signal);
    await vi.advanceTimersByTimeAsync(1000);
    // Only the second case needs a press here: it takes the search from "RemoveDevice" to
    // "AddDevice" before the app is paused.
    if (request === "AddDevice") {
      house.simulator.house().pressButton();
      await poll();
    }
    phone.pause();
    await vi.advanceTimersByTimeAsync(1000);
    // The abort has to match the phase: "AbortRemoveDevice" before the first press,
    // "AbortAddDevice" before the second, and just one of it.
    expect(house.simulator.sent(`Abort${request}`)).toHaveLength(1);
    const { title, button } = texts.devicesSection.popups.noDeviceDetectedZwave;
    expect(told).toMatchObject([{ title, button }]);
    remove();
  },
);
