/*
 * Checks the requests that `deviceRequestManager` sends, and the outcomes it returns, against a
 * simulated house. Before each test a second Z-Wave controller joins the house and the app takes
 * over the devices. The table then sends one command per row and compares the last logged request
 * with the path, account field and body that the row expects. The tests after the table cover what
 * a single request can't show: refusals, failures, malformed replies and the name that the app
 * holds.
 */
import { beforeEach, expect, test, vi } from "vitest";
import { PubSubService } from "@/base/bus";
import { controlDevice } from "@/services/smart_home/zwave/requests";
import { findHeld, useSimulatedHouse } from "@/testing/simulated_house";
import type { LoggedRequest } from "../../../../simulator/simulator";
import { password } from "../../../../simulator/world";
import { deviceRequestManager as manager } from "./device_request_manager";

/**
 * The fields that a body has by default. `panelId` is the current hub's, as a string; a row about
 * a device replaces it with the number from the record. A row that leaves `panelId` out therefore
 * checks that the command went to the current hub.
 */
const account = { password, panelId: "1001" };
const garage = 10_000_559;

const house = useSimulatedHouse();

beforeEach(async () => {
  // A Z-Wave controller in the garage, too.
  const controller = house.simulator.house().device("Z-Wave controller");
  // The clone is deep, so later changes to one controller can't show in the other. It needs a
  // `PkId` of its own, since that is the id attribute of the app's device models.
  const stick = { ...structuredClone(controller), PkId: 7, PanelId: garage, Name: "Stick" };
  house.simulator.house().hub.devices.push(stick);
  // Comes after the push, so that the app's devices include the stick.
  await house.takeDevices();
});

const id = (name: string) => findHeld(name).get("Id");
const key = (name: string) => findHeld(name).get("PkId");

/** Returns the last request: its path, the field with the account's name, and the other fields. */
const sent = () => {
  // The log must not be empty here: the cast hides the undefined that `at(-1)` would give, and
  // destructuring it would throw.
  const { path, body } = house.simulator.requests.at(-1) as LoggedRequest;
  // Both account fields are taken out, so that the rest can be compared as a whole. The row states
  // separately which of the two the request used.
  const { userName, email: _email, ...fields } = body;
  return [path, userName ? "userName" : "email", fields];
};

/**
 * `send` and `fields` are functions because the table is built while the module loads, before
 * `beforeEach` has given the app its devices.
 */
type Row = [
  what: string,
  path: string,
  account: string,
  send: () => Promise<unknown>,
  fields: () => object,
];

const newDevice = {
  deviceType: 201,
  ownerUserId: 1,
  partition: 1,
  securityMode: 8,
  chime: false,
  isNormallyOpen: false,
  isPulseDevice: false,
  utDeviceType: 6,
};
const isChime = false;
/**
 * The request sends `chime` under the name `isChime`, so the expected body is made of `learned`
 * and `isChime`. A leftover `chime` would fail the comparison.
 */
const { chime: _renamed, ...learned } = newDevice;

