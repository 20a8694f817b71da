/*
 * Plays through `addRepeater` against a simulated hub and cloud: the search for the new extender,
 * its configuration, the naming, and the ways these can fail or be left. The hub's progress
 * reaches the app through `poll`, and simulated time moves the hub on. The tests judge by the
 * popups that are open, the address, and the "AbortRepeaterAddition" commands sent. That last
 * point matters most when the user leaves, since an abort must go out exactly when the hub is
 * configuring an extender for this attempt.
 */
import Backbone from "backbone";
import { beforeEach, expect, test, vi } from "vitest";
import { PubSubService } from "@/base/bus";
import { texts } from "@/i18n/manager";
import type { OpenPopupMessage } from "@/lib/popups";
import { ScreenRouter } from "@/lib/screen_router";
import { devicesManager } from "@/services/devices/devices_manager";
import { appState } from "@/services/navigation/app_state";
import { pollingRecord } from "@/services/polling/polling_record";
import { errorManager } from "@/services/requests/error_manager";
import { dataModel } from "@/services/session/data_model";
import { endHub, endSession } from "@/services/session/lifetime";
import { useSimulatedHouse } from "@/testing/simulated_house";
import { addRepeater } from "./repeater";

const house = useSimulatedHouse();
const failures = texts.devicesSection.popups.addRepeaterFailures;

/**
 * Replaced before each test, and within a test after an abort, because an aborted controller can't
 * be reset.
 */
let screen: AbortController;
let popups: OpenPopupMessage[] = [];

// Stands in for the popup host: it keeps a list of open popups and gives each opener a `close`
// that removes just its own. `whenGone` does nothing, so no code may rely on it here.
PubSubService.subscribe("openPopup", (popup) => {
  popups.push(popup);
  const close = () => {
    popups = popups.filter((each) => each !== popup);
  };
  popup.opened?.({ close, whenGone() {} });
});
// Closes by name, so it removes all open popups of that name.
PubSubService.subscribe("closePopup", ({ popupName }) => {
  popups = popups.filter((each) => each.popupName !== popupName);
});

const hub = () => house.simulator.house().hub;
const shown = () => popups.map(({ popupName }) => popupName);
/**
 * Reads the topmost popup, the last one opened.
 */
const message = () => popups.at(-1)?.options?.modelParams.message;
const aborts = () => house.simulator.sent("AbortRepeaterAddition");

/**
 * Imitates one round of polling: first the synchronization states in the record and on the bus,
 * then the devices, then the event that the devices are complete. Advancing by 0 ms lets waiting
 * promises run before the test goes on.
 */
async function poll() {
  // A copy, so that later changes to the hub's steps stay unseen by the app until the next poll.
  const synchronizationStatuses = structuredClone(hub().synchronization);
  pollingRecord.pollingModel.set({ synchronizationStatuses });
  PubSubService.publish("DataHandler:pollingReceived:SystemState", {
    synchronizationStatuses,
    hasUpdate: false,
    updatedDevices: 0,
  });
  await house.takeDevices();
  appState.trigger("updatedDevices:completed");
  await vi.advanceTimersByTimeAsync(0);
}

/** Begins to add a repeater, and returns during the first step of its configuration. */
async function begin() {
  hub().stepTime = 5;
  void addRepeater("REPEAT01", screen.signal);
  await vi.advanceTimersByTimeAsync(6000);
}

/**
 * Marks the latest step of the latest synchronization as failed. If there is no step yet, it
 * changes nothing. The app sees the failure at the next poll.
 */
function fail(synchronizationType: string) {
  const step = hub().synchronization.at(-1)?.synchronizationSteps.at(-1);
  Object.assign(step ?? {}, { synchronizationType, lastErrorCode: 1 });
}

beforeEach(async () => {
  // Ends whatever the previous test left running, before its popups and address are reset.
  endHub();
  // The tests register the same serial number again and again, so it has to be free each time.
  house.simulator.cloud.usedRepeaters.clear();
  screen = new AbortController();
  popups = [];
  location.hash = "#registerRepeater";
  await poll();
});

