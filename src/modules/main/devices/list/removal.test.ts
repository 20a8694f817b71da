/*
 * Runs removal, replacement, unpairing and related Z-Wave processes against a simulated house, and
 * checks which popups the user sees and what the hub is asked to do. A test usually starts a
 * process without awaiting it, advances the fake timers, changes the house, and calls poll so that
 * the app learns of the change. The sets of open popups and messages are shared by all tests and
 * filled by one lasting subscriber, so tests that need a clean start clear them.
 */
import { beforeEach, expect, test, vi } from "vitest";
import { PubSubService } from "@/base/bus";
import { noPopup } from "@/lib/popups";
import { includeZwaveDevice } from "@/modules/main/devices/adding/inclusion";
import { learnDevice } from "@/modules/main/devices/adding/learning";
import { leaveNetwork } from "@/modules/main/devices/settings/controller_network";
import { joinExistingNetwork } from "@/modules/main/devices/settings/network_join";
import { Device } from "@/services/devices/device";
import { devicesManager } from "@/services/devices/devices_manager";
import { hubState } from "@/services/hub/panel_state";
import { appState } from "@/services/navigation/app_state";
import { pollingRecord } from "@/services/polling/polling_record";
import { errorManager } from "@/services/requests/error_manager";
import { pretendPhone } from "@/testing/pretend_phone";
import { findHeld, useSimulatedHouse } from "@/testing/simulated_house";
import { addPowerStrip, addZwave, addZwaveController } from "../../../../../simulator/devices";
import { setAttributes } from "../../../../../simulator/zwave_nodes";
import { canRemove, canReplace } from "./manageable";
import { removeDevice, unpairZwaveDevice } from "./removal";
import { replaceDevice } from "./replacement";
import { outsideAccount } from "./sections";

const phone = pretendPhone();
const house = useSimulatedHouse();
const open = new Set<unknown>();
const messages = new Set<string>();
// Takes the place of the screen: it notes each popup by name and text, and hands the process a way
// to close it. A name therefore stays in the set until the process closes that popup or a test
// clears the set.
PubSubService.subscribe("openPopup", ({ popupName, options, opened }) => {
  const text = options?.modelParams?.message;
  open.add(popupName);
  messages.add(text);
  const close = () => {
    open.delete(popupName);
    messages.delete(text);
  };
  // The callback given to whenGone is dropped, so a process never hears from this subscriber that
  // its popup has gone.
  opened?.({ close, whenGone() {} });
});

/**
 * Brings the state of the house into the app as a poll would. The clone keeps later changes in the
 * simulator out of devicesManager until the next call. The event comes after both sources are up
 * to date, so that whoever reacts to it finds the new data.
 */
async function poll() {
  const { devices } = house.simulator.house().hub;
  devicesManager.updateData(structuredClone(devices), [], { overwrite: true });
  vi.spyOn(pollingRecord, "getUpdatedDevices").mockReturnValue(devices);
  appState.trigger("updatedDevices:completed", []);
  await vi.advanceTimersByTimeAsync(1000);
}

/**
 * Nobody keeps the controller, so this signal can't abort: the user stays on the screen.
 */
const stay = () => new AbortController().signal;

/** Makes the controller report an old removal of a device that the hub didn't know. */
const tellOfStranger = () =>
  setAttributes(house.simulator.house().device("Z-Wave controller"), {
    REMOVED_NON_EXISTING_DEVICE: "True",
  });

// Fills devicesManager from the house before a test looks up its devices.
beforeEach(poll);

test.each([
  ["unpairing", () => unpairZwaveDevice(1001, stay()), undefined],
  ["deleting", () => removeDevice(findHeld("Garden lights"), stay()), "Garden lights"],
])(
  "%s a Z-Wave device goes on until a device is removed, even if the controller repeats an old report",
  async (_, begin, name) => {
    const end = vi.fn();
    void begin().then(end);
    await vi.advanceTimersByTimeAsync(1000);
    // Unpairing compares the report's updateTime with the one noted at its start, so a repeated
    // report doesn't end it. Deleting doesn't look at such reports at all.
    tellOfStranger();
    await poll();
    expect(open.has("message")).toBe(true);
    expect(end).not.toHaveBeenCalled();
    // Without a name, the button belongs to a device that the hub doesn't know, which is enough to
    // end unpairing. Deleting ends because a listed node disappears.
    house.simulator.house().pressButton(name);
    await poll();
    expect(open.has("message")).toBe(false);
    expect(end).toHaveBeenCalledOnce();
  },
);

