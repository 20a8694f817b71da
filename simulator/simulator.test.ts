/*
 * Sends requests to the simulated cloud, acts on the simulated house directly, and checks what
 * comes back. The usual path is a baseline poll, an action, perhaps some fake time, then a poll
 * with the baseline's lastUpdateTime, which should carry what changed since. The tests share
 * `simulator`, but it is rebuilt before each of them, so its state doesn't pass from one to the
 * next. Timers fire when a test advances the clock.
 */
import { beforeEach, describe, expect, it, vi } from "vitest";
import type { PollingReply } from "../src/wire/polling";
import { settings } from "./settings";
import { createSimulator, type Simulator } from "./simulator";
import { shortcuts } from "./terminal";
import { accounts, password } from "./world";
import { begin } from "./zwave_network";

const demo = accounts.demo.email;
const home = 1001;
const neighboursFlat = 1003;

const noAssociatedPanel = 9;
const learnTimeout = 17;
const panelInCountDownProgress = 116;
const panelArmed = 175;

let simulator: Simulator;

// The clock must be faked before the simulator is created, so that times and timers it sets up
// from the start follow the fake clock. Vitest calls the returned function after the test.
beforeEach(() => {
  vi.useFakeTimers({ now: new Date("2026-05-04T08:00:00Z") });
  simulator = createSimulator();
  return () => vi.useRealTimers();
});

function login(userName: string = demo): PollingReply {
  return simulator.handle("systemstatus/getState", { userName, password });
}

/**
 * Without lastUpdateTime the reply is the full state. The trip through JSON drops the field when
 * it is undefined, as a real request would, instead of passing a key without a value.
 */
function poll(lastUpdateTime?: string, panelId = home): PollingReply {
  const body = { phoneType: "4", panelId, lastUpdateTime, username: demo, password };
  return simulator.handle("SystemStatus/GetState", JSON.parse(JSON.stringify(body)));
}

/**
 * Goes through the API and so can be refused, with the hub's id sent as a string. `house.arm` in
 * other tests acts on the simulated house directly.
 */
function arm(partition: number, isForced = 0, panelId = home) {
  return simulator.handle("Commands/invokeAPI", {
    methodToInvoke: "Arm",
    email: demo,
    password,
    panelId: String(panelId),
    phoneType: "0",
    partition,
    isForced,
  });
}

const wait = (seconds: number) => vi.advanceTimersByTime(seconds * 1000);

describe("arming", () => {
  // The exit delay is 30 seconds here and the extender hears of a change 2 seconds after the hub,
  // so the polls fall at 0, 29, 30 and 33 seconds.
  it("the hub is armed after the exit delay, and then its extender", () => {
    const reply = arm(0);
    expect(reply).toMatchObject({ Response: 0, ResponseDescription: "OK" });
    expect(arm(0).Response).toBe(panelInCountDownProgress);

    const counting = poll();
    expect(counting.systemState).toMatchObject({ ArmType: 0, Partition: 0, ArmDelayedState: 1 });
    // The message's commandId is the Value of the arm reply, which ties the outcome to its
    // request.
    expect(counting.userMessages).toEqual([{ commandId: reply.Value, commandCode: 0 }]);

    wait(29);
    const following = poll(counting.lastUpdateTime);
    // The hub's own state last changed at second 0, before the baseline; the extender's copy, made
    // at second 2, is what is new.
    expect(following.systemState).toBeUndefined();
    expect(following.stateDevices).toMatchObject([{ panelState: { ArmDelayedState: 1 } }]);
    expect(poll(following.lastUpdateTime)).toMatchObject({ Response: 0, hasUpdate: false });
    wait(1);
    const armed = poll(following.lastUpdateTime);
    expect(armed.systemState).toMatchObject({ ArmType: 0, ArmDelayedState: 0 });
    expect(armed.userMessages).toEqual([]);
    wait(3);
    const { stateDevices } = poll(armed.lastUpdateTime);
    expect(stateDevices).toMatchObject([{ Name: "Garage", panelState: { ArmDelayedState: 0 } }]);
  });

  it("the hub refuses to arm while a door is open, unless it is forced to", () => {
    simulator.house().open("Back door");
    // The refusal comes before the hub's state is touched, hence ArmType is still 3 below. Forcing
    // arms anyway and sets ArmForcedState to 1 because a device was faulty.
    expect(arm(2)).toMatchObject({
      Response: 13,
      ResponseDescription: "ArmFailedOpenZone",
      FaultDevices: [{ Label: "Back door", IsOpen: true, IsTamper: false }],
    });
    expect(poll().panelState?.ArmType).toBe(3);
    expect(arm(2, 1).Response).toBe(0);
    expect(poll().panelState).toMatchObject({ ArmType: 0, Partition: 2, ArmForcedState: 1 });
  });

  it("after the front door was opened, the user has 30 seconds to disarm before the alarm", () => {
    const house = simulator.house();
    // Partition 2 has no exit delay, so the hub guards at once and opening the door starts the
    // entry delay instead of being ignored.
    house.arm(2);
    house.open("Front door");
    expect(poll().systemState?.AlarmState).toBe(0);
    wait(30);
    expect(poll().systemState).toMatchObject({ AlarmState: 1, DeviceName: "Front door" });
    house.disarm();
    expect(poll().systemState).toMatchObject({ ArmType: 3, AlarmState: 0 });
  });
});