// The first two columns fill the title, as in "renaming a device sends Panels/ModifyDevice".
test.each<Row>([
  [
    "renaming a device",
    "Panels/ModifyDevice",
    "userName",
    () => manager.setDeviceName(findHeld("Workbench"), "Bench"),
    () => ({ panelId: garage, deviceId: key("Workbench"), name: "Bench" }),
  ],
  [
    "saving a door contact",
    "Devices/InvokeApi",
    "email",
    () => manager.setDeviceData(findHeld("Front door")),
    () => ({
      panelId: 1001,
      deviceId: 1,
      newName: "Front door",
      deviceType: 2,
      securityMode: 16,
      chime: true,
      bypass: 0,
      partition: 6,
      methodToInvoke: "ModifyDevice",
    }),
  ],
  [
    "saving a keypad",
    "Devices/InvokeApi",
    "email",
    () => manager.setDeviceData(findHeld("Entrance keypad")),
    () => ({
      panelId: 1001,
      deviceId: 1,
      newName: "Entrance keypad",
      isBeepEnable: true,
      fullExitBeepsEnabled: true,
      isOutdoorMode: null,
      doorBellEnabled: null,
      methodToInvoke: "ModifyTagReaderKeypad",
    }),
  ],
  [
    "saving a tag",
    "Panels/ModifyTag",
    "userName",
    () => manager.setDeviceData({ ...findHeld("Dana's tag").attributes, accessCode: "" }),
    () => ({ panelId: 1001, deviceId: 1, name: "Dana's tag", accessCode: "" }),
  ],
  [
    "saving a siren",
    "Devices/InvokeApi",
    "email",
    () => manager.setDeviceData(findHeld("Siren")),
    () => ({
      panelId: 1001,
      deviceId: 1,
      newName: "Siren",
      deviceType: 24,
      methodToInvoke: "RenameDevice",
    }),
  ],
  [
    "saving a module's output",
    "Panels/ModifyDevice",
    "userName",
    () => manager.setDeviceData(findHeld("MIMO-4-3")),
    () => ({ panelId: 1001, deviceId: key("MIMO-4-3"), name: "MIMO-4-3" }),
  ],
  [
    "saving a motion detector",
    "ZolDevices/ModifyDevice",
    "userName",
    () => {
      // Spreading the attributes gives a plain record to change, and the held model keeps its own
      // value. With night alone set, `partition` becomes 0 + 4 = 4.
      const { attributes } = findHeld("Living room");
      return manager.setDeviceDataWithPetImmune({ ...attributes, nightPartition: true });
    },
    () => ({
      panelId: 1001,
      deviceId: key("Living room"),
      modifyDeviceParameters: {
        deviceType: "PirMotionDetector",
        deviceName: "Living room",
        securityMode: 8,
        chime: false,
        bypass: 0,
        petImmune: false,
        partition: 4,
      },
    }),
  ],
  [
    "removing a siren",
    "Devices/InvokeApi",
    "email",
    () => manager.removeDevice(findHeld("Siren")),
    () => ({ panelId: 1001, deviceType: 24, deviceId: 1, methodToInvoke: "RemoveDevice" }),
  ],
  [
    "removing an extender",
    "ZolDevices/RemoveDevice",
    "userName",
    () => manager.removeZolDevice(findHeld("Garage")),
    () => ({ panelId: 1001, deviceType: 208, deviceId: key("Garage"), isForced: false }),
  ],
  [
    "unlocking a keypad",
    "panels/SetDeviceLockoutState",
    "userName",
    () => manager.setDeviceLockoutState(findHeld("Entrance keypad")),
    () => ({ isLockout: false, deviceId: key("Entrance keypad") }),
  ],
  ...(
    [
      ["removing a Z-Wave device", "removeZwaveDevice", "RemoveDevice"],
      ["cancelling the removal of a Z-Wave device", "abortRemoveZwaveDevice", "AbortRemoveDevice"],
      ["adding a Z-Wave device", "addNewZwaveDevice", "AddDevice"],
      ["cancelling the addition of a Z-Wave device", "abortAddNewZwaveDevice", "AbortAddDevice"],
    ] as const
  ).map(
    ([what, name, methodToInvoke]): Row => [
      what,
      "zwave/InvokeApi",
      "email",
      () => manager[name](garage),
      () => ({ panelId: garage, methodToInvoke }),
    ],
  ),
  [
    "replacing a failed Z-Wave device",
    "zwavedevices/replacefailingnode",
    "userName",
    () => manager.replacefailingnode(findHeld("Garden lights")),
    () => ({ deviceId: key("Garden lights") }),
  ],
  [
    "making the Z-Wave controller the primary one",
    "zwave/InvokeApi",
    "email",
    () => manager.SetControllerToPrimary(),
    () => ({ role: 0, methodToInvoke: "ChangeDongleRole" }),
  ],
  ...(
    [
      ["joining another Z-Wave network", "joinExistingNetwork", 4],
      ["leaving a Z-Wave network", "ExcludeFromExistingNetwork", 5],
      ["cancelling the joining of a Z-Wave network", "abortJoinExistingNetwork", 6],
    ] as const
  ).map(
    ([what, name, operation]): Row => [
      what,
      "zwave/InvokeApi",
      "email",
      () => manager[name](),
      () => ({ operation, methodToInvoke: "ManageControllerProcess" }),
    ],
  ),
  [
    "adding a device to an extender",
    "Panels/AddDevice",
    "userName",
    () => manager.addNewDevice(garage, { ...newDevice, ownerCode: "1111" }),
    () => ({ ...learned, panelId: garage, isChime, accessCode: "1111" }),
  ],
  [
    "adding a device to the hub",
    "Panels/AddDevice",
    "userName",
    () => manager.addNewDevice("1001", { ...newDevice, ownerCode: null }),
    () => ({ ...learned, isChime }),
  ],
  [
    "cancelling the addition of a device",
    "Devices/InvokeApi",
    "email",
    () => manager.abortAddDevice(garage),
    () => ({ panelId: garage, methodToInvoke: "AbortAddDevice" }),
  ],
  [
    "cancelling the addition of an extender",
    "Panels/AbortRepeaterAddition",
    "userName",
    () => manager.abortAddRepeater(garage),
    () => ({ repeaterPanelId: String(garage) }),
  ],
  [
    "switching a Z-Wave device on",
    "ZWaveDevices/ExecuteActions",
    "userName",
    () => controlDevice(findHeld("Garden lights"), { SWITCH_BINARY_Value: 255 }),
    () => ({
      panelId: 1001,
      deviceId: key("Garden lights"),
      actions:
        '{"ZwaveActions":[{"ClassName":"COMMAND_CLASS_SWITCH_BINARY","ActionName":"SWITCH_BINARY_SET","ActionValues":[{"ActionKey":"Switch Value","ActionValue":255}]}]}',
    }),
  ],
])("%s sends %s", async (_what, path, accountField, send, fields) => {
  // Worked out before the command is sent, so that the look-ups of keys see the devices as they
  // were, even in rows that remove one.
  const expected = { ...account, ...fields() };
  expect(await send()).toMatchObject({ kind: "reply", reply: { Response: 0 } });
  // `toEqual` fails on a surplus field but ignores undefined ones. That is why the row with
  // `ownerCode: null` can leave out `accessCode`.
  expect(sent()).toEqual([path, accountField, expected]);
});