test("deleting a Z-Wave device goes on if the user presses the button of a device that the hub doesn't know", async () => {
  const end = vi.fn();
  void removeDevice(findHeld("Garden lights"), stay()).then(end);
  await vi.advanceTimersByTimeAsync(1000);
  // This report is a new one, yet removeDevice passes no check for unknown devices, so only the
  // loss of a listed node could end the wait.
  house.simulator.house().pressButton();
  await poll();
  expect(open.has("message")).toBe(true);
  expect(end).not.toHaveBeenCalled();
});

test.each<[string, (screen: AbortController) => void]>([
  ["list", (screen) => screen.abort()],
  ["app", () => phone.pause()],
])("a refused removal is told even if the user has left the %s before", async (_place, leave) => {
  for (const name of ["Dana's tag", "Garage"]) {
    // Says yes to the question that comes before the removal of a repeater. The tag needs no such
    // answer.
    const { remove } = PubSubService.subscribe("openPopup", ({ acceptCb }) => acceptCb?.());
    house.simulator.house().arm(2);
    // Holds back the hub's answer, so that the user leaves while the request is still under way.
    // The process then ends as "left", and runRemoval has to wait for the late answer to find the
    // refusal.
    const release = house.simulator.faults.hold("RemoveDevice");
    const screen = new AbortController();
    void removeDevice(findHeld(name), screen.signal);
    await vi.advanceTimersByTimeAsync(1000);
    leave(screen);
    remove();
    expect(open.has("message")).toBe(false);
    release();
    await vi.advanceTimersByTimeAsync(1000);
    expect(open.has("message")).toBe(true);
    // The next round expects no message before the release, so the one from this round must go.
    open.clear();
  }
});

/** Begins to replace a Z-Wave device, and answers "OK" to the question before. */
async function beginReplacement() {
  // Accepts only the first question. The popups that follow stay open, as they would while the
  // user looks for the button.
  const { remove } = PubSubService.subscribe("openPopup", ({ popupName, acceptCb }) => {
    if (popupName === "replaceZwavePopup") acceptCb?.();
  });
  void replaceDevice(findHeld("Garden lights"), stay());
  await vi.advanceTimersByTimeAsync(1000);
  remove();
}

test("a new attempt to replace a device isn't disturbed by the end of an earlier one", async () => {
  await beginReplacement();
  house.simulator.house().pressButton();
  await poll();
  expect(open.has("zwaveDevicePopup")).toBe(true);
  // The first attempt is now about 100 of its 180 seconds into the search for the new device.
  // After the second wait it would be past 200 seconds, so its time would have run out if the new
  // attempt hadn't aborted it. The second attempt has waited only about 101 seconds by then.
  await vi.advanceTimersByTimeAsync(100_000);
  await beginReplacement();
  await vi.advanceTimersByTimeAsync(100_000);
  // The exact set shows that the first attempt's popup has closed and that no failure message has
  // appeared. The question's own popup remains because nothing here closes it.
  expect(open).toEqual(new Set(["replaceZwavePopup", "RemoveZwavePopup"]));
});

test("a message says that the hub refuses to replace a device, even if it has agreed to the first step", async () => {
  open.clear();
  await beginReplacement();
  house.simulator.house().pressButton();
  // Arming comes after the button but before the poll: the first step has succeeded, and the
  // request to add the new device is the one refused.
  house.simulator.house().arm(2);
  await poll();
  expect(open.has("message")).toBe(true);
  open.clear();
  // The house is still armed, so this time the first step itself is refused.
  await beginReplacement();
  expect(open.has("message")).toBe(true);
});

test.each([
  [
    "remove a device while it is armed",
    () => removeDevice(findHeld("Garden lights"), stay()),
    45,
    expect.stringMatching(/^Disarm .* and try again/),
  ],
  [
    "replace a device while it is armed",
    beginReplacement,
    45,
    "Device not added successfully. Disarm the system and add the device again.",
  ],
  [
    "add a device since it is full",
    () => learnDevice("Siren", {}, () => {}, stay()),
    12,
    "Additional devices of this type cannot be added (system limit)",
  ],
])(
  "if the hub reports later that it can't %s, one message says so",
  async (_what, begin, commandCode, message) => {
    void begin();
    await vi.advanceTimersByTimeAsync(1000);
    // Drops the texts of popups opened at the start, so that only what the later report causes is
    // compared.
    messages.clear();
    const { learning, messages: answers } = house.simulator.house().hub;
    // The report must carry the id of the command just sent. It is taken from the hub's learning
    // process if there is one, otherwise from its newest message.
    const { commandId = "" } = learning ?? answers.at(-1) ?? {};
    errorManager.setUserMessages([{ commandId, commandCode }]);
    // An empty list follows, as when the hub has nothing more to report. It must neither take the
    // message away nor add another.
    errorManager.setUserMessages([]);
    await vi.advanceTimersByTimeAsync(1000);
    expect([...messages]).toEqual([message]);
  },
);

