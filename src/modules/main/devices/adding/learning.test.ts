/*
 * Follows `learnDevice` from the command to the hub up to `welcome` or a message, with simulated
 * time. A test changes the simulated hub first, and the app learns of it through `poll` or a
 * replaced `requestUpdate`. The cases differ in when the device appears: in time, at the last
 * moment, after a failure, or while the app is paused.
 */
import { afterEach, expect, test, vi } from "vitest";
import { PubSubService } from "@/base/bus";
import { texts } from "@/i18n/manager";
import { devicesManager } from "@/services/devices/devices_manager";
import { appState } from "@/services/navigation/app_state";
import { updateAgent } from "@/services/polling/update_agent";
import { errorManager } from "@/services/requests/error_manager";
import { pretendPhone } from "@/testing/pretend_phone";
import { useSimulatedHouse } from "@/testing/simulated_house";
import { learnDevice } from "./learning";

const phone = pretendPhone();
const house = useSimulatedHouse();
/**
 * Shared by the tests that never leave the screen. It must not be aborted, since an aborted signal
 * can't be used again.
 */
const screen = new AbortController();
const welcome = vi.fn();
let told: unknown[] = [];
PubSubService.subscribe("openPopup", ({ popupName, options }) => {
  if (popupName === "message") told.push(options?.modelParams.message);
});

/**
 * Loads the devices first and then announces it, because `watchForNewDevice` looks at the list as
 * soon as it hears the event.
 */
const poll = async () => {
  await house.takeDevices();
  appState.trigger("updatedDevices:completed");
};

afterEach(() => {
  welcome.mockClear();
  told = [];
});

test("if nobody switches the new device on within three minutes, the hub stops waiting for it", async () => {
  await poll();
  void learnDevice("Siren", {}, welcome, screen.signal);
  // One second short of the 180 seconds, so silence here and a message after the next second pin
  // down the limit.
  await vi.advanceTimersByTimeAsync(179_000);
  expect(told).toEqual([]);
  await vi.advanceTimersByTimeAsync(1000);
  expect(told).toEqual([texts.devicesSection.popups.noDeviceDetected.message]);
  expect(house.simulator.sent("AbortAddDevice")).toMatchObject([{ panelId: 1001 }]);
  // The search has ended and nothing watches any more, so a device that comes now is not welcomed.
  house.simulator.house().add("siren", "Late");
  await poll();
  expect(welcome).not.toHaveBeenCalled();
});

test("a new device that is switched on in the last seconds of the search is found", async () => {
  await poll();
  void learnDevice("Siren", {}, welcome, screen.signal);
  await vi.advanceTimersByTimeAsync(179_000);
  const siren = house.simulator.house().wakeNewDevice();
  // The siren wakes at 179 seconds without a poll, so the app doesn't know it yet. The extra
  // update that `searchOnHub` requests when the time is up brings it into the list, and no message
  // may appear.
  vi.spyOn(updateAgent, "requestUpdate").mockImplementation(async () => {
    devicesManager.updateData([structuredClone(siren)], [], { overwrite: false });
    return true;
  });
  await vi.advanceTimersByTimeAsync(3000);
  expect(welcome).toHaveBeenCalledOnce();
  expect(told).toEqual([]);
});

test("a device that was being removed when the search began is found again", async () => {
  await poll();
  void learnDevice("Siren", {}, welcome, screen.signal);
  await vi.advanceTimersByTimeAsync(1000);
  const { hub } = house.simulator.house();
  const siren = house.simulator.house().device("Siren");
  hub.devices = hub.devices.filter((device) => device !== siren);
  // The new device carries the serial number of the removed siren. `searchNewDevice` would take it
  // for a known one if it didn't forget devices that have left the list.
  house.simulator.house().wakeNewDevice().serialNumber = siren.serialNumber;
  devicesManager.updateData([], [siren], { overwrite: false });
  await poll();
  await vi.advanceTimersByTimeAsync(0);
  expect(welcome).toHaveBeenCalledOnce();
});

test("a new device is still found if the user has switched on a wrong device first", async () => {
  await poll();
  void learnDevice("Siren", {}, welcome, screen.signal);
  await vi.advanceTimersByTimeAsync(1000);
  const home = house.simulator.house();
  const commandId = home.hub.learning?.commandId;
  // The failure must carry the ID of the learning command to be matched with this search. It ends
  // the search as "failed", and `watchForNewDevice` takes over.
  errorManager.trigger("command:failed", { commandId, name: "AuthenticationFailure" });
  await vi.advanceTimersByTimeAsync(0);
  home.wakeNewDevice();
  await poll();
  // The second poll shows that the watcher stops after its first find, since `welcome` must be
  // called once.
  await poll();
  expect(welcome).toHaveBeenCalledOnce();
  expect(welcome.mock.calls[0]?.[0].get("Name")).toBe("New siren");
  // The time limit of the failed search must not bring up a message later.
  await vi.advanceTimersByTimeAsync(180_000);
  expect(told).toEqual([]);
});

test.each<[string, { names?: string[]; messages?: unknown[]; hasLeft?: boolean }]>([
  ["a device that was found can still be named", { names: ["New siren"] }],
  [
    "a message says if no device was found",
    { messages: [texts.devicesSection.popups.noDeviceDetected.message] },
  ],
  ["nothing opens after the user has left", { hasLeft: true }],
])(
  "if the app was in the background during the search for a new device, %s",
  async (_end, { names = [], messages = [], hasLeft }) => {
    await poll();
    // One case aborts this signal, so it can't be the shared one.
    const ownScreen = new AbortController();
    const isBehind = vi.spyOn(updateAgent, "isBehind").mockReturnValue(true);
    void learnDevice("Siren", {}, welcome, ownScreen.signal);
    await vi.advanceTimersByTimeAsync(1000);
    if (names.length) house.simulator.house().wakeNewDevice();
    phone.pause();
    // Longer than the whole search, yet neither a find nor a timeout may be reported while the app
    // is paused.
    await vi.advanceTimersByTimeAsync(200_000);
    expect([welcome.mock.calls, told]).toEqual([[], []]);

    if (hasLeft) ownScreen.abort();
    await poll();
    // `lookAfterPause` waits until the app is no longer behind. The list has been polled before
    // that, so the search is decided on current devices.
    isBehind.mockReturnValue(false);
    await vi.advanceTimersByTimeAsync(1000);
    expect(welcome.mock.calls.map(([device]) => device.get("Name"))).toEqual(names);
    expect(told).toEqual(messages);
  },
);
