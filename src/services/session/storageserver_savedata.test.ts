/*
 * Checks how the user's stored data travels between the app and a simulated server: settings,
 * favorites and PIN digests go out as saves and come back with polls. The services are module
 * singletons wired once, so `beforeEach` ends the previous session and gives each test a new
 * simulator behind `fetch`. A test typically prepares the server's storage, hands in a first poll
 * with `logIn`, changes something, lets the fake clock run with `settle`, and then compares the
 * requests sent, the server's copy and the levels on show. Saves made before `logIn` are queued,
 * so the order of these calls is often what a test is about.
 */
import Backbone from "backbone";
import { beforeEach, expect, test, vi } from "vitest";
import { digestPincode } from "@/lib/pincode_digest";
import { runtimeService } from "@/services/phone/runtime_service";
import { dataHandler } from "@/services/polling/data_handler";
import { pollingRecord } from "@/services/polling/polling_record";
import { updateAgent } from "@/services/polling/update_agent";
import type { PollingReply } from "@/wire/polling";
import type { ShortcutRecord } from "@/wire/storage";
import type { Fault } from "../../../simulator/faults";
import { createSimulator, type Simulator } from "../../../simulator/simulator";
import { accounts, password } from "../../../simulator/world";
import { dataModel } from "./data_model";
import { endHub, endSession } from "./lifetime";
import { pincodeService } from "./pincode_service";
import { userStorage } from "./storageserver_savedata";
import { userStorageLevels } from "./user_storage_levels";

const applicationId = runtimeService.getApplicationType();
const { email } = accounts.demo;
const refusal: Fault = { refuse: 3 };
const late: Fault = { delay: 100 };
/**
 * The server stores the value, but the app gets an error instead of the confirmation. Only a later
 * poll can tell it that the save worked.
 */
const lostLate: Fault = { delay: 200, status: 500 };

/**
 * Records the digests that polls pass to the lock, without running the real PIN service.
 */
const pincode = {
  setPinCodeFromServer: vi.fn(async (_digest?: string) => {}),
};
const devices = new Backbone.Collection<Backbone.Model>();
userStorageLevels.connect({ devices });
updateAgent.connect({ userStorage: userStorageLevels });
dataHandler.connect({ userStorage });
// Wired once for all tests, because `userStorage.start` adds listeners and a second call would
// make each poll be handled twice.
dataHandler.start();
userStorage.start();

let simulator: Simulator;

beforeEach(() => {
  vi.useFakeTimers();
  vi.spyOn(console, "log").mockImplementation(() => {});
  simulator = createSimulator();
  vi.stubGlobal("fetch", simulator.fetch);
  // Empties the queue of saves that an earlier test may have left, which would otherwise be sent
  // at this test's first poll.
  endSession();
  dataModel.session.set({ username: email, password, panelId: 1001 });
  vi.clearAllMocks();
  // `connect` merges, so this replaces only the PIN service and keeps `devices`. It is repeated
  // for each test because one of them connects the real service.
  userStorageLevels.connect({ pincode });
  // Vitest runs the returned function after the test. Polling is stopped while the fake timers it
  // was started with are still installed.
  return () => {
    updateAgent.stopPolling();
    vi.useRealTimers();
  };
});

/** Sets what the server has stored for the demo user and this hub. */
function store(level: object) {
  const [member] = simulator.house().hub.members;
  const value = JSON.stringify(level);
  // Replaces the member's whole storage with one entry. The spelling `appLicationId` matters,
  // since `readLevel` looks for that key.
  if (member) member.storages = [{ appLicationId: applicationId, isPanelLevel: true, value }];
}

const stored = () => {
  const [member] = simulator.house().hub.members;
  return JSON.parse(member?.storages[0]?.value ?? "{}");
};

function logIn() {
  const body = { userName: email, password, panelId: 1001 };
  // Passes the reply in directly rather than through `fetch`, so the levels are known and queued
  // saves have started when this returns.
  updateAgent.initPolling(simulator.handle("systemstatus/getState", body) as PollingReply);
}

const shortcuts = (...ids: string[]) =>
  ids.map((shortcutId) => ({ shortcutId })) as ShortcutRecord[];
/**
 * Includes refused requests, so its length counts attempts, not successes.
 */
const saves = () => simulator.sent("userStorage/SaveData");
/**
 * Longer than the longest delay used here, 500 ms, and lets pending promises run between timers.
 */
const settle = () => vi.advanceTimersByTimeAsync(1000);