test("only a Z-Wave device that doesn't answer can be removed by force", async () => {
  // The device still answers, so the simulator refuses with 31 and the device stays for the second
  // attempt.
  expect(await manager.forceRemoveZwaveDevice(findHeld("Garden lights"))).toMatchObject({
    reply: { Response: 31 },
  });
  house.simulator.house().change("Garden lights", { hasSupervisionFault: true });
  vi.advanceTimersByTime(1000);
  await manager.forceRemoveZwaveDevice(findHeld("Garden lights"));
  // This command names the device by `Id`, not by `PkId` as the replacement of a failed device
  // does.
  expect(sent()[2]).toMatchObject({ deviceId: id("Garden lights"), panelId: 1001 });
  // `device` throws for a name that the house lacks, which proves the removal.
  expect(() => house.simulator.house().device("Garden lights")).toThrow();
});

test("the caller learns that the removal of a device was refused or has failed", async () => {
  house.simulator.house().hub.state.ArmType = 0;
  const siren = findHeld("Siren");
  // A refusal reaches the caller as a reply with its code, here 175, whereas the server error
  // below becomes an outcome of the kind "failure".
  expect(await manager.removeDevice(siren)).toMatchObject({ reply: { Response: 175 } });
  vi.advanceTimersByTime(1000);
  house.simulator.faults.add({ status: 500 });
  expect(await manager.removeDevice(siren)).toMatchObject({ kind: "failure" });
  // Neither attempt may have removed the siren from the house.
  expect(house.simulator.house().device("Siren")).toBeTruthy();
});

test("if the reply to the removal of a device lacks its response code, the user sees a message", async () => {
  const messages: string[] = [];
  const listening = PubSubService.subscribe("openPopup", ({ popupName }) =>
    messages.push(popupName),
  );
  // Neither body has a `Response`. The second shows that a `Value` of true alone doesn't count as
  // success.
  for (const text of ["{}", '{"Value":true}']) {
    vi.advanceTimersByTime(1000);
    // Makes a new `Response` for each call, since a body can be read only once.
    vi.stubGlobal("fetch", async () => new Response(text));
    expect(await manager.removeDevice(findHeld("Siren"))).toMatchObject({ kind: "failure" });
  }
  listening.remove();
  // Exactly one message for each of the two replies, so a message shown twice would fail too.
  expect(messages).toEqual(["message", "message"]);
});

test("a device gets its new name only after the server has accepted it", async () => {
  const siren = findHeld("Siren");
  // The name is taken. The server reports that as success with the value false, which `rename`
  // turns into the code for a duplicate name, so `renameDevice` skips the update in the app.
  expect(await manager.renameDevice(siren, "Back door")).toMatchObject({ reply: { Response: 88 } });
  expect(siren.get("Name")).toBe("Siren");
  await manager.renameDevice(siren, "Horn");
  // Read from the same model as before: the accepted name is written into the held device without
  // waiting for new records.
  expect(siren.get("Name")).toBe("Horn");
});
