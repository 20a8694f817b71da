/*
 * Moves devices from the main panel to a repeater on a simulated hub, and checks what is sent,
 * said and opened. A move takes several polls: one shows that the device is gone, after which it
 * is added at the repeater; a later one shows the newly added device, which then gets its old name
 * and settings. The tests therefore don't await `moveDevice`, but drive it with `poll`, `wait` and
 * `wakeNewDevice`. `screen` stands for the screen where the move began, and aborting it for
 * leaving that screen.
 */
import { beforeEach, expect, test, vi } from "vitest";
import { PubSubService } from "@/base/bus";
import { devicesManager } from "@/services/devices/devices_manager";
import { findHeld, useSimulatedHouse } from "@/services/devices/simulated_house";
import { appState } from "@/services/navigation/app_state";
import { moveDevice } from "./move";

const house = useSimulatedHouse();
/**
 * The id of the repeater's own panel, taken from its state; its `PanelId` as a device would be
 * another field. It is a function because the devices are there only after `beforeEach`.
 */
const repeaterId = () => findHeld("Garage").get("panelState")?.PanelId ?? 0;
const wait = (milliseconds: number) => vi.advanceTimersByTimeAsync(milliseconds);

let said: string[] = [];
let screen: AbortController;
// Collects the titles of messages. `opened` gets a handle that does nothing, for callers that wait
// for their popup to open.
PubSubService.subscribe("openPopup", ({ popupName, options, opened }) => {
  if (popupName === "message") said.push(options?.modelParams.title);
  opened?.({ close() {}, whenGone() {} });
});

beforeEach(async () => {
  said = [];
  screen = new AbortController();
  location.hash = "#controls/connectToPanel/1";
  await house.takeDevices();
});

/**
 * Brings the app's devices in line with the hub. Devices that the hub no longer has are removed
 * first, then the current ones are taken over, and only then is the event triggered, so that its
 * listeners see the finished list.
 */
async function poll(): Promise<void> {
  const { devices } = house.simulator.house().hub;
  const isGone = ({ id }: { id: unknown }) => !devices.some(({ PkId }) => PkId === id);
  devicesManager.remove(devicesManager.filter(isGone));
  await house.takeDevices();
  appState.trigger("updatedDevices:completed", []);
  await wait(1000);
}

test("a removal that shows late, or whose answer was lost, still goes on", async () => {
  // The hub removes the siren although it answers with an error.
  house.simulator.faults.add({ status: 500 }, { on: "RemoveDevice" });
  void moveDevice(findHeld("Siren"), repeaterId(), screen.signal);
  // By now the error has been shown, but nothing may be added yet: no poll has confirmed that the
  // siren is gone.
  await wait(31_000);
  expect(said.at(-1)).toBe("Error");
  expect(house.simulator.sent("AddDevice")).toEqual([]);
  await poll();
  expect(house.simulator.sent("AddDevice")).toMatchObject([
    { panelId: repeaterId(), deviceType: 24 },
  ]);
  // The new device reports to the hub, and the next poll lets the move finish with the old name,
  // the device's page and a message.
  house.simulator.house().wakeNewDevice();
  await poll();
  expect(findHeld("Siren").get("PanelId")).toBe(repeaterId());
  expect(location.hash).toBe(`#controls/device/${findHeld("Siren").id}`);
  expect(said.at(-1)).toBe("Siren");
});

test("a moved device whose name is refused opens, and says so", async () => {
  void moveDevice(findHeld("Siren"), repeaterId(), screen.signal);
  await wait(1000);
  await poll();
  house.simulator.house().wakeNewDevice();
  // The siren has been added by then, so it keeps the hub's name "New siren". Its page opens all
  // the same, and the failure is the only message.
  house.simulator.faults.add({ refuse: 88 }, { on: "RenameDevice" });
  await poll();
  expect(location.hash).toBe(`#controls/device/${findHeld("New siren").id}`);
  expect(said).toEqual(["Failed to change device"]);
});

test("a moved tag reader keeps its doorbell in the street, and a lost answer is told", async () => {
  // Set before the move, since these settings have to be carried over from the old device.
  findHeld("TagReader-1").set({ isOutdoorMode: true, doorBellEnabled: true });
  void moveDevice(findHeld("TagReader-1"), repeaterId(), screen.signal);
  await wait(1000);
  await poll();
  house.simulator.house().wakeNewDevice();
  house.simulator.faults.add({ status: 500 }, { on: "RenameDevice" });
  await poll();
  const asWas = { isOutdoorMode: true, doorBellEnabled: true };
  // The settings were sent although the answer to the renaming was lost.
  expect(house.simulator.sent("ModifyTagReader")).toMatchObject([asWas]);
  expect(said.at(-1)).toBe("Failed to change device");
});

test("a moved device that lost a setting isn't called moved successfully", async () => {
  findHeld("Living room").set({ petImmune: true });
  void moveDevice(findHeld("Living room"), repeaterId(), screen.signal);
  await wait(1000);
  await poll();
  house.simulator.house().wakeNewDevice();
  // Refuses the settings but not the name, so the device is renamed and the one message still
  // reports a failure.
  house.simulator.faults.add({ refuse: 4711 }, { on: "ModifyDevice" });
  await poll();
  expect(house.simulator.sent("RenameDevice")).toMatchObject([{ newName: "Living room" }]);
  expect(said).toEqual(["Failed to change device"]);
});

test("who leaves in the middle is told once, and the hub stops waiting", async () => {
  void moveDevice(findHeld("Siren"), repeaterId(), screen.signal);
  await wait(1000);
  await poll();
  // The siren has left its old panel but hasn't joined the repeater yet. Its old page has nothing
  // to show any more, so the app goes to the list, and the repeater is told to stop waiting.
  screen.abort();
  await wait(1000);
  expect(said).toEqual(["Move interrupted"]);
  expect(location.hash).toBe("#controls");
  expect(house.simulator.sent("AbortAddDevice")).toMatchObject([{ panelId: repeaterId() }]);
});

test("a refused removal leaves everything as it was", async () => {
  // An armed system refuses the removal, so the move ends before anything has changed.
  house.simulator.house().arm(2);
  void moveDevice(findHeld("Siren"), repeaterId(), screen.signal);
  await wait(1000);
  expect(said).toEqual(["System Armed"]);
  // The move is over already, so leaving the screen must neither show "Move interrupted" nor
  // change the address.
  screen.abort();
  await wait(1000);
  expect(said).toHaveLength(1);
  expect(location.hash).toBe("#controls/connectToPanel/1");
});