test("if a new extender doesn't appear within three minutes, a message says so", async () => {
  house.simulator.cloud.freeRepeaters.push("REPEAT01");
  // Slow enough that the extender can't appear within the 180 seconds tested here.
  hub().stepTime = 1000;
  void addRepeater("REPEAT01", screen.signal);
  await vi.advanceTimersByTimeAsync(179_000);
  expect(shown()).toEqual(["spinner"]);
  await vi.advanceTimersByTimeAsync(1000);
  expect(shown()).toEqual(["message"]);
  expect(message()).toBe(texts.errors.Timeout);
  expect(location.hash).toBe("#registerRepeater");
});

test("an existing extender that the app loads during the search isn't mistaken for the new extender", async () => {
  // With an emptied list, the poll after `begin` loads the existing extender as if it had just
  // appeared.
  devicesManager.clearData();
  devicesManager.reset();
  await begin();
  await poll();
  await vi.advanceTimersByTimeAsync(1000);
  expect(shown()).toEqual(["spinner"]);
  screen.abort();
  await vi.advanceTimersByTimeAsync(1000);
  // No new extender was recognized, so leaving sends no abort.
  expect(aborts()).toEqual([]);
});

test.each<[how: string, ends: string[], lose: () => void]>([
  [
    "the answer to adding an extender was lost",
    ["message"],
    () => house.simulator.faults.add({ status: 502 }, { on: "AddDevice" }),
  ],
  [
    "the user left while an extender was being added",
    [],
    () => setTimeout(() => screen.abort(), 1000),
  ],
])("if %s, trying again succeeds once the hub has the extender", async (_how, ends, lose) => {
  lose();
  await begin();
  expect(shown()).toEqual(ends);
  popups = [];
  screen = new AbortController();
  const again = (serial: string) => addRepeater(serial, screen.signal);
  // The hub hasn't shown the extender yet, so the retry is refused as already registered.
  expect(await again("REPEAT01")).toBe(texts.errors.RepeaterAlreadyRegistered);
  await vi.advanceTimersByTimeAsync(60_000);
  await poll();
  // A control case: this serial number belongs to the garage device, which was there before, so it
  // stays refused.
  house.simulator.cloud.usedRepeaters.set(house.simulator.house().device("Garage"), "REPEAT09");
  expect(await again("REPEAT09")).toBe(texts.errors.RepeaterAlreadyRegistered);
  // After the minute and the poll the lost extender is in the list, so the same serial number now
  // leads to the success popup instead of an error.
  expect(await again("REPEAT01")).toBeUndefined();
  expect(shown()).toEqual(["addDeviceSuccessPopup"]);
  await vi.advanceTimersByTimeAsync(1000);
  // The adding has been completed, so from here on the serial number is refused like that of any
  // registered extender.
  expect(await again("REPEAT01")).toBe(texts.errors.RepeaterAlreadyRegistered);
  expect(aborts()).toEqual([]);
});

test("if the hub is armed while it adds an extender, a message says so", async () => {
  await begin();
  // The failure is matched by command ID, so it has to be that of the hub's latest message.
  const commandId = hub().messages.at(-1)?.commandId;
  errorManager.trigger("command:failed", { commandId, name: "SecurityStateNotReady" });
  await vi.advanceTimersByTimeAsync(0);
  expect(shown()).toEqual(["message"]);
  expect(message()).toBe(failures.PanelArmed.message);
});

test.each([
  ["Firmware", failures.RSUVersionOutOfDate.message],
  ["Users", failures.configurationFailed.message],
])(
  'if the configuration of a new extender fails at the step "%s", a message says so',
  async (step, text) => {
    // In the first pass the failure is already there at the first poll. In the second, a poll
    // opens the progress popup before the step fails, and that popup must give way to the message.
    for (const isToldAtOnce of [true, false]) {
      await begin();
      if (!isToldAtOnce) {
        await poll();
        expect(shown()).toEqual(["repeaterProcessPopup"]);
      }
      fail(step);
      await poll();
      expect(shown()).toEqual(["message"]);
      expect(message()).toBe(text);
      // Dismissing the message is what leads back to the list of devices.
      popups.pop()?.cancelCb?.();
      expect(location.hash).toBe("#controls");
      // `beforeEach` doesn't run between the two passes, so the extender and its serial number are
      // removed by hand.
      hub().devices.pop();
      house.simulator.cloud.usedRepeaters.clear();
    }
    // A configuration that has failed by itself needs no abort.
    expect(aborts()).toEqual([]);
  },
);

