/*
 * Plays polls to the synchronization service by publishing the bus topics of the data handler and
 * the device registry, with the real `hubState` beneath it. The service compares the hub with one
 * extender, device 9 of panel 5, and the tests read its attributes, its repeater data and the
 * topics it publishes. It has no timer of its own: a difference that has lasted too long is
 * noticed when the next poll arrives, so the tests advance the fake clock and then poll again.
 * Service, devices and recorded topics are shared and emptied before each test.
 */
import Backbone from "backbone";
import { beforeEach, expect, test, vi } from "vitest";
import { PubSubService, type Topic } from "@/base/bus";
import { dataModel } from "@/services/session/data_model";
import { endHub } from "@/services/session/lifetime";
import type { PanelState, SystemState } from "@/wire/hubs";
import type { SynchronizationStatus, SynchronizationStep } from "@/wire/polling";
import { hubState } from "./panel_state";
import { panelsSynchronizationService as service } from "./panels_synchronization_service";
import { requestKinds } from "./synchronization/arm_mismatch";

/**
 * One mock shared by all devices, so its calls can be checked in order whichever model received
 * them.
 */
const setRsuStatus = vi.fn();
class Device extends Backbone.Model {
  getDeviceAdditionalData = () => ({ dashboardPosition: 1 });
  setRsuStatus = setRsuStatus;
}
const devices = new Backbone.Collection<Device>([], { model: Device });
service.connect({
  devices: Object.assign(devices, {
    getDevicesByTypes: ([Type]: number[]) => devices.where({ Type }),
    getDevicesOfPanel: (PanelId: unknown) => devices.where({ PanelId }),
    getDeviceOfGroupById: (_types: number[], Id: number) => devices.findWhere({ Id }),
  }),
});
// Subscribes once for the whole file. `endHub` clears the service's data but not its
// subscriptions, so the tests needn't start it again.
service.start();

const prefix = "PanelsSynchronizationService:";
const heard: [string, unknown][] = [];
for (const name of [
  "SystemAlarmed",
  "UpdateAlarm",
  "UpdatedRepeatersData",
  "newSyncStatus",
  "panelSyncError",
  "VirtualDeviceIdAlreadyTakenError",
]) {
  PubSubService.subscribe((prefix + name) as Topic, (payload) => heard.push([name, payload]));
}
/**
 * Empties the record as it reads it, so a call returns the topics since the previous one. Called
 * as a bare statement, it discards what the setup has published.
 */
const topics = () => heard.splice(0).map(([name]) => name);

const disarmed = { ArmType: 3, Partition: 0, AlarmState: 0, ArmDelayedState: 0 };
const armed = { ...disarmed, ArmType: 0 };
/**
 * Without power, an online extender would be listed in the repeater data for that reason alone and
 * hide what a test checks about arm states.
 */
const powered = { IsPanelOffline: false, IsMainPowerConnected: true, PanelBatteryLevel: 4 };

/**
 * Simulates a poll that changes the hub and its only repeater, in the order in which the data
 * handler passes on the changes.
 */
function poll(
  hub: Partial<PanelState>,
  repeater?: Partial<PanelState>,
  system: Partial<SystemState> = hub,
) {
  // The hub's state has to come first, because the service reads `hubState` while it handles the
  // message.
  hubState.updateData({ PanelId: 1, ...powered, ...hub });
  const message = { systemState: system as SystemState, hasUpdate: true };
  // A count above 0 makes the service hold back its update until `DevicesManager:updated`. Without
  // a repeater no such topic follows, so the count must be 0 and the update happens at once.
  const updatedDevices = repeater ? 1 : 0;
  PubSubService.publish("DataHandler:pollingReceived:SystemState", { ...message, updatedDevices });
  if (!repeater) return;
  const panelState = { PanelId: 5, ...powered, ...repeater };
  // Merges into device 9 if it exists and keeps all other devices. After a poll without a
  // repeater, the extender therefore still has its previous state.
  devices.set([{ id: 9, PkId: 9, Type: 208, Name: "Garage", panelState }], { remove: false });
  PubSubService.publish("DevicesManager:updated");
}

/**
 * Without an update the service leaves the system state as it is, but still follows the
 * synchronization steps and checks whether the time for the extenders is over.
 */
const pollWithoutNews = (synchronizationStatuses?: SynchronizationStatus[]) =>
  PubSubService.publish("DataHandler:pollingReceived:SystemState", {
    synchronizationStatuses,
    hasUpdate: false,
    updatedDevices: 0,
  });

beforeEach(() => {
  vi.useFakeTimers();
  endHub();
  devices.reset();
  setRsuStatus.mockClear();
  heard.length = 0;
  // Vitest runs the returned function after the test.
  return () => vi.useRealTimers();
});

const { arm, disarm, none } = requestKinds;
const armedForDay = { ...armed, Partition: 1 };