test("a setting saved before the first poll is sent after that poll, without changing other stored settings", async () => {
  store({ shortcuts: [{ shortcutId: "7" }], newerKey: true });
  userStorage.setLastAccessCodeLength(4);
  await settle();
  // The hub's level is still undefined, so the save waits: sending it now would replace the stored
  // level with this one setting.
  expect(saves()).toEqual([]);
  logIn();
  await settle();
  expect(stored()).toEqual({
    shortcuts: [{ shortcutId: "7" }],
    newerKey: true,
    lastAccessCodeLength: 4,
  });
  expect(saves()).toEqual([expect.objectContaining({ userName: email, panelId: 1001 })]);
  // The change is merged into the polling result too, so readers see it without another poll.
  expect(pollingRecord.getLastAccessCodeLength()).toBe(4);
});

test("a setting saved before the first poll is never sent if the user logs out before that poll", async () => {
  userStorage.setLastAccessCodeLength(4);
  endSession();
  dataModel.session.set({ username: email, password, panelId: 1001 });
  logIn();
  await settle();
  expect(saves()).toEqual([]);
});

test("favorites are sent only if they differ from those on the server", async () => {
  store({ shortcuts: [{ shortcutId: "1" }] });
  logIn();
  // Dropped without a request, since its text equals that of the level on show.
  userStorage.sendShortcuts(shortcuts("1"));
  await settle();
  expect(saves()).toHaveLength(0);

  simulator.faults.add(refusal, { on: "SaveData" });
  // The fault hits only the first save. That one is undone, so the second attempt differs from the
  // level again and is sent; the third equals the level on show and isn't. This makes two
  // requests.
  for (const _attempt of ["refused", "stored", "known"]) {
    userStorage.sendShortcuts(shortcuts("1", "2"));
    await settle();
  }
  expect(saves()).toHaveLength(2);
  expect(stored().shortcuts).toEqual([{ shortcutId: "1" }, { shortcutId: "2" }]);

  userStorage.sendShortcuts(shortcuts("1"));
  // Compared with the level on show, which already has the pending change to "1". Compared with
  // the server's last known favorites it would seem unchanged and be dropped, leaving only "1"
  // stored.
  userStorage.sendShortcuts(shortcuts("1", "2"));
  await settle();
  expect(stored().shortcuts).toHaveLength(2);
});

// The last column is the shortcut expected on the server and on show, where "1" was stored before,
// "2" is the first change and "3" the second. In the second row the refusal arrives while the
// first save is still pending, so the app must fall back to "2" and not to "1".
test.each<[title: string, first: Fault, second: Fault, valid: string]>([
  ["both are refused, the old ones are", refusal, refusal, "1"],
  ["the second is refused before the first is saved, the first are", late, refusal, "2"],
  ["both are saved and the first answer is late, the second are", late, {}, "3"],
  ["both are saved and the last answer gets lost, the second are", late, lostLate, "3"],
])("after two changes of the favorites of which %s valid", async (_title, first, second, valid) => {
  store({ shortcuts: shortcuts("1") });
  logIn();
  // The faults are used up in the order of the saves, one each.
  for (const fault of [first, second]) simulator.faults.add(fault, { on: "SaveData" });
  userStorage.sendShortcuts(shortcuts("2"));
  userStorage.sendShortcuts(shortcuts("3"));
  // Polls while delayed answers are outstanding, so the result may not match what the app shows at
  // that moment.
  await updateAgent.requestUpdate();
  await settle();
  expect(stored()).toEqual({ shortcuts: shortcuts(valid) });
  expect(pollingRecord.getUserStorageDataPanelLevel()).toEqual(stored());
});

test("a check of the session that was sent before a change doesn't bring the old favorites back", async () => {
  store({ shortcuts: shortcuts("1") });
  logIn();
  updateAgent.stopPolling();
  // Taken before the change but handed in after it was saved, so it still holds only "1". An
  // accepted change stays merged over the polled level until a poll sent after the server's answer
  // returns.
  const check = simulator.handle("systemstatus/getState", { userName: email, password });
  userStorage.sendShortcuts(shortcuts("1", "2"));
  await settle();
  updateAgent.initPolling(check as PollingReply);
  expect(pollingRecord.getUserStorageDataPanelLevel()).toEqual({ shortcuts: shortcuts("1", "2") });
});