describe("polls", () => {
  it("the first poll returns everything, and later polls only what was changed or deleted", () => {
    const full = login();
    expect(full).toMatchObject({ hasUpdate: true, panelInfo: { PanelId: home, Name: "Home" } });
    expect(full.users?.find((user) => user.email === demo)?.userStorages).toHaveLength(2);
    expect(poll(full.lastUpdateTime).hasUpdate).toBe(false);

    const house = simulator.house();
    house.change("Siren", { hasLowBattery: true });
    house.remove("Workbench");
    // The reply shows two forms of "unchanged": an empty list for users, and no panelState at all.
    // A changed device comes with its other fields too, here batteryLevel.
    const { stateDevices, deletedDevices, users, panelState } = poll(full.lastUpdateTime);
    expect(stateDevices).toMatchObject([{ Name: "Siren", hasLowBattery: true, batteryLevel: 90 }]);
    expect(deletedDevices).toMatchObject([{ Name: "Workbench" }]);
    expect(users).toEqual([]);
    expect(panelState).toBeUndefined();
  });

  it("a poll returns no hubs or stored data of other accounts", () => {
    expect(poll(undefined, neighboursFlat).Response).toBe(noAssociatedPanel);
    expect(arm(0, 0, neighboursFlat).Response).toBe(noAssociatedPanel);
    expect(login("neighbour@example.com").panelInfo?.Name).toBe("Flat");
    // The partner shares the hub and so sees the demo user listed, but with an empty userStorages,
    // where the demo account's own login returns two entries.
    const partner = login("partner@example.com").users ?? [];
    expect(partner.find((user) => user.email === demo)?.userStorages).toEqual([]);
  });

  it.each([
    ["a locked account", "locked@example.com", 11],
    ["an account whose password has expired", "expired@example.com", 111],
    ["an account without a hub", "homeless@example.com", noAssociatedPanel],
    ["an unknown account", "nobody@example.com", 2],
  ])("a poll by %s is refused", (_what, email, code) => {
    expect(login(email)).toMatchObject({ Response: code });
  });
});