test.each([
  ["an arming is partial if an extender is armed in another mode", arm, armed, armedForDay, arm],
  [
    "an arming isn't partial if only an extender that is offline differs from the hub",
    arm,
    armed,
    { ...armedForDay, IsPanelOffline: true },
    none,
  ],
  [
    "an arming isn't partial while the hub's exit delay runs",
    arm,
    { ...armed, ArmDelayedState: 1 },
    disarmed,
    none,
  ],
  ["a disarming is partial if an extender stays armed", disarm, disarmed, armed, disarm],
  ["an arming is partial if an extender is armed, but not the hub", arm, disarmed, armed, arm],
  [
    "an arming isn't partial if hub and extender are both disarmed, even if their last modes differ",
    arm,
    disarmed,
    { ...disarmed, Partition: 1 },
    none,
  ],
  [
    "an arming that wasn't requested in this app never counts as partial, even if an extender stays disarmed",
    none,
    armed,
    disarmed,
    none,
  ],
] as const)("%s", (_title, request, hub, repeater, partial) => {
  // Must precede the poll, since the service looks for a partial arming only while it remembers a
  // request. That is why the last case, with request `none`, stays `none` although hub and
  // extender differ.
  service.isSentArmingRequest(request);
  poll(hub, repeater);
  expect(service.get("PartialArm") ?? none).toBe(partial);
});

test("the home screen shows an extender's own arm state once that has differed from the hub's for 15 seconds", () => {
  poll(disarmed, disarmed);
  service.isSentArmingRequest(arm);
  // The hub's own `ArmType` is 0 and the whole system's is 1, so that the two can be told apart
  // below. The extender isn't part of this poll and stays disarmed.
  poll(armed, undefined, { ...armed, ArmType: 1 });
  vi.advanceTimersByTime(15_000);
  pollWithoutNews();
  expect(service.getRepeatersData()).toEqual({});
  // The time is over only once more than 15,000 ms have passed: at exactly 15,000 nothing is
  // shown, at 15,001 the extender is. `ArmType` then switches to the hub's 0, and the system's 1
  // moves to `SystemArmType`.
  vi.advanceTimersByTime(1);
  topics();
  pollWithoutNews();
  const data = { ArmType: 3, Partition: 0, Name: "Garage", dashboardPosition: 1 };
  expect(heard).toMatchObject([["UpdatedRepeatersData", { 9: data }]]);
  expect(service.attributes).toMatchObject({ ArmType: 0, SystemArmType: 1, PartialArm: 0 });

  poll(armed, armed);
  expect(service.getRepeatersData()).toEqual({});
  expect(service.attributes).toMatchObject({ ArmType: 0, SystemArmType: null });
});

test.each([
  ["an arming", arm, armed, disarmed],
  ["a disarming", disarm, disarmed, armed],
] as const)(
  "%s is complete once the hub and all extenders have carried it out, even if an extender differs later",
  (_name, kind, hub, late) => {
    service.isSentArmingRequest(kind);
    poll(hub, late);
    expect(service.get("PartialArm")).toBe(kind);
    // Both units now agree, so the service forgets the request. Later differences can't count as
    // partial any more.
    poll(hub, hub);
    // Lets the first waiting time run out without a difference. The one that follows then starts
    // 15 seconds of its own, although the hub's state doesn't change.
    vi.advanceTimersByTime(15_001);
    pollWithoutNews();

    poll(hub, late);
    vi.advanceTimersByTime(15_000);
    pollWithoutNews();
    expect(service.get("PartialArm")).toBe(none);
    expect(service.getRepeatersData()).toEqual({});
    vi.advanceTimersByTime(1);
    pollWithoutNews();
    expect(service.getRepeatersData()).toMatchObject({ 9: { ArmType: late.ArmType } });
    expect(service.attributes).toMatchObject({ ArmType: hub.ArmType, PartialArm: 0 });
  },
);

test("an arming isn't partial if the hub was disarmed again, even if an extender is still armed", () => {
  poll(disarmed, disarmed);
  service.isSentArmingRequest(arm);
  poll(armed, disarmed);
  // The change from armed to disarmed cancels the pending arm request. In the table above, the
  // same final states count as a partial arming because the hub was never armed there.
  poll(disarmed, armed);
  expect(service.get("PartialArm")).toBe(0);
});

test("right after the exit delay, the home screen doesn't show yet that an extender is still disarmed", () => {
  const leaving = { ...armed, ArmDelayedState: 1 };
  poll(leaving, disarmed);
  vi.advanceTimersByTime(30_000);
  poll(leaving, disarmed);
  // The end of the exit delay, `ArmDelayedState` from 1 to 0, counts as a change and restarts the
  // 15 seconds. Measured from the first poll, 30 seconds would already have passed and the
  // extender would be shown at once.
  poll(armed, disarmed);
  expect(service.getRepeatersData()).toEqual({});
});

test("a poll that changes devices updates the screens only once, after the devices were stored", () => {
  poll(disarmed, { ...disarmed, IsMainPowerConnected: false });
  expect(topics()).toEqual(["UpdateAlarm", "UpdatedRepeatersData"]);
  expect(service.getRepeatersData()).toMatchObject({ 9: { IsMainPowerConnected: false } });
  // The held update was used up by the poll, so a further device event has nothing to publish.
  PubSubService.publish("DevicesManager:updated");
  expect(topics()).toEqual([]);

  // During an alarm no repeater data is collected. The topic is still published this once, because
  // the entry about the missing power has to disappear from the screens.
  poll({ ...armed, AlarmState: 1 });
  expect(topics()).toEqual(["SystemAlarmed", "UpdatedRepeatersData"]);
  expect(service.isAlarmActive()).toBe(true);
});

