/*
 * Plays moves of a device to an extender against a simulated house with a fake clock. A typical
 * test starts the move without awaiting it, polls so that the app sees the removal, wakes the
 * device at its new place and polls again. It then checks the requests sent, the address and the
 * messages. The abort controller stands for the screen: aborting it means that the user has left.
 * Faults make single requests fail, be refused or wait.
 */
import { beforeEach, expect, test, vi } from "vitest";
import { popups } from "@/popups";
import { devicesManager } from "@/services/devices/devices_manager";
import { appState } from "@/services/navigation/app_state";
import { updateAgent } from "@/services/polling/update_agent";
import { popupManager } from "@/services/popups/popup_manager";
import { endHub } from "@/services/session/lifetime";
import { findHeld, useSimulatedHouse } from "@/testing/simulated_house";
import type { DeviceRecord } from "@/wire/devices";
import { moveDevice } from "./move";

const house = useSimulatedHouse();
/**
 * "Garage" is the extender that the tests move devices to.
 */
const repeaterId = () => findHeld("Garage").get("panelState")?.PanelId ?? 0;
const wait = (milliseconds: number) => vi.advanceTimersByTimeAsync(milliseconds);

let screen: AbortController;
popupManager.start(popups);

/** Closes one message after the other, and returns their titles. */
function read(): string[] {
  // Takes the last message in the stack, so the titles come from the end of the stack to its
  // start. Closing has to remove the message, or the recursion wouldn't end.
  const message = popupManager.popupStack.findLast(({ rank }) => rank !== "other");
  if (!message) return [];
  message.view?.find(".js-cancel")?.click();
  return [message.options.modelParams.title, ...read()];
}

beforeEach(async () => {
  endHub();
  screen = new AbortController();
  // The move has to start below "#controls/", because an interruption leads to "#controls" only
  // from there.
  location.hash = "#controls/connectToPanel/1";
  await house.takeDevices();
});

async function poll(): Promise<void> {
  const { devices } = house.simulator.house().hub;
  const isGone = ({ id }: { id: unknown }) => !devices.some(({ PkId }) => PkId === id);
  // Devices that the hub no longer has are dropped first. Their absence is how a move learns that
  // the removal succeeded.
  devicesManager.remove(devicesManager.filter(isGone));
  await house.takeDevices();
  appState.trigger("updatedDevices:completed", []);
  await wait(1000);
}

test("a device is still moved to an extender if the answer to its removal from the hub is lost", async () => {
  house.simulator.faults.add({ status: 500 }, { on: "RemoveDevice" });
  void moveDevice(findHeld("Siren"), repeaterId(), screen.signal);
  // One second more than the 30 seconds allowed for the removal, so the move has already reported
  // the timeout.
  await wait(31_000);
  expect(read()).toEqual(["No Connection", "Error"]);
  // Adding has to wait for proof of the removal. The poll below delivers it, and the late success
  // continues the move.
  expect(house.simulator.sent("AddDevice")).toEqual([]);
  await poll();
  expect(house.simulator.sent("AddDevice")).toMatchObject([
    { panelId: repeaterId(), deviceType: 24 },
  ]);
  // Stands for the user switching the device on, which the extender waits for.
  house.simulator.house().wakeNewDevice();
  await poll();
  expect(findHeld("Siren").get("PanelId")).toBe(repeaterId());
  expect(location.hash).toBe(`#controls/device/${findHeld("Siren").id}`);
  expect(read()).toEqual(["Siren"]);
});