describe("saved changes", () => {
  const owner = { userName: demo, password, panelId: home };
  const byEmail = { email: demo, password, panelId: home };
  const rule = {
    Id: 0,
    Name: "Evening",
    Status: 0,
    Triggers: [{ TypeId: 5 }],
    Actions: [{ TypeId: 0, PartitionId: 0, SystemState: 1 }],
    LastExecuted: null,
    LastExecutionStoppped: null,
    LastPanelStatusResponse: null,
  };
  const action = {
    ClassName: "COMMAND_CLASS_SWITCH_BINARY",
    ActionName: "SWITCH_BINARY_SET",
    ActionValues: [{ ActionKey: "Switch Value", ActionValue: 255 }],
  };
  const key = (name: string) => simulator.house().device(name).PkId;

  // Each row is a path, a function that makes the body, and the expected part of the next poll.
  // The bodies are functions because Vitest reads the table before `beforeEach` runs, when there
  // is no simulator to look up a device in. The service mode that starts at 08:00 is expected to
  // end at 10:00, two hours on.
  it.each<[string, () => object, object]>([
    [
      "Panels/SetPanelData",
      () => ({ ...owner, timeZoneSettings: { timeZoneId: "2" } }),
      { panelSettings: { TimeZone: { CountryCode: "DE" }, OffsetFromUtcInMinutes: 120 } },
    ],
    [
      "Panels/SetPanelConfigurations",
      () => ({ ...owner, panelConfigurations: [{ type: 0, value: false }] }),
      { panelConfigurations: expect.arrayContaining([{ type: 0, value: false }]) },
    ],
    [
      "Panels/ServiceModeStart",
      () => owner,
      {
        panelServiceModeInfo: {
          isServiceMode: true,
          serviceModeEndTime: "2026-05-04T10:00:00.000Z",
        },
      },
    ],
    [
      "Devices/InvokeApi",
      () => ({
        ...byEmail,
        panelId: 10_000_559,
        methodToInvoke: "RenameDevice",
        deviceId: 1,
        newName: "Side door",
        deviceType: 2,
      }),
      { stateDevices: [{ Name: "Side door", PanelId: 10_000_559 }] },
    ],
    [
      "ZWaveDevices/ExecuteActions",
      () => ({
        ...owner,
        deviceId: key("Garden lights"),
        actions: JSON.stringify({ ZwaveActions: [action] }),
      }),
      {
        stateDevices: [
          { attributes: expect.arrayContaining([{ name: "SWITCH_BINARY_Value", value: "255" }]) },
        ],
      },
    ],
    [
      "zwave/InvoKeAPI",
      () => {
        // The device reports the same state as before, but at a later time.
        wait(1);
        // This operation takes the device's Id, while ExecuteActions above takes its PkId.
        const { Id: deviceId } = simulator.house().device("Garden lights");
        return { ...byEmail, methodToInvoke: "ExecuteShortAction", deviceId, actions: "Refresh" };
      },
      { stateDevices: [{ Name: "Garden lights" }] },
    ],
    [
      "rules/AddRule",
      () => ({ ...owner, Rule: rule }),
      { rules: [{ Id: expect.any(Number), Name: "Evening" }] },
    ],
    ["rules/DeleteRule", () => ({ ...owner, ruleId: 1 }), { deletedRules: [{ Id: 1 }] }],
    [
      "Panels/AddExistingUserToExistingPanel",
      () => ({
        ...owner,
        existingUserName: "neighbour@example.com",
        userRole: 2,
        languageCode: 1,
        panelUserNotificationSettings: "4:3",
        canViewComfortVideo: false,
        canAccessSmokeCannon: false,
      }),
      { users: [{ name: "Nell Next", roleId: 2, canViewComfortVideo: false }] },
    ],
    [
      "Panels/RemoveUser",
      () => ({ ...owner, userNameToRemove: "partner@example.com", methodToInvoke: "deleteUser" }),
      { deletedUsers: [{ id: 2 }] },
    ],
    [
      "userStorage/SaveData",
      () => ({ ...owner, applicationId: settings.applicationType, value: "{}" }),
      { users: [{ email: demo, userStorages: [{ isPanelLevel: true, value: "{}" }, {}] }] },
    ],
    [
      "EmergencyContacts/UpdateContacts",
      () => ({ ...owner, Contacts: [] }),
      { emergencyContactList: [] },
    ],
    [
      "Panels/SetPanelInstallationMode",
      () => ({ ...owner, active: true }),
      { panelInstallationInfo: { SecondsRemainingTillEndOfInstallation: 1800 } },
    ],
    ["Panels/FastResponse", () => owner, { panelState: { FrtState: 2 } }],
  ])("the next poll returns what a request to %s has changed", (path, body, change) => {
    // The fake clock stands still from the baseline poll to the next one, except in the row that
    // waits, so a change made at the same instant as the baseline must still be reported.
    simulator.house().hub.stepTime = 0;
    const { lastUpdateTime } = poll();
    expect(simulator.handle(path, body())).toMatchObject({ Response: 0 });
    // toMatchObject ignores extra fields but compares the length of arrays, so a row with one
    // device also fails if the poll returns a second one.
    expect(poll(lastUpdateTime)).toMatchObject(change);
  });
});

