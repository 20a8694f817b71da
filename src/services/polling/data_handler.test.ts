/*
 * Feeds replies to `updateAgent` and checks what `dataHandler` makes of them. Recording receivers
 * and subscriptions write each call and message to `heard`, in order, and `receive` empties that
 * list before each reply. The later tests stub `fetch` instead and look at whether the next poll
 * asks for everything or only for changes. All tests share one handler, which is connected and
 * started once, so a test that swaps a receiver has to put the recording one back.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { PubSubService, type Topic } from "@/base/bus";
import { dataModel } from "@/services/session/data_model";
import type { PollingReply } from "@/wire/polling";
import { dataHandler, type Receivers } from "./data_handler";
import { pollingRecord } from "./polling_record";
import { updateAgent } from "./update_agent";

/**
 * `vi.mock` is moved above the imports, so the function that its factory uses has to be hoisted,
 * too.
 */
const reported = vi.hoisted(() => vi.fn());
vi.mock("@/base/report_error", () => ({ reportError: reported }));

/** Every call to a receiver and every message, in order. */
const heard: unknown[][] = [];

/** A receiver that has every method, and records the calls. */
const receiver = (name: string, own: object = {}) =>
  new Proxy(own, {
    // A method of `own` takes precedence. Any other name yields a function that records its
    // arguments and returns undefined.
    get: (target, method: string) =>
      Reflect.get(target, method) ??
      ((...args: unknown[]) => void heard.push([`${name}.${method}`, ...args])),
  });

/**
 * The order here has no effect on the calls, which follow the handler's own tables.
 * `devicesParser` is connected separately, because the handler uses its result: device 1 becomes
 * "model 1".
 */
const names: (keyof Receivers)[] = [
  "configurations",
  "rules",
  "hubState",
  "devices",
  "users",
  "shortcuts",
  "servicePlan",
  "userStorage",
  "emergencyContacts",
  "serviceMode",
  "externalParties",
  "capabilities",
  "hubSettings",
];
dataHandler.connect({
  ...(Object.fromEntries(names.map((name) => [name, receiver(name)])) as Partial<Receivers>),
  devicesParser: { parseDevices: (records) => records.map(({ PkId }) => `model ${PkId}`) },
});
dataHandler.start();
const topics: Topic[] = [
  "closePopup",
  "DataHandler:pollingUpdated:SystemState",
  "DataHandler:pollingReceived:SystemState",
  "dataHandler:updatedDevices:completed",
];
for (const topic of topics) PubSubService.subscribe(topic, () => heard.push([topic]));
updateAgent.connect({
  userStorage: {
    // Imitates stored user data that is read only after "polling:received". The event makes the
    // handler pass the storage on once more, which is why the first test expects
    // `userStorage.updateData` twice.
    setUserStorageData() {
      pollingRecord.pollingModel.set({ userStorageDataPanelLevel: { lastAccessCodeLength: 4 } });
      updateAgent.trigger("success:getData");
    },
  },
});

const email = "ann@home.example";
const device = (PkId: number) => ({ PkId }) as never;
/**
 * Empties the list in place, since the receivers and subscriptions hold on to this same array.
 */
const receive = (reply: Partial<PollingReply>) => {
  heard.length = 0;
  updateAgent.initPolling({ Response: 0, ...reply });
};
const calls = () => heard.map(([name]) => name);

beforeEach(() => {
  vi.spyOn(console, "log").mockImplementation(() => {});
  reported.mockClear();
});
afterEach(() => updateAgent.stopPolling());

test("a reply with changes is passed on to all receivers, in a fixed order", () => {
  const rule = { Id: 1 } as never;
  receive({
    hasUpdate: true,
    stateDevices: [device(1)],
    deletedDevices: [device(2)],
    users: [{ email: "ann@home.example" } as never],
    rules: [rule],
    deletedRules: [rule],
    panelServiceModeInfo: { isServiceMode: false, serviceModeEndTime: null },
    emergencyContactList: [],
  });
  // The order comes from three tables: `hubState` and `externalParties` first, then what every
  // reply brings, and from `devices` on what only changes bring. The shortcuts are called twice,
  // once for changed and once for deleted items.
  expect(calls()).toEqual([
    "closePopup",
    "hubState.updateData",
    "externalParties.updateData",
    "DataHandler:pollingUpdated:SystemState",
    "servicePlan.updateData",
    "capabilities.updateData",
    "configurations.updateData",
    "hubSettings.updateData",
    "userStorage.updateData",
    "DataHandler:pollingReceived:SystemState",
    "userStorage.updateData",
    "devices.updateData",
    "dataHandler:updatedDevices:completed",
    "users.updateData",
    "rules.updateRules",
    "rules.removeRules",
    "serviceMode.updateServiceMode",
    "shortcuts.updateShortcuts",
    "shortcuts.updateShortcuts",
    "emergencyContacts.updateData",
  ]);
  expect(heard).toContainEqual(["userStorage.updateData", { lastAccessCodeLength: 4 }, undefined]);
  expect(heard).toContainEqual([
    "rules.updateRules",
    [rule],
    { showErrors: false, overwrite: true },
  ]);
  // Rules come before devices, and the devices arrive as parsed models. The false marks an update;
  // the deleted items go out in a second call with true.
  expect(heard).toContainEqual([
    "shortcuts.updateShortcuts",
    [rule, "model 1"],
    false,
    { overwrite: true },
  ]);
  expect(dataHandler.stateDevices).toEqual([device(1)]);
});