test.each([
  ["new PINs", "0000", ["1111", "2222", "3333"]],
  ["the default PIN and new ones", undefined, ["5860", "2222", "3333"]],
])(
  "whatever becomes of %s, the PIN that the server has in the end opens the app",
  { timeout: 0 },
  async (_what, before, pins) => {
    // The real service both sends the PINs and receives the polled digests, so its `storedPincode`
    // can be compared with the server's.
    userStorageLevels.connect({ pincode: pincodeService });
    const fates: Fault[] = [{}, refusal, { status: 500 }];
    const delays = [100, 300, 500];
    // Three saves with three fates each give 27 combinations, times the 6 orders of their answers.
    for (let run = 0; run < 27 * 6; run += 1) {
      endSession();
      dataModel.session.set({ username: email, password, panelId: 1001 });
      const value = before ? JSON.stringify({ pincode: await digestPincode(before) }) : "";
      simulator.account(email).storages = [
        { appLicationId: applicationId, isPanelLevel: false, value },
      ];
      logIn();
      // Every order of the answers.
      const order = [run % 3, (run + 1 + (run % 2)) % 3, (run + 2 - (run % 2)) % 3];
      for (const [index, pin] of pins.entries()) {
        // Reads `run / 6` as a number in base 3, one digit for each save. Run 50 gives 8, so the
        // fates are 2, 2, 0: two errors, then a success. Its order is [2, 0, 1], so the answers
        // take 500, 100 and 300 ms.
        const fate = fates[Math.floor(run / 6 / 3 ** index) % 3];
        simulator.faults.add({ ...fate, delay: delays[order[index] ?? 0] }, { on: "SaveData" });
        await pincodeService.setPincode(pin, pin === "5860");
        if (index > 0) continue;
        // This poll returns after the next changes, and knows only the first one.
        simulator.faults.add({ delay: 200 }, { on: "getState" });
        void updateAgent.requestUpdate();
      }
      await settle();
      const [entry] = simulator.account(email).storages;
      // The default PIN stays even if it is refused, since the user has been told it.
      const { pincode: valid = await digestPincode("5860") } = JSON.parse(entry?.value || "{}");
      // The run number in the message is enough to work out the failing fates and order.
      expect(pincodeService.storedPincode, `run ${run}`).toBe(valid);
    }
  },
);

test("a PIN is saved for all hubs of the account that is passed to `sendPinCode`", async () => {
  const whenReplied = vi.fn();
  // The upper-case address still counts as the logged-in user, because the names are compared with
  // `sameText`. The request keeps the spelling that was passed.
  userStorage.sendPinCode("new digest", email.toUpperCase(), password, whenReplied);
  logIn();
  await settle();
  // Has no `panelId`, which is added only for the hub's level.
  expect(saves()).toEqual([
    { applicationId, userName: email.toUpperCase(), password, value: '{"pincode":"new digest"}' },
  ]);
  expect(whenReplied).toHaveBeenCalledTimes(1);

  userStorage.sendPinCode("newer digest");
  await settle();
  expect(saves()[1]).toMatchObject({ userName: email });
});

test("a PIN that the user chose before a hub switch is still sent, and the default PIN doesn't replace it", async () => {
  simulator.account(email).storages = [];
  userStorage.sendPinCode("wanted");
  userStorage.setLastAccessCodeLength(4);
  // Drops the queued code length, which belongs to the hub, but keeps the queued PIN, which
  // belongs to the account. Hence the single save below.
  endHub();
  logIn();
  await settle();
  expect(saves()).toMatchObject([{ value: '{"pincode":"wanted"}' }]);

  endHub();
  // Queued until the poll returns the level. That already has a `pincode`, so this save gives way
  // and is discarded.
  userStorage.sendFirstPinCode("default");
  logIn();
  await settle();
  expect(saves()).toHaveLength(1);
});

test("a PIN that was set for another account isn't saved for the logged-in user", async () => {
  // The account is checked only when the queue runs after the poll, not at this call.
  userStorage.sendPinCode("digest", accounts.partner.email, "wrong");
  logIn();
  await settle();
  expect(saves()).toEqual([]);
});

test("a favorite still belongs to its device after the device was removed and added again", () => {
  const door = simulator.house().device("Front door");
  // Builds a shortcut's id: the device's key comes first, its type second and its serial number
  // last. Only the key may change when a device is added again.
  const id = (key: number, { Type, serialNumber } = door) => `${key}.${Type}.x.${serialNumber}`;
  // Known only from the `devices` collection and not from the reply, so it tests the fallback
  // search.
  const gone = { Type: 116, serialNumber: "Z1" };
  devices.reset([{ PkId: 77, ...gone }]);
  // The first two ids get the new keys, from the reply and from the collection. The others stay as
  // they are: "1.2" has no serial number, 5 isn't text, and the last matches no device.
  const ids = [
    id(1),
    id(1, gone as never),
    "1.2",
    5,
    id(1, { Type: 9, serialNumber: "?" } as never),
  ];
  store({ shortcuts: ids.map((shortcutId) => ({ shortcutId })) });
  logIn();
  expect(
    pollingRecord.getUserStorageDataPanelLevel()?.shortcuts?.map(({ shortcutId }) => shortcutId),
  ).toEqual([id(door.PkId), id(77, gone as never), ...ids.slice(2)]);
});