it("when the installation mode ends, the next poll says so", () => {
  const setMode = (active: boolean) =>
    simulator.handle("Panels/SetPanelInstallationMode", {
      userName: demo,
      password,
      panelId: home,
      active,
    });
  setMode(true);
  // The baseline is taken while the mode is on, so the last poll has to carry the end explicitly
  // as `false`; a reply that merely left the field out would fail.
  const { lastUpdateTime } = poll();
  setMode(false);
  const { panelInstallationInfo } = poll(lastUpdateTime);
  expect(panelInstallationInfo).toMatchObject({ IsInInstallationMode: false });
});

it("keys in the simulator's terminal close a window even if it was renamed, and confirm a new email address", () => {
  const said: string[] = [];
  const keys = shortcuts(simulator, (text) => said.push(text));
  const press = (name: string) => keys.find(({ key }) => key === name)?.action();
  simulator.house().change("Kitchen window", { Name: "Larder" });
  simulator.handle("Panels/AddNewUserToExistingPanel", {
    username: demo,
    password,
    panelId: home,
    newUserName: "kim@example.com",
    newPassword: password,
    name: "Kim",
    phoneNumber: "",
    userRole: 2,
    languageCode: 1,
    canViewComfortVideo: true,
    canAccessSmokeCannon: false,
    panelUserNotificationSettings: "",
  });
  // The first b breaks in, the second closes the window again, and c confirms the address of the
  // user added above.
  for (const key of ["b", "b", "c"]) press(key);
  expect(said).toEqual(["someone broke in", "Larder is closed", "kim@example.com is confirmed"]);
});

it.each([true, false])("a break-in raises one alarm (in an armed house: %s)", (isArmed) => {
  const house = simulator.house();
  if (isArmed) house.arm(0, true);
  // A minute outlasts the 30-second exit delay, during which devices trip nothing, so in the armed
  // case the house really guards when the break-in comes.
  vi.advanceTimersByTime(60_000);
  const countAlarms = () => house.hub.events.filter((event) => event.EventCodeId === 1).length;
  // The test compares counts, since the hub may already hold events with this code. An armed house
  // could raise the alarm twice, once when a device trips and once for the break-in itself.
  const before = countAlarms();
  const keys = shortcuts(simulator, () => {});
  keys.find(({ key }) => key === "b")?.action();
  expect([countAlarms() - before, house.hub.state.AlarmState]).toEqual([1, 1]);
});

it("alarms and events have the time of the hub's own clock", () => {
  const house = simulator.house();
  // The hub's clock runs two hours ahead: 08:00 UTC plus 120 minutes is written as 10:00, still
  // with a Z, although it is local time.
  house.hub.settings.OffsetFromUtcInMinutes = 120;
  house.alarm("fire");
  expect(house.hub.state.AlarmStateTime).toBe("2026-05-04T10:00:00.000Z");
  expect(house.hub.events[0]?.Header.LocalTime).toBe("2026-05-04T10:00:00.000Z");
});

it("each device is found by its number", () => {
  simulator.house().addSamples();
  for (const hub of simulator.cloud.hubs) {
    for (const device of hub.devices.filter(({ ParentDeviceId }) => !ParentDeviceId)) {
      expect(hub.findNumbered(device.PanelId, device.Type, device.Id)?.Name).toBe(device.Name);
    }
  }
});

it("a new hub has a Z-Wave controller, so that Z-Wave devices can be added", () => {
  simulator.handle("Panels/AddExistingUserToNewPanel", {
    userName: demo,
    password,
    panelSerialNumber: "NEWHUB01",
    methodToInvoke: "AddExistingUserToNewPanel",
  });
  const { hub } = simulator.house("New hub");
  expect(begin(hub, hub.id, "inclusion")).toMatchObject({ Value: expect.any(String) });
});

