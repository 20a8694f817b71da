/*
 * Runs the favorites against a simulated server and compares the list that the app shows with the
 * one that the server holds. The services are singletons, connected once for all tests, while
 * `beforeEach` gives each test a new simulator, session and fake clock. The local `store` writes
 * straight into the server's storage, as another phone would, and the app learns of it through a
 * poll. `shortcuts.store` goes the other way, from the app to the server. Replies and saves need
 * time, so tests advance the clock before they check results.
 */
import { beforeEach, expect, test, vi } from "vitest";
import { PubSubService } from "@/base/bus";
import { View } from "@/base/view";
import { devicesManager } from "@/services/devices/devices_manager";
import { devicesParser } from "@/services/devices/devices_parser";
import { runtimeService } from "@/services/phone/runtime_service";
import { dataHandler } from "@/services/polling/data_handler";
import { pollingRecord } from "@/services/polling/polling_record";
import { updateAgent } from "@/services/polling/update_agent";
import { rules } from "@/services/rules/rules";
import { dataModel } from "@/services/session/data_model";
import { endSession } from "@/services/session/lifetime";
import { userStorage } from "@/services/session/storageserver_savedata";
import { userStorageLevels } from "@/services/session/user_storage_levels";
import { createSimulator, type Simulator } from "../../../simulator/simulator";
import { accounts, password } from "../../../simulator/world";
import { EditedShortcuts } from "./edited_shortcuts";
import { findDevice, findRule } from "./shortcut";
import { shortcuts } from "./shortcuts";

let simulator: Simulator;

// Done once and not in `beforeEach`, since `shortcuts.start()` adds a listener with each call.
userStorageLevels.connect({ devices: devicesManager });
updateAgent.connect({ userStorage: userStorageLevels });
dataHandler.connect({ devices: devicesManager, devicesParser, rules, userStorage, shortcuts });
dataHandler.start();
userStorage.start();
shortcuts.start();

const house = () => simulator.house();
const member = () => house().hub.members[0];
const saves = () => simulator.sent("userStorage/SaveData");
const names = () => shortcuts.getAll().map(({ shortcutName }) => shortcutName);
const stored = () => JSON.parse(member()?.storages[0]?.value ?? "{}").shortcuts;

/**
 * The last second leaves time for a save that the poll brings about, so callers can check
 * `stored()` right afterwards.
 */
async function poll() {
  await vi.advanceTimersByTimeAsync(2000);
  await updateAgent.requestUpdate();
  await vi.advanceTimersByTimeAsync(1000);
}

/**
 * The id needs the parts and order that `createShortcut` uses for Z-Wave devices, because updates
 * look up a record by its whole id.
 */
const ofDevice = (name: string, shortcutPosition?: unknown) => {
  const { PkId, Type, subType, serialNumber } = house().device(name);
  const shortcutId = [PkId, Type, subType, serialNumber].join(".");
  return { shortcutId, shortcutName: name, shortcutType: 2, shortcutPosition, isTap: false };
};
const ofRule = (shortcutId: number, shortcutName: string, shortcutPosition?: unknown) => ({
  shortcutId,
  shortcutName,
  shortcutType: 0,
  shortcutPosition,
  isTap: true,
});

/**
 * Replaces the member's whole storage without a request, so `saves()` doesn't count it.
 */
function store(list: unknown[]) {
  const value = JSON.stringify({ shortcuts: list, lastAccessCodeLength: 4 });
  const appLicationId = runtimeService.getApplicationType();
  Object.assign(member() ?? {}, { storages: [{ appLicationId, isPanelLevel: true, value }] });
}

beforeEach(() => {
  vi.useFakeTimers({ now: new Date("2026-05-04T08:00:00Z") });
  vi.spyOn(console, "log").mockImplementation(() => {});
  simulator = createSimulator();
  vi.stubGlobal("fetch", simulator.fetch);
  endSession();
  dataModel.session.set({ username: accounts.demo.email, password, panelId: 1001 });
  updateAgent.agentModel.set({ polling: true });
  // Vitest runs the returned function after each test. Polling stops while the clock is still the
  // fake one that its timers belong to.
  return () => {
    updateAgent.stopPolling();
    vi.useRealTimers();
  };
});