test("if the hub is offline but an extender is online, the system as a whole isn't offline", () => {
  poll({ ...disarmed, IsPanelOffline: true }, disarmed);
  expect(service.getRepeatersData()).toMatchObject({ 9: { Name: "Garage", ArmType: 3 } });
  expect(service.get("IsSystemOffline")).toBe(false);
  // With no extenders left, the hub alone decides whether the system is offline.
  devices.reset();
  heard.length = 0;
  poll({ ...disarmed, IsPanelOffline: true });
  expect(heard.at(-1)).toEqual(["UpdatedRepeatersData", {}]);
  expect(service.get("IsSystemOffline")).toBe(true);
});

/**
 * By default a step that ended without an error, one second after it started.
 */
const step = (
  synchronizationType: string,
  fields: Partial<SynchronizationStep> = {},
): SynchronizationStep => ({
  synchronizationType,
  startSynchronizationTime: "2026-01-01T00:00:00Z",
  endSynchronizationTime: "2026-01-01T00:00:01Z",
  lastErrorCode: 0,
  isSynchronized: true,
  ...fields,
});
const unfinished = { endSynchronizationTime: null, isSynchronized: false };
const status = (panelId: number, ...synchronizationSteps: SynchronizationStep[]) => ({
  panelId,
  synchronizationSteps,
});

test("each new step or error in an extender's synchronisation triggers one event", () => {
  poll(disarmed, disarmed);
  topics();
  const later = { endSynchronizationTime: "2026-01-01T00:00:02Z" };
  // Expected topics, the type of the step reported afterwards, and the steps sent. The cases build
  // on one another, so their order matters: the third repeats the `Users` step of the second and
  // triggers nothing, while the fifth triggers an event because the error of the fourth is gone.
  const cases: [string[], string | undefined, SynchronizationStep[]][] = [
    [[], undefined, [step("TimeZone", unfinished)]],
    [["newSyncStatus"], "Users", [step("TimeZone"), step("Users", later)]],
    [[], "Users", [step("Users", later)]],
    [["panelSyncError"], "Users", [step("Users", { lastErrorCode: 5 })]],
    [["newSyncStatus"], "Users", [step("Users")]],
    [["newSyncStatus"], "Firmware", [step("Users"), step("Firmware", unfinished), step("Tags")]],
  ];
  for (const [told, type, steps] of cases) {
    pollWithoutNews([status(5, ...steps)]);
    expect(topics()).toEqual(told);
    expect(service.getSyncStatusForPanel(5)?.synchronizationType).toBe(type);
  }
  // Six polls lead to three calls. The last one passes true, and `Firmware` appears only in the
  // last poll.
  expect(setRsuStatus.mock.calls).toEqual([[false], [false], [true]]);
});

test("if a device blocks the id that a new extender needs, an event names that device", () => {
  poll(disarmed);
  devices.add({ id: 3, Id: 55, Type: 1 });
  topics();
  // The error is reported for panel 1, the hub, not for an extender. It has a topic of its own
  // instead of `panelSyncError`, and no step is kept for the hub.
  pollWithoutNews([status(1, step("Tags", { lastErrorCode: 227 }))]);
  expect(topics()).toEqual(["VirtualDeviceIdAlreadyTakenError"]);
  expect(service.getSyncStatusForPanel(1)).toBeUndefined();
});

test("a hub and an extender that aren't synchronised yet are both listed for the info center", () => {
  dataModel.session.set({ panelName: "Home" });
  expect(service.isSystemSynced()).toBe(true);
  // Null counts as synchronized, just like a missing value; only false puts a unit on the list.
  // The cast is needed because the type doesn't allow null.
  poll(disarmed, { ...disarmed, IsSynchronized: null as never });
  expect(service.isSystemSynced()).toBe(true);
  poll({ ...disarmed, IsSynchronized: false }, { ...disarmed, IsSynchronized: false });
  expect(service.checkSyncStatus()).toEqual([
    { panelSyncError: true, Name: "Home", Type: 0 },
    { panelSyncError: true, Name: "Garage", Type: 208 },
  ]);
});

test("a logout or a hub switch deletes what is known about the hub and its extenders", () => {
  service.isSentArmingRequest(arm);
  poll(armed, { ...disarmed, PanelBatteryLevel: 0 });
  pollWithoutNews([status(5, step("Users"))]);
  endHub();
  expect(service.attributes).toEqual({});
  expect(service.getRepeatersData()).toEqual({});
  expect(service.getSyncStatusForPanel(5)).toBeUndefined();
  // The arm request from before `endHub` was still pending, as the extender hadn't followed it.
  // Had it survived, these same states would give a partial arming again.
  poll(armed, disarmed);
  expect(service.get("PartialArm")).toBe(0);
});