test("a reply without changes isn't passed on to the devices, users and rules", () => {
  receive({ hasUpdate: false });
  expect(calls()).toEqual([
    "closePopup",
    "servicePlan.updateData",
    "capabilities.updateData",
    "configurations.updateData",
    "hubSettings.updateData",
    "userStorage.updateData",
    "DataHandler:pollingReceived:SystemState",
  ]);
});

test("an empty list of devices in a full reply removes all devices, a missing list removes none", () => {
  // The list is there, so it counts as whole and is handed over although nothing is in it. The
  // users have no such rule: without changed or deleted users they are skipped.
  receive({ hasUpdate: true, stateDevices: [] });
  expect(heard).toContainEqual(["devices.updateData", [], [], { overwrite: true }]);
  expect(calls()).not.toContain("users.updateData");
  // The server may send null where the type only allows a missing list, hence the cast.
  for (const missing of [undefined, null] as unknown as undefined[]) {
    receive({ hasUpdate: true, stateDevices: missing, rules: missing });
    expect(calls()).not.toContain("devices.updateData");
    expect(calls()).not.toContain("rules.updateRules");
  }
});

test("a null record among the devices or rules is left out, the others are kept", () => {
  receive({ hasUpdate: true, stateDevices: [null as never, device(1)], rules: [null as never] });
  expect(heard).toContainEqual(["devices.updateData", [device(1)], [], { overwrite: true }]);
  // A list that holds nothing but null still counts as present, so the rules are overwritten with
  // an empty list.
  expect(heard).toContainEqual(["rules.updateRules", [], expect.anything()]);
});

// The handler reads the messages before it hands over any changes, so an error there would keep
// the devices, users and rules from getting theirs.
test("a reply with null instead of `userMessages` is passed on all the same", () => {
  receive({ hasUpdate: true, stateDevices: [device(1)], userMessages: null as never });
  expect(calls()).toContain("devices.updateData");
});

test("if a receiver throws, its error is reported, and the others still get their data", () => {
  const failure = new Error("broken");
  const fail = () => {
    throw failure;
  };
  // `hubState` is the first receiver to be called and `devices` comes in a later table, so a call
  // to `devices` shows that the error stopped neither.
  dataHandler.connect({ hubState: { updateData: fail } });
  receive({ hasUpdate: true, stateDevices: [] });
  expect(calls()).toContain("devices.updateData");
  expect(reported).toHaveBeenCalledWith(failure);
  dataHandler.connect({ hubState: receiver("hubState") as never });
});

/** Polls once. Resolves to whether the poll asked for everything, not only for changes. */
async function poll(reply: object = {}): Promise<boolean> {
  let isFull = false;
  vi.stubGlobal("fetch", async (_url: string, { body }: { body: string }) => {
    isFull = !("lastUpdateTime" in JSON.parse(body));
    // With `lastUpdateTime` in the reply, the next poll normally asks only for changes. `reply` is
    // spread last, so `{ stateDevices: undefined }` replaces the default list, and
    // `JSON.stringify` then leaves the key out.
    const changes = { hasUpdate: true, lastUpdateTime: "later", stateDevices: [device(1)] };
    return new Response(JSON.stringify({ Response: 0, ...changes, ...reply }));
  });
  await updateAgent.requestUpdate();
  vi.unstubAllGlobals();
  return isFull;
}

// The first value belongs to the poll after `receive`, whose reply already lacks the data. In the
// first row the replies to polls 1 and 2 lack the devices as well, so polls 2 and 3 are full, and
// the list in the third reply ends this. Missing storage is asked for just once, so there only
// poll 1 is full.
test.each<[string, Partial<PollingReply>, boolean[]]>([
  [
    "if a full reply lacks the devices, each poll asks for everything until a reply contains them",
    { stateDevices: undefined },
    [true, true, true, false],
  ],
  [
    "if a full reply lacks the user's stored data, only the next poll asks for everything again",
    { users: [{ email } as never] },
    [true, false, false, false],
  ],
  [
    "if a full reply lacks the user's record, only the next poll asks for everything again",
    { users: [] },
    [true, false, false, false],
  ],
])("%s", async (_title, lacking, expected) => {
  // Fake time stands still here, so no timer can start a poll between those that the test makes.
  vi.useFakeTimers();
  // Resets the note that the storage was missing, which an earlier test may have left. With it,
  // the handler wouldn't ask again, and the first poll wouldn't be full.
  dataHandler.clearData();
  dataModel.session.set({ username: email });
  receive({ hasUpdate: true, lastUpdateTime: "now", stateDevices: [], ...lacking });
  const asked = [await poll(lacking), await poll(lacking), await poll(), await poll()];
  expect(asked).toEqual(expected);
  dataModel.session.clear();
  vi.useRealTimers();
});

test("if a receiver throws at each reply, only one further poll asks for everything", async () => {
  vi.useFakeTimers();
  const asked: boolean[] = [];
  receive({ hasUpdate: true, lastUpdateTime: "now", stateDevices: [] });
  const updateData = () => {
    throw new Error("broken");
  };
  // Connected after `receive`, so that the full reply is still handed over without an error.
  dataHandler.connect({ devices: { updateData } as never });
  for (let turn = 0; turn < 4; turn++) asked.push(await poll());
  // The first poll asks for changes, and its failure is new, so the second asks for everything.
  // That one fails at the same receiver, which is no longer new, so the last two ask only for
  // changes.
  expect(asked).toEqual([false, true, false, false]);
  dataHandler.connect({ devices: receiver("devices") as never });
  vi.useRealTimers();
});