test("favorites are shown in their stored order, and those that the app can't read stay on the server", async () => {
  // An id that is an object fails `isReadable`, just as the `null` record does. Both must survive
  // a save unchanged, including the unknown key.
  const newer = { shortcutId: { scene: 1 }, newerKey: true };
  // The positions "7" and 7 count as equal, so the stable sort keeps "Good night" before
  // "Heating". The rule with position 2 moves to the front.
  store([
    null,
    ofRule(1, "Good night", "7"),
    newer,
    ofDevice("Heating", 7),
    ofRule(9, "Movement in the hall", 2),
  ]);
  expect(shortcuts.isKnown()).toBe(false);
  await poll();
  expect(names()).toEqual(["Movement in the hall", "Good night", "Heating"]);
  expect(shortcuts.getAll().map(({ shortcutPosition }) => shortcutPosition)).toEqual([1, 2, 3]);
  expect(
    shortcuts.getAll().map((each) => (findRule(each) ?? findDevice(each)) !== undefined),
  ).toEqual([true, true, true]);
  // Sorting and renumbering only affect what is shown. Reading the favorites must not cause a
  // save.
  expect(saves()).toEqual([]);

  shortcuts.removeAndUpdateShortcut(shortcuts.getAll()[0] as never);
  await vi.advanceTimersByTimeAsync(1000);
  // The two remaining favorites are renumbered 1 and 2, and the unreadable records follow them in
  // their stored order.
  expect(stored()).toEqual([ofRule(1, "Good night", 1), ofDevice("Heating", 2), null, newer]);
});

test("a favorite is renamed and removed together with its device, and each change is stored once", async () => {
  store([ofDevice("Garden lights", 1), ofDevice("Heating", 2), ofRule(1, "Old name", 3)]);
  await poll();
  // The first poll replaces "Old name" in the shown list only, without sending anything.
  expect(names()).toEqual(["Garden lights", "Heating", "Good night"]);
  expect(saves()).toEqual([]);

  house().change("Heating", { Name: "Boiler" });
  await poll();
  expect(names()).toEqual(["Garden lights", "Boiler", "Good night"]);
  // A second poll without news must not send the list again, so the count stays at one.
  await poll();
  expect(saves()).toHaveLength(1);

  const { hub } = house();
  hub.devices = hub.devices.filter(({ Name }) => Name !== "Garden lights");
  await poll();
  expect(names()).toEqual(["Boiler", "Good night"]);
  expect(stored().map((each: { shortcutPosition: number }) => each.shortcutPosition)).toEqual([
    1, 2,
  ]);
});

test("a favorite finds its device by the serial number if the stored id now belongs to another device", async () => {
  await poll();
  const keyOf = (name: string) => String(house().device(name).PkId);
  // Swaps only the leading key and keeps type, sub-type and serial number. `findDevice` thus first
  // gets "Garden lights" by key, sees another serial number and searches by type and serial number
  // instead.
  const asGarden = ({ shortcutId, ...rest }: ReturnType<typeof ofDevice>) => ({
    ...rest,
    shortcutId: shortcutId.replace(/^\d+/, keyOf("Garden lights")),
    shortcutPosition: 1,
  });
  const heating = asGarden(ofDevice("Heating"));
  expect(findDevice(heating)?.get("Name")).toBe("Heating");
  // The added digit changes the serial number, the last part of the id, so neither search may
  // return a device.
  expect(findDevice({ ...heating, shortcutId: `${heating.shortcutId}0` })).toBeUndefined();
});

test("if the server refuses a change of the favorites, a toast says so, and the stored list is shown again", async () => {
  const told = vi.fn();
  const { remove } = PubSubService.subscribe("openToast", told);
  store([ofRule(1, "Good night", 1)]);
  await poll();
  // Without `times` the fault hits one request, so the second attempt below succeeds.
  simulator.faults.add({ refuse: 10 }, { on: "SaveData" });
  const both = [...shortcuts.getAll(), ofDevice("Heating") as never];
  shortcuts.store(both);
  expect(names()).toEqual(["Good night", "Heating"]);
  await vi.advanceTimersByTimeAsync(1000);
  expect(names()).toEqual(["Good night"]);
  expect(told).toHaveBeenCalledTimes(1);
  shortcuts.store(both);
  await vi.advanceTimersByTimeAsync(1000);
  expect(stored()).toHaveLength(2);
  remove();
});

test.each([
  ["", () => store([])],
  [
    ", also if what was stored can't be read",
    () => {
      store([]);
      Object.assign(member()?.storages[0] ?? {}, { value: "[]" });
    },
  ],
])("favorites that are added one by one on a slow line are all kept%s", async (_also, prepare) => {
  prepare();
  await poll();
  const added = ["Heating", "Garden lights", "Dining table", "Front door"];
  // A poll and a save take 800 ms each, but a favorite is added every 1000 ms, so late replies can
  // overlap with the next addition.
  for (const on of ["getState", "SaveData"])
    simulator.faults.add({ delay: 800 }, { on, times: 99 });
  for (const [index, name] of added.entries()) {
    // Returns the list from before the change, and after it.
    void updateAgent.requestUpdate();
    shortcuts.store([...shortcuts.getAll(), ofDevice(name) as never]);
    // Checking every 100 ms also catches an old reply that brings back the shorter list for a
    // moment.
    for (let time = 0; time < 10; time += 1) {
      await vi.advanceTimersByTimeAsync(100);
      expect(names()).toEqual(added.slice(0, index + 1));
    }
  }
  await vi.advanceTimersByTimeAsync(5000);
  expect(names()).toEqual(added);
  expect(stored()).toHaveLength(4);
  expect(saves()).toHaveLength(4);
});