test("if a device can't be given its name back after a move to an extender, its page opens with a message", async () => {
  // This setting is sent with the request to add the device, unlike the name, which follows after
  // the learning.
  const additionalData = '{"isNormallyOpen":true}';
  house.simulator.house().add("transmitter", "Gate", { additionalData });
  await house.takeDevices();
  void moveDevice(findHeld("Gate"), repeaterId(), screen.signal);
  await wait(1000);
  await poll();
  expect(house.simulator.sent("AddDevice")).toMatchObject([{ isNormallyOpen: true }]);
  house.simulator.house().wakeNewDevice();
  house.simulator.faults.add({ refuse: 88 }, { on: "RenameDevice" });
  await poll();
  // The new device is found under the name it got when it was added, since renaming was refused.
  expect(location.hash).toBe(`#controls/device/${findHeld("New transmitter").id}`);
  expect(read()).toEqual(["Failed to change device"]);
});

test("an outdoor tag reader keeps its doorbell setting when it is moved to an extender", async () => {
  // Set only on the app's model. The move copies the model at its start and restores the settings
  // from that copy.
  findHeld("TagReader-1").set({ isOutdoorMode: true, doorBellEnabled: true });
  void moveDevice(findHeld("TagReader-1"), repeaterId(), screen.signal);
  await wait(1000);
  await poll();
  house.simulator.house().wakeNewDevice();
  // The name is restored last, so losing this answer doesn't keep the doorbell setting from being
  // sent.
  house.simulator.faults.add({ status: 500 }, { on: "RenameDevice" });
  await poll();
  const asWas = { isOutdoorMode: true, doorBellEnabled: true };
  expect(house.simulator.sent("ModifyTagReader")).toMatchObject([asWas]);
  expect(read()).toEqual(["Failed to change device"]);
});

type Kind = "motion" | "tagReader" | "transmitter";

// Each row names the request that restores the settings of its kind of device, so that the test
// can hold back the answer.
test.each<[kind: Kind, request: string, settings: Partial<DeviceRecord>]>([
  ["motion", "ModifyDevice", { petImmune: true }],
  ["tagReader", "ModifyTagReader", { isOutdoorMode: true, doorBellEnabled: true }],
  ["transmitter", "UpdateDeviceAdditionalData", { additionalData: '{"isNormallyOpen":true}' }],
])(
  "the app knows the restored settings of a moved %s before the hub reports them",
  async (kind, request, settings) => {
    house.simulator.house().add(kind, "Moved", settings);
    await house.takeDevices();
    void moveDevice(findHeld("Moved"), repeaterId(), screen.signal);
    await wait(1000);
    await poll();
    house.simulator.house().wakeNewDevice();
    // The hub's devices before anything is restored. Taken again later, they act as a report that
    // is out of date.
    const learned = structuredClone(house.simulator.house().hub.devices);
    const answer = house.simulator.faults.hold(request);
    const lastAnswer = house.simulator.faults.hold("RenameDevice");
    await poll();
    // Clones on each call, so that changes to the app's models can't alter the saved report.
    const takeOldReport = () =>
      devicesManager.updateData(structuredClone(learned), [], { overwrite: true });
    // The old report comes once before the settings are accepted and once before the name is. The
    // restored values survive only because the move sets them after the last answer.
    takeOldReport();
    answer();
    await wait(1000);
    takeOldReport();
    lastAnswer();
    await wait(1000);
    expect(findHeld("Moved").attributes).toMatchObject(settings);
    // The title depends on the kind of device, so only the number of messages is checked.
    expect(read()).toHaveLength(1);
  },
);

test("if a device loses a setting when it is moved to an extender, a message reports a failure, not a success", async () => {
  findHeld("Living room").set({ petImmune: true });
  void moveDevice(findHeld("Living room"), repeaterId(), screen.signal);
  await wait(1000);
  await poll();
  house.simulator.house().wakeNewDevice();
  house.simulator.faults.add({ refuse: 4711 }, { on: "ModifyDevice" });
  await poll();
  // A refused setting doesn't stop the renaming, so the device at least gets its name back.
  expect(house.simulator.sent("RenameDevice")).toMatchObject([{ newName: "Living room" }]);
  // The app takes over restored values only if the hub accepted them. Otherwise it would show a
  // setting that the device doesn't have.
  expect(findHeld("Living room").get("petImmune")).toBe(false);
  expect(read()).toEqual(["Failed to change device"]);
});