test("neither outlets nor the controllers of the hub and its extenders can be removed", async () => {
  const { hub } = house.simulator.house();
  const PanelId = 10_000_559;
  // canReplace demands a supervision fault. With it on both, the outlet "Strip-1" is turned down
  // below for being an endpoint and not for still answering.
  const at = { PanelId, hasSupervisionFault: true };
  addPowerStrip(hub, "Strip");
  for (const name of ["Strip", "Strip-1"]) house.simulator.house().change(name, at);
  Object.assign(addZwaveController(hub), { PanelId, Name: "Own controller" });
  const controller = { GENERIC_DEVICE_TYPE: "GENERIC_TYPE_STATIC_CONTROLLER" };
  // Id 5 keeps this controller clear of the rule for Id 1 in canRemove. It shows that being a
  // controller doesn't by itself prevent removal.
  addZwave(hub, "Other controller", 2, "BASIC", controller, { Id: 5 });
  await poll();
  const removable = (name: string) => canRemove(findHeld(name));
  expect(["Strip", "Other controller"].map(removable)).toEqual([true, true]);
  expect(["Strip-1", "Own controller", "Z-Wave controller"].map(removable)).toEqual([
    false,
    false,
    false,
  ]);
  // canReplace also refuses while the panel is offline, so this leaves the endpoint check to
  // decide.
  hubState.set({ IsPanelOffline: false });
  expect(["Strip", "Strip-1"].map((name) => canReplace(findHeld(name)))).toEqual([true, false]);
});

test("after the user has stopped unpairing, pressing a device's button doesn't remove the device", async () => {
  const screen = new AbortController();
  void unpairZwaveDevice(1001, screen.signal);
  await vi.advanceTimersByTimeAsync(1000);
  screen.abort();
  // Gives the command that stops the removal time to reach the hub.
  await vi.advanceTimersByTimeAsync(1000);
  // The error shows that the hub itself has stopped waiting. If only the app had stopped, the hub
  // would still remove whichever device had its button pressed next.
  expect(() => house.simulator.house().pressButton("Garden lights")).toThrow("not waiting");
});

test.each<[process: string, begin: () => Promise<void>]>([
  ["remove an extender", () => removeDevice(findHeld("Garage"), stay())],
  [
    "disconnect the cloud thermostats",
    () => removeDevice(new Device({ Type: outsideAccount }), stay()),
  ],
  ["replace a Z-Wave device", () => replaceDevice(findHeld("Garden lights"), stay())],
  ["add a Z-Wave device", () => includeZwaveDevice(1001, () => {}, stay())],
  ["leave its Z-Wave network", () => leaveNetwork(stay())],
  ["join another Z-Wave network", () => joinExistingNetwork(stay())],
])('if the user answers "Cancel", the hub isn\'t told to %s', async (_process, begin) => {
  // Answers each popup with noPopup in place of an open one, which stands for "Cancel" here.
  const { remove } = PubSubService.subscribe("openPopup", ({ opened }) => opened?.(noPopup));
  void begin();
  await vi.advanceTimersByTimeAsync(1000);
  remove();
  // No request of any kind may have gone out, not just the command in question.
  expect(house.simulator.requests).toEqual([]);
});

test.each([
  ["joins another", joinExistingNetwork, "DongleInclusionGeneralError"],
  ["leaves its", leaveNetwork, "DongleExclusionError"],
])(
  "while the hub %s Z-Wave network, what an extender's controller reports doesn't count",
  async (_what, begin, NETWORK_JOIN_STATUS) => {
    const { hub } = house.simulator.house();
    const other = Object.assign(addZwaveController(hub), { PanelId: 10_000_559 });
    // The extender's controller reports a failure from the outset, which would end the process if
    // it were taken for the hub's own.
    setAttributes(other, { NETWORK_JOIN_STATUS });
    // Changes which controller is met first, so that code relying on the order of the list would
    // read the wrong one.
    hub.devices.reverse();
    const { remove } = PubSubService.subscribe("openPopup", ({ acceptCb }) => acceptCb?.());
    const end = vi.fn();
    void begin(stay()).then(end);
    await vi.advanceTimersByTimeAsync(1000);
    remove();
    await poll();
    // The process has really begun, so the missing end below isn't due to a request that was never
    // sent.
    expect(house.simulator.sent("ManageControllerProcess")).toHaveLength(1);
    expect(end).not.toHaveBeenCalled();
  },
);