test("the app's lock uses the PIN stored on the server, and keeps it if a reply lacks the stored data", async () => {
  const [entry] = accounts.demo.storages;
  const { pincode: digest } = JSON.parse(entry?.value ?? "{}");
  logIn();
  simulator.account(email).storages = [];
  logIn();
  // An empty storage list means that the account has no PIN, which is passed on as `undefined`.
  expect(pincode.setPinCodeFromServer.mock.calls).toEqual([[digest], [undefined]]);

  // A reply with changes of a user may lack the storage.
  const [user] = pollingRecord.getUpdatedUsers();
  pollingRecord.pollingModel.set({
    overwrite: false,
    users: [{ ...user, userStorages: undefined } as never],
  });
  // Without `userStorages` the method returns early, so the lock isn't told that there is no PIN.
  userStorageLevels.setUserStorageData();
  expect(pincode.setPinCodeFromServer).toHaveBeenCalledTimes(2);
});

test.each(["appLicationId", "isPanelLevel", "value"])(
  "the default PIN doesn't replace a stored PIN whose entry lacks `%s`",
  async (omit) => {
    simulator.faults.add({ omit }, { on: "getState" });
    logIn();
    userStorage.sendFirstPinCode("default");
    await settle();
    // An incomplete entry makes the level `null`, meaning unreadable rather than empty. The lock
    // is then left alone and the default PIN stays queued.
    expect(pincode.setPinCodeFromServer).not.toHaveBeenCalled();
    expect(saves()).toEqual([]);
  },
);

/** Sets the text that the server has stored for a level, valid or not. */
function storeText(isPanelLevel: boolean, value: string) {
  const entry = { appLicationId: applicationId, isPanelLevel, value };
  const [member] = simulator.house().hub.members;
  if (isPanelLevel && member) member.storages = [entry];
  else simulator.account(email).storages = [entry];
}

test.each<[string, () => void]>([
  ["the stored favorites can't be read", () => storeText(true, '{"shortcuts":7}')],
  [
    "a reply lacks the stored favorites",
    () => simulator.faults.add({ omit: "userStorages" }, { on: "getState" }),
  ],
])("if %s, saving a setting doesn't overwrite them", async (_how, prepare) => {
  store({ shortcuts: shortcuts("1") });
  // Read before `prepare`, which may overwrite the stored text.
  const before = stored();
  prepare();
  logIn();
  userStorage.setLastAccessCodeLength(4);
  // Only `true` counts as the user's wish here. With `false` the save waits even if the level
  // can't be read.
  userStorage.setSkipInstallationToolAttentionMessage(false);
  await settle();
  expect(saves()).toEqual([]);

  store(before);
  logIn();
  await settle();
  // Both queued saves run after the readable reply. The second request contains the first change
  // as well, so neither setting is lost.
  expect(stored()).toEqual({
    ...before,
    lastAccessCodeLength: 4,
    skipInstallationToolAttentionMessage: false,
  });
});

test("stored data that can't be read is replaced when the user chooses a PIN or favorites", async () => {
  storeText(false, '{"pincode":"secret');
  // Valid JSON, but a level must be an object and not an array, so it counts as unreadable.
  storeText(true, "[]");
  logIn();
  expect(pincode.setPinCodeFromServer).not.toHaveBeenCalled();
  expect(JSON.stringify(vi.mocked(console.log).mock.calls)).not.toContain("secret");
  userStorage.sendFirstPinCode("default");
  userStorage.sendPinCode("chosen");
  userStorage.sendShortcuts(shortcuts("1"));
  await settle();
  // Wishes start from an empty level if the stored one can't be read, so each request holds just
  // the new value. The default PIN isn't a wish and is missing here.
  expect(saves().map(({ value }) => value)).toEqual([
    '{"pincode":"chosen"}',
    '{"shortcuts":[{"shortcutId":"1"}]}',
  ]);

  // The default PIN was queued until the account's PIN was known. Now it is dropped.
  logIn();
  await settle();
  expect(pincode.setPinCodeFromServer).toHaveBeenLastCalledWith("chosen");
  expect(saves()).toHaveLength(2);
});

test("a reply without the user's own record doesn't change the user's stored data", () => {
  const read = vi.fn();
  updateAgent.on("success:getData", read);
  logIn();
  const before = pollingRecord.getUserStorageDataPanelLevel();
  updateAgent.initPolling({ Response: 0, hasUpdate: true, users: [] });
  // `toBe` checks that it is the same object: the level wasn't even read again, and
  // `success:getData` was triggered only by `logIn`.
  expect(pollingRecord.getUserStorageDataPanelLevel()).toBe(before);
  expect(read).toHaveBeenCalledTimes(1);
});