test('if the user leaves while a device is moved to an extender, a single message says "Move interrupted"', async () => {
  void moveDevice(findHeld("Siren"), repeaterId(), screen.signal);
  await wait(1000);
  await poll();
  screen.abort();
  await wait(1000);
  expect(read()).toEqual(["Move interrupted"]);
  expect(location.hash).toBe("#controls");
  // Leaving also ends the extender's wait for the device.
  expect(house.simulator.sent("AbortAddDevice")).toMatchObject([{ panelId: repeaterId() }]);
});

test.each<[why: string, fault: object, titles: string[]]>([
  ["the request to add the device is lost", { status: 500 }, ["No Connection", "Move interrupted"]],
  ["the extender is armed", { refuse: 175 }, ["Move interrupted", "Add Device"]],
  ["the plan doesn't allow the device", { refuse: 115 }, ["Move interrupted", "Service Message"]],
  ["nobody switches the device on", {}, ["Move interrupted", "Device not found"]],
])(
  'moving a device to an extender ends with "Move interrupted" and the reason if %s',
  async (_why, fault, titles) => {
    void moveDevice(findHeld("Siren"), repeaterId(), screen.signal);
    await wait(1000);
    // Added after the removal but before the poll that leads to the request. The row with an empty
    // fault adds none and just lets the time run out.
    if (Object.keys(fault).length) house.simulator.faults.add(fault, { on: "AddDevice" });
    await poll();
    // One second more than the 180 seconds in which the device can be switched on.
    await wait(181_000);
    expect(read()).toEqual(titles);
    expect(location.hash).toBe("#controls");
  },
);

test("a device that is switched on in the last seconds of its move keeps its name", async () => {
  void moveDevice(findHeld("Siren"), repeaterId(), screen.signal);
  await wait(1000);
  await poll();
  // With the second that poll() waits, about 179 of the 180 seconds have passed when the siren
  // wakes.
  await wait(178_000);
  const siren = house.simulator.house().wakeNewDevice();
  // No poll() follows here, so the siren reaches the app only if the move itself asks for an
  // update.
  vi.spyOn(updateAgent, "requestUpdate").mockImplementation(async () => {
    devicesManager.updateData([structuredClone(siren)], [], { overwrite: false });
    return true;
  });
  // Goes past the end of the 180 seconds, where the move would otherwise be reported as
  // interrupted.
  await wait(3000);
  expect(read()).toEqual(["Siren"]);
  expect(findHeld("Siren").get("PanelId")).toBe(repeaterId());
});

test("if an alarm interrupts the move of a device to an extender, the home screen with the alarm stays open", async () => {
  house.simulator.faults.add({ status: 500 }, { on: "RemoveDevice" });
  void moveDevice(findHeld("Siren"), repeaterId(), screen.signal);
  await wait(31_000);
  // Closes the messages about the lost answer and the timeout, so that the next reading shows only
  // what leaving adds.
  read();
  // The address changes before the abort, as when an alarm leads the user away. The interruption
  // then has to leave it alone.
  location.hash = "#dashboard";
  screen.abort();
  expect(read()).toEqual(["Move interrupted"]);
  expect(location.hash).toBe("#dashboard");
});

test('if an armed hub refuses to move a device to an extender, the only message is "System Armed"', async () => {
  house.simulator.house().arm(2);
  void moveDevice(findHeld("Siren"), repeaterId(), screen.signal);
  await wait(1000);
  expect(read()).toEqual(["System Armed"]);
  // The refusal has already ended the move with the device still in place, so leaving must not
  // report an interruption.
  screen.abort();
  await wait(1000);
  expect(read()).toEqual([]);
  expect(location.hash).toBe("#controls/connectToPanel/1");
});