test.each<[string, () => void]>([
  ["a logout", endSession],
  ["a hub switch", endHub],
  ["leaving the screen", () => screen.abort()],
])("%s cancels the adding of an extender on the hub that is adding it", async (_name, leave) => {
  await begin();
  await poll();
  // Read before leaving, since a logout may take the login data out of the session.
  const { username: userName, password } = dataModel.session.attributes;
  location.hash = "#elsewhere";
  // The session already points to hub 1002 when the user leaves, but the abort must still go to
  // 1001, with the login used at the start.
  dataModel.session.set({ panelId: "1002" });
  leave();
  await vi.advanceTimersByTimeAsync(1000);
  expect(shown()).toEqual([]);
  expect(aborts()).toMatchObject([{ userName, password, panelId: 1001 }]);
  // The user is already elsewhere, so the clean-up must not change the address.
  expect(location.hash).toBe("#elsewhere");
});

test("an extender can be added right after a cancelled attempt, even if an alarm interrupts the naming", async () => {
  await begin();
  await poll();
  PubSubService.publish("RepeaterProcessPopup:cancel");
  await vi.advanceTimersByTimeAsync(1000);
  expect(aborts()).toHaveLength(1);
  expect(location.hash).toBe("#controls");

  // Uses the same serial number and the same signal again, as the cancel button doesn't abort the
  // screen.
  await begin();
  await poll();
  expect(shown()).toEqual(["repeaterProcessPopup"]);
  await vi.advanceTimersByTimeAsync(60_000);
  await poll();
  expect(shown()).toEqual(["addDeviceSuccessPopup"]);
  const naming = { deviceName: "Attic", buttonClicked: texts.popupOk };
  popups.at(-1)?.acceptCb?.(naming as never);
  // An alarm opens another screen before the name is saved.
  new ScreenRouter().addRoute("history", "history", () => {});
  // A silent start doesn't run a route for the current address. The navigation after it does run
  // one, as the alarm would.
  Backbone.history.start({ silent: true });
  Backbone.history.navigate("history", { trigger: true });
  screen.abort();
  await vi.advanceTimersByTimeAsync(1000);
  // The name is saved although the screen has been aborted, and the address stays where the alarm
  // led.
  expect(house.simulator.house().device("Attic").Type).toBe(208);
  expect(location.hash).toBe("#history");
});

test('"Configure" saves the name of a new extender before its page opens, and says if the name is refused', async () => {
  const toasts: unknown[] = [];
  const { remove } = PubSubService.subscribe("openToast", (text) => toasts.push(text));
  await begin();
  await vi.advanceTimersByTimeAsync(60_000);
  await poll();
  const { configure, invalidDevice } = texts.devicesSection.popups;
  // Kept in a variable, because it is called three times and the list of popups changes in
  // between.
  const accept = popups.at(-1)?.acceptCb;
  const name = async (deviceName: string) => {
    accept?.({ deviceName, buttonClicked: configure } as never);
    await vi.advanceTimersByTimeAsync(1000);
  };
  await name("Attic");
  const { PkId } = house.simulator.house().device("Attic");
  expect(devicesManager.getDeviceByPkId(PkId)?.get("Name")).toBe("Attic");
  // The page opens under the `PkId` of the extender, by which the list already has to know it with
  // its new name.
  expect(location.hash).toBe(`#controls/device/${PkId}`);
  await name("Siren");
  expect(message()).toBe(invalidDevice.message);
  // Here the hub itself refuses the change, which shows as a toast, whereas the name before it
  // brought up a message.
  house.simulator.faults.add({ refuse: 121 }, { on: "ModifyDevice" });
  await name("Loft");
  expect(toasts).toEqual([texts.devicesSection.toastMessages.thereWasAnError]);
  // The bus outlives the test, so the subscription has to be taken back.
  remove();
});