it("a new device is added only if it is switched on within three minutes", () => {
  const add = () =>
    simulator.handle("Panels/AddDevice", {
      userName: demo,
      password,
      panelId: home,
      deviceType: 18,
      ownerUserId: 0,
      partition: 1,
      securityMode: 2,
      isChime: false,
      isNormallyOpen: false,
      isPulseDevice: false,
      utDeviceType: 0,
    });
  // This Value returns as the commandId once the device is switched on, so the poll shows which
  // request succeeded.
  const { Value: commandId } = add();
  const { lastUpdateTime } = poll();
  simulator.house().wakeNewDevice();
  const found = poll(lastUpdateTime);
  expect(found.stateDevices).toMatchObject([{ Type: 18, Id: 2, PanelId: home }]);
  expect(found.userMessages).toEqual([{ commandId, commandCode: 0 }]);

  add();
  wait(180);
  expect(poll(found.lastUpdateTime).userMessages).toMatchObject([{ commandCode: learnTimeout }]);
});

describe("the Z-Wave controller", () => {
  const send = (methodToInvoke: string, fields = {}) =>
    simulator.handle("zwave/InvokeApi", {
      ...{ methodToInvoke, email: demo, password, panelId: home },
      ...fields,
    });
  const removedUnknown = { name: "REMOVED_NON_EXISTING_DEVICE", value: "True" };

  it("the controller removes the device whose button is pressed, even an unknown one", () => {
    const house = simulator.house();
    // A press counts only while the controller waits: before RemoveDevice, and again after
    // AbortRemoveDevice, it throws.
    expect(() => house.pressButton("Garden lights")).toThrow("not waiting");
    expect(send("RemoveDevice").Response).toBe(0);
    const begun = poll();
    house.pressButton("MIMO-4");
    const { deletedDevices, lastUpdateTime } = poll(begun.lastUpdateTime);
    expect(deletedDevices).toHaveLength(5);
    send("RemoveDevice");
    // Without a name, the press comes from a device the controller doesn't know. The outcome is
    // reported as an attribute of the first device in the poll.
    house.pressButton();
    const { stateDevices } = poll(lastUpdateTime);
    expect(stateDevices?.[0]?.attributes).toContainEqual(removedUnknown);

    send("RemoveDevice");
    send("AbortRemoveDevice");
    expect(() => house.pressButton("Garden lights")).toThrow("not waiting");
    house.arm(2);
    expect(send("RemoveDevice").Response).toBe(panelArmed);
  });

  it("the controller adds a new device step by step, and recognises a device that it already has", () => {
    const house = simulator.house();
    let { lastUpdateTime } = poll();
    send("AddDevice");
    // While the controller adds, a press without a name creates a new device and returns it.
    const plug = house.pressButton();
    // Two seconds in, the process is at 40 percent; one second later the device is there and the
    // percentage is -1, which marks the end. Both polls use the same baseline, so the second
    // covers the whole process.
    wait(2);
    const { processProgress } = poll(lastUpdateTime);
    expect(processProgress).toEqual({ processPercentage: 40, processType: 0, processState: 2 });
    house.hub.stepTime = 0;
    wait(1);
    const included = poll(lastUpdateTime);
    expect(included.stateDevices).toMatchObject([{ PkId: plug.PkId, PanelId: home }]);
    expect(included.processProgress?.processPercentage).toBe(-1);

    ({ lastUpdateTime } = included);
    // Moves the clock on, so that the new addedOrResetTime of the lights can be later than the
    // plug's. For a known device the result is there at once, without a wait.
    wait(1);
    send("AddDevice");
    house.pressButton("Garden lights");
    const [lights] = poll(lastUpdateTime).stateDevices ?? [];
    expect(lights?.Name).toBe("Garden lights");
    expect(lights && lights.addedOrResetTime > plug.addedOrResetTime).toBe(true);
  });

  it("a new device gets the id of the failed device that it replaces", () => {
    const house = simulator.house();
    house.hub.stepTime = 0;
    house.change("Garden lights", { hasSupervisionFault: true });
    const { PkId, addedOrResetTime } = house.device("Garden lights");
    const { lastUpdateTime } = poll();
    wait(1);
    const body = { userName: demo, password, panelId: home, deviceId: PkId };
    expect(simulator.handle("zwavedevices/replacefailingnode", body).Response).toBe(0);
    house.pressButton();
    const { stateDevices } = poll(lastUpdateTime);
    expect(stateDevices).toMatchObject([{ PkId, hasSupervisionFault: false }]);
    expect(stateDevices?.[0]?.addedOrResetTime).not.toBe(addedOrResetTime);
  });
});