test("a favorite that another phone adds right after a change here stays when a device is renamed", async () => {
  store([ofDevice("Heating", 1)]);
  await poll();
  simulator.faults.add({ delay: 500 }, { on: "getState" });
  void updateAgent.requestUpdate();
  shortcuts.store([...shortcuts.getAll(), ofDevice("Garden lights") as never]);
  await vi.advanceTimersByTimeAsync(1000);
  // The third favorite exists only on the server. If the rename sent the app's list without first
  // taking this one in, it would be lost, since a save replaces the whole list.
  store([...stored(), ofDevice("Dining table", 3)]);
  house().change("Heating", { Name: "Boiler" });
  await vi.advanceTimersByTimeAsync(10_000);
  expect(names()).toEqual(["Boiler", "Garden lights", "Dining table"]);
  expect(stored()).toHaveLength(3);
});

test("an alarm doesn't show later because favorites are being saved", async () => {
  await poll();
  simulator.faults.add({ delay: 2500 }, { on: "getState", times: 99 });
  simulator.faults.add({ delay: 1200 }, { on: "SaveData", times: 99 });
  house().alarm("intrusion");
  void updateAgent.requestUpdate();
  // Saves start every 1500 ms while a poll takes 2500 ms. If each save discarded the running poll,
  // the alarm wouldn't be known after these 4500 ms.
  for (const name of ["Heating", "Garden lights", "Dining table"]) {
    shortcuts.store([...shortcuts.getAll(), ofDevice(name) as never]);
    await vi.advanceTimersByTimeAsync(1500);
  }
  expect(pollingRecord.isAlarmed()).toBe(true);
});

test("changes that polls return while the user edits the favorites are merged into the edited list", async () => {
  store([ofRule(1, "Good night", 1), ofDevice("Heating", 2), ofDevice("Garden lights", 3)]);
  await poll();
  const edited = new EditedShortcuts(new View());
  store([ofDevice("Heating", 1), ofRule(1, "Good night", 2), ofDevice("Garden lights", 3)]);
  await poll();
  // Without edits, the draft simply takes over the polled list and stays unchanged.
  expect([edited.list, edited.isChanged]).toEqual([shortcuts.getAll(), false]);
  // From Heating, Good night, Garden lights, the move puts "Good night" first. The added rule
  // lands at index 3 and moves to the front, which leaves "Good night" at index 1 to be removed.
  edited.move(0, 1);
  const rule = rules.get(2);
  if (rule) edited.add(rule);
  edited.move(3, 0);
  edited.remove(edited.list[1] as never);
  const edit = edited.list.map(({ shortcutName }) => shortcutName);
  expect(edit).toEqual([rule?.get("name"), "Heating", "Garden lights"]);

  // "Heating" was stored before and is now gone, so it leaves the edited list. "Good night" isn't
  // new, so the user's removal holds. "Dining table" is new and goes to the end, and the added
  // rule stays because it was never stored.
  store([ofRule(1, "Good night", 1), ofDevice("Garden lights", 2), ofDevice("Dining table", 3)]);
  await poll();
  expect(edited.list.map(({ shortcutName }) => shortcutName)).toEqual([
    rule?.get("name"),
    "Garden lights",
    "Dining table",
  ]);
  expect(edited.isChanged).toBe(true);
  edited.accept();
  await vi.advanceTimersByTimeAsync(1000);
  expect(stored()).toHaveLength(3);
  expect(edited.isChanged).toBe(false);
});

test("if favorites are saved right after a pause, one that another phone has added stays", async () => {
  store([ofDevice("Heating", 1), ofRule(1, "Good night", 2)]);
  await poll();
  const screen = new View();
  const edited = new EditedShortcuts(screen);
  edited.remove(edited.list[0] as never);
  updateAgent.stopPolling();
  store([...stored(), ofDevice("Garden lights", 3)]);
  // Not awaited yet, because `accept` first waits for a poll, and polling only resumes below.
  const saving = edited.accept();
  // The user doesn't wait for the poll.
  screen.remove();
  updateAgent.agentModel.set({ polling: true });
  await poll();
  await saving;
  await vi.advanceTimersByTimeAsync(1000);
  // The removed view no longer passes on changes, so `accept` itself has to merge the polled list.
  // "Heating" stays removed and "Garden lights" is appended.
  expect(stored()).toMatchObject([
    { shortcutName: "Good night" },
    { shortcutName: "Garden lights" },
  ]);
});