it("polls report the end of each Z-Wave process, even if the process before ended in the same way", () => {
  const start = (methodToInvoke: string) =>
    simulator.handle("zwave/InvokeApi", { methodToInvoke, email: demo, password, panelId: home });
  let { lastUpdateTime } = poll();
  // The second round matters: NETWORK_UPDATE_STATUS is already Done from the first, so a poll that
  // looked only for changed values would miss the end.
  for (const _time of [1, 2]) {
    expect(start("StartRediscoveryNetwork").ResponseDescription).toBe("OK");
    const begun = poll(lastUpdateTime);
    expect(begun).toMatchObject({ processProgress: { processPercentage: 0 }, stateDevices: [] });
    wait(6);
    const ended = poll(begun.lastUpdateTime);
    expect(ended.processProgress?.processPercentage).toBe(-1);
    expect(ended.stateDevices?.[0]?.attributes).toContainEqual({
      name: "NETWORK_UPDATE_STATUS",
      value: "Done",
    });
    lastUpdateTime = ended.lastUpdateTime;
  }
  start("ResetDongleToFactory");
  const emptied = poll(lastUpdateTime);
  expect(emptied.stateDevices).toEqual([]);
  // The reset first removes devices of type 116. If deletedDevices were absent, `every` would not
  // be called and the undefined result would fail the test. The controller is reported five
  // seconds later.
  expect(emptied.deletedDevices?.every((device) => device.Type === 116)).toBe(true);
  wait(5);
  expect(poll(emptied.lastUpdateTime).stateDevices).toMatchObject([{ Name: "Z-Wave controller" }]);
});

it("the simulator complains about requests with unknown paths, operations or fields", () => {
  const body = { userName: demo, password };
  expect(simulator.complaints).toEqual([]);
  simulator.handle("Panels/GetUserPanels", { ...body, pasword: "" });
  simulator.handle("Panels/GetUserPanels", { userName: demo });
  simulator.handle("Panels/GetUserPanel", body);
  // The path is spelled `invokeAPI` in `arm` above; the complaint here is about the operation, so
  // the case of the path doesn't matter.
  simulator.handle("Commands/invokeApi", { ...body, methodToInvoke: "Fly" });
  expect(simulator.complaints).toEqual([
    'Panels/GetUserPanels: body has an unknown field "pasword"',
    'Panels/GetUserPanels: body lacks "password"',
    "Panels/GetUserPanel: there is no such path",
    "Commands/invokeApi: there is no such operation",
  ]);
  expect(simulator.requests[0]?.reply.ResponseDescription).toBe("ArgumentsParsingFailure");
});

it("a test can choose how the simulator's answer to a request fails", async () => {
  const send = (init?: RequestInit) =>
    simulator.fetch("http://localhost/ORX.API/API/panels/GetUserPanels", {
      body: JSON.stringify({ userName: demo, password }),
      ...init,
    });
  // `on` matches the last part of the path although its case differs. A fault is spent on one
  // request: the next ones fail in other ways and the last succeeds.
  simulator.faults.add({ refuse: 50 }, { on: "getUserPanels" });
  expect(await (await send()).json()).toMatchObject({ ResponseDescription: "ServiceSuspended" });
  // Garbling spoils the body and leaves the status readable, so `json()` rejects although the
  // fetch itself succeeds.
  simulator.faults.add({ status: 503, garble: true });
  const broken = await send();
  expect(broken.status).toBe(503);
  await expect(broken.json()).rejects.toThrow();

  simulator.faults.add({ drop: true });
  const abort = new AbortController();
  // A dropped request gets no answer; the promise settles when the signal aborts, with the reason
  // given to `abort`. Without the signal this test would hang.
  const dropped = send({ signal: abort.signal });
  abort.abort(new Error("timed out"));
  await expect(dropped).rejects.toThrow("timed out");
  expect((await (await send()).json()).Panels).toHaveLength(2);
});
