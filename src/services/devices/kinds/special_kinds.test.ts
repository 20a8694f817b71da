/*
 * Checks the kinds of device with behaviour of their own against a simulated hub. Most tests
 * change a record in the simulated house, let the app poll it with `takeDevices`, and then compare
 * the commands and requests that reached the simulator. A change to a record therefore shows up in
 * the models only after the next poll. The garage-door cases and the first lock-sensor test build
 * a model directly from attributes instead, so that nothing but those values decides the result.
 * Time is simulated too, so work that waits goes on only when a test advances the timers.
 */
import { expect, test, vi } from "vitest";
import { PubSubService } from "@/base/bus";
import { codes } from "@/codes";
import { resetDevice } from "@/services/devices/commands/reset_device";
import { devicesManager } from "@/services/devices/devices_manager";
import { hasCloseOutput, setSmokeCannonConfigurations } from "@/services/devices/smoke_cannon";
import { errorManager } from "@/services/requests/error_manager";
import { isAccepted } from "@/services/requests/sync";
import { endHub } from "@/services/session/lifetime";
import { findHeld, useSimulatedHouse } from "@/testing/simulated_house";
import type { DeviceRecord } from "@/wire/devices";
import type { ModifiableZwaveDevice } from "./modifiable_zwave_device";
import {
  garageDoorTroubles,
  ZwaveGarageDoorController,
} from "./zwave_garage_door_controller_device";
import { ZwaveLockSensor } from "./zwave_lock_sensor";
import type { ZwaveMimo } from "./zwave_mimo";

/**
 * Both attributes hold JSON text, not objects: a list of reports, which the models have to parse.
 */
const configurationReport = "COMMAND_CLASS_CONFIGURATION.CONFIGURATION_REPORT";
const doorReport = "COMMAND_CLASS_BARRIER_OPERATOR.BARRIER_OPERATOR_REPORT";

const house = useSimulatedHouse();
/**
 * The kind is only asserted for the compiler. A device of another class is not noticed here, but
 * only when a method is missing.
 */
const find = <Kind>(name: string) => findHeld(name) as Kind;
const attributesOf = (values: Record<string, string>) =>
  Object.entries(values).map(([name, value]) => ({ name, value }));

/** The Z-Wave commands that were sent, each with its first value. */
const actions = () =>
  house.simulator
    .sent("ExecuteActions")
    .flatMap(({ actions: text }) =>
      JSON.parse(String(text)).ZwaveActions.map(
        ({ ActionName, ActionValues: [value] }: { ActionName: string; ActionValues: object[] }) => [
          ActionName,
          JSON.parse((value as { ActionValue: string }).ActionValue),
        ],
      ),
    );

test("when a module is added, the app reads its settings and sets up its outputs, but only once", async () => {
  // Without notes the module counts as not set up yet. `RecognizedDeviceType` is the attribute by
  // which the class of the model is looked up.
  house.simulator.house().change("MIMO-4", {
    additionalData: null,
    attributes: attributesOf({ RecognizedDeviceType: "Mimo" }),
  });
  await house.takeDevices();
  const read = (...numbers: number[]) =>
    numbers.map((parameterNumber) => ["CONFIGURATION_GET", { parameterNumber }]);
  const sent = actions();
  // Ten of the twelve commands are the reads of parameters 3 to 7 and 9 to 13. `arrayContaining`
  // leaves their order open.
  expect(sent).toHaveLength(12);
  expect(sent).toEqual(
    expect.arrayContaining([...read(3, 4, 5, 6, 7), ...read(9, 10, 11, 12, 13)]),
  );
  const closed = { properties1: { size: 1, reserved: 0, mdefault: 0 }, configurationValue: [0] };
  expect(sent).toContainEqual(["CONFIGURATION_SET", { parameterNumber: 1, ...closed }]);

  // The note has to reach the server's record, since the next poll brings back what is stored
  // there.
  const notes = { isFirstTimeSetOutputConfigurationsValues: true };
  expect(JSON.parse(house.simulator.house().device("MIMO-4").additionalData ?? "")).toEqual(notes);
  await house.takeDevices();
  // Neither a second poll nor a copy of the model may repeat the set-up, so the total stays at 12.
  devicesManager.getDeviceByPkId(house.simulator.house().device("MIMO-4").PkId)?.clone();
  expect(actions()).toHaveLength(12);
});

test('the inputs and outputs of a smoke cannon are named after what they do, such as "Arm" and "Smoke"', async () => {
  await house.takeDevices();
  const module = find<ZwaveMimo>("MIMO-4");
  // Writes an assignment into the model alone and validates it. `fire` is a text while the others
  // are numbers, so both forms have to be accepted.
  const useEndpoints = (liquid: number, error: number) => {
    const smokeCannonEndpointsConfigurations = { liquid, error, arm: 3, fire: "4" };
    module.set({ additionalData: JSON.stringify({ smokeCannonEndpointsConfigurations }) });
    return module.validateSmokeCannonEndpointsConfigurations();
  };
  // Two roles on endpoint 2 are refused. The valid call has to come last, because its assignment
  // stays in the model and is the one saved below.
  expect(useEndpoints(2, 2)).toBe(false);
  expect(useEndpoints(2, 1)).toBe(true);

  void setSmokeCannonConfigurations(module);
  await vi.advanceTimersByTimeAsync(1000);
  const names = house.simulator.sent("Panels/ModifyDevice").map(({ name }) => name);
  // The names follow the endpoints: `error` is 1, `liquid` is 2, `arm` is 3 and `fire` is 4, which
  // gets the name "Smoke".
  expect(names).toEqual(["Error", "Liquid", "Arm", "Smoke"]);
  expect(actions()).toHaveLength(10);
  expect(actions().at(-1)).toMatchObject([
    "CONFIGURATION_SET",
    { parameterNumber: 13, configurationValue: [15, 255] },
  ]);

  expect(hasCloseOutput(module)).toBe(false);
  // Endpoint 3 is the one assigned to `arm`. Its `Id` counts within the module, so the parent has
  // to match as well.
  const [output] = house.simulator.house().hub.devices.filter(({ Id, ParentDeviceId }) => {
    return ParentDeviceId === module.id && Id === 3;
  });
  Object.assign(output as DeviceRecord, {
    attributes: attributesOf({
      GENERIC_DEVICE_TYPE: "GENERIC_TYPE_SWITCH_BINARY",
      SWITCH_BINARY_Value: "255",
    }),
  });
  await house.takeDevices();
  expect(hasCloseOutput(module)).toBe(true);
});

test("a smoke cannon's outputs can swap names, although the server refuses a name that is in use", async () => {
  await house.takeDevices();
  const module = find<ZwaveMimo>("MIMO-4");
  // Returns the promise without awaiting it, so that the caller can advance the timers while the
  // requests are under way.
  const begin = (liquid: number, error: number, arm: number, fire: number) => {
    const smokeCannonEndpointsConfigurations = { liquid, error, arm, fire };
    module.set({ additionalData: JSON.stringify({ smokeCannonEndpointsConfigurations }) });
    return setSmokeCannonConfigurations(module);
  };
  // Reads the names from the hub's own records, so a model that is out of date can't affect the
  // result.
  const names = async () => {
    await vi.advanceTimersByTimeAsync(5000);
    const { devices } = house.simulator.house().hub;
    return devices
      .filter(({ ParentDeviceId }) => ParentDeviceId === module.id)
      .map(({ Name }) => Name);
  };
  void begin(1, 2, 3, 4);
  expect(await names()).toEqual(["Liquid", "Error", "Arm", "Smoke"]);
  // No poll has returned the new names yet.
  void begin(2, 1, 4, 3);
  expect(await names()).toEqual(["Error", "Liquid", "Smoke", "Arm"]);
  house.simulator.faults.add({ refuse: 101 }, { on: "Panels/ModifyDevice" });
  // The promise is kept and awaited only after `names` has advanced the timers. The refused rename
  // must be made up for, so every outcome still counts as accepted.
  const swapped = begin(1, 2, 3, 4);
  expect(await names()).toEqual(["Liquid", "Error", "Arm", "Smoke"]);
  expect((await swapped).every(isAccepted)).toBe(true);
  // Without the new names the swap doesn't count as saved.
  house.simulator.faults.add({ refuse: 101 }, { on: "Panels/ModifyDevice", times: 6 });
  const failed = begin(1, 2, 4, 3);
  expect(await names()).toEqual(["Liquid", "Error", "Arm", "Smoke"]);
  expect((await failed).every(isAccepted)).toBe(false);

  house.simulator.faults.add({ delay: 500 }, { on: "Panels/ModifyDevice", times: 4 });
  // Only endpoints 3 and 4 change here. The hub's session ends while the delayed requests are
  // under way, which leaves the interim names that a swap goes through: the wanted name with a
  // number after it.
  void begin(1, 2, 4, 3);
  endHub();
  expect((await names()).slice(2)).toEqual([
    expect.stringMatching(/^Smoke \d+$/),
    expect.stringMatching(/^Arm \d+$/),
  ]);
});

const { open, opening } = codes.garageDoorControllerStates;
const { preSuspended, suspended } = garageDoorTroubles;

// Each case gives the end of the title, the door's attributes, the expected status, and whether a
// command to open is sent. Only the pre-suspended door holds the command back; a suspended one
// still gets it.
test.each<[string, Record<string, string>, status: number, isSent: boolean]>([
  [
    "that reports the state 255 is shown as open",
    { [doorReport]: '[{"state":255}]', IsPreSuspended: "False" },
    open,
    true,
  ],
  [
    'that is open but pre-suspended ("Please try again") gets no second command to open',
    { [doorReport]: '[{"state":255}]', IsPreSuspended: "True" },
    preSuspended,
    false,
  ],
  [
    "that has suspended itself is shown as suspended, even if it reports that it is open",
    { [doorReport]: '[{"state":255}]', IsSuspended: "tRUE" },
    suspended,
    true,
  ],
  [
    "that reports the state 254 as a text instead of a number is shown as opening",
    { [doorReport]: '[{"state":"254"}]' },
    opening,
    true,
  ],
  [
    "whose report has no state is shown as suspended",
    { [doorReport]: '[{"state":null}]' },
    suspended,
    true,
  ],
  [
    "whose report can't be read is shown as suspended",
    { [doorReport]: "not JSON" },
    suspended,
    true,
  ],
  ["that hasn't reported its state yet is shown as suspended", {}, suspended, true],
])("a garage door %s", async (_case, values, status, isSent) => {
  // The `PkId` is that of a door in the simulated house, while the attributes are only those of
  // the case.
  const { PkId } = house.simulator.house().device("GARAGE DOOR CONTROLLER-8");
  const door = new ZwaveGarageDoorController({ PkId, attributes: attributesOf(values) });
  expect(door.getDeviceStatus()).toBe(status);
  await door.controlGarageDoor(true);
  expect(actions()).toEqual(isSent ? [["BARRIER_OPERATOR_SET", { targetValue: 255 }]] : []);
});

test("for a lock that is locked when vertical, the LED settings for locking and unlocking are swapped", () => {
  // Parameter 1 reports the interval, 30, and parameter 2 the LED setting, 2.
  const report = [1, 2].map((parameterNumber) => ({
    parameterNumber,
    configurationValue: [parameterNumber === 1 ? 30 : 2],
  }));
  const attributes = attributesOf({ [configurationReport]: JSON.stringify(report) });
  const sensor = new ZwaveLockSensor({ PkId: 1, lockedPosition: "Vertical", attributes });
  expect(sensor.getReportingInterval()).toBe(30);
  // The reported 2 becomes 1 because the model's position is vertical. With "Vertical" passed in,
  // the 2 comes back unchanged. A given value replaces the reported one: 3 has no counterpart and
  // stays, and the text "1" is swapped to 2 like a number.
  expect(sensor.getLEDIndication()).toBe(1);
  expect(sensor.getLEDIndication("Vertical")).toBe(2);
  expect(sensor.getLEDIndication(undefined, 3)).toBe(3);
  expect(sensor.getLEDIndication(undefined, "1")).toBe(2);
  // With neither reports nor a position, the defaults apply, and the LED setting isn't swapped.
  const silent = new ZwaveLockSensor({ PkId: 2 });
  expect(silent.getSettings()).toEqual({
    lockedPosition: "Horizontal",
    reportingInterval: 60,
    ledIndication: 1,
  });
});

test("if a lock sensor hasn't reported whether the lock is locked, the app asks the sensor", async () => {
  house.simulator.house().change("LOCK SENSOR-2", { isStateLocked: null });
  await house.takeDevices();
  const question = { v1AlarmType: 0, notificationType: 7, mevent: 0 };
  expect(actions()).toEqual([["NOTIFICATION_GET", question]]);
  // The first poll only causes the question. The answer changes the hub's record, so it takes a
  // second poll to reach the model.
  await house.takeDevices();
  expect(find<ZwaveLockSensor>("LOCK SENSOR-2").isStateLocked()).toBe(true);
});

test("if a lock sensor doesn't answer what the app asks by itself, no message is shown", async () => {
  const messages = vi.fn();
  const { remove } = PubSubService.subscribe("openPopup", messages);
  const { hub } = house.simulator.house();
  // The app still remembers the commands of earlier tests, whose hubs have counted from 1, too.
  for (let command = 0; command < 100; command += 1) hub.newCommandId();
  house.simulator.house().change("LOCK SENSOR-2", { isStateLocked: null });
  house.simulator.faults.add({ refuse: codes.errors.Timeout }, { on: "ExecuteActions" });
  await house.takeDevices();
  find<ZwaveLockSensor>("LOCK SENSOR-2").onModified();
  await vi.advanceTimersByTimeAsync(1000);
  // The hub has accepted this question, and reports later that it failed.
  const [{ commandId } = { commandId: 0 }] = hub.messages;
  // Covers the second way to fail: the command was accepted, and its failure arrives later as a
  // message that is matched by `commandId`.
  errorManager.setUserMessages([{ commandId, commandCode: 1 }]);
  // The count shows that the questions really were sent, so the silence isn't due to there being
  // nothing to report.
  expect([actions().length, messages.mock.calls]).toEqual([3, []]);
  // The bus is shared, so the subscription would otherwise outlive this test.
  remove();
});

test("after a reset, a glass-break detector no longer reports broken glass", async () => {
  await house.takeDevices();
  await resetDevice(find<ModifiableZwaveDevice>("GLASS BREAK DETECTOR-7"));
  // The first three fields are those that `introduce` adds to each such request; the reset itself
  // contributes only `glassBreakBrokenState`.
  expect(house.simulator.sent("ZolDevices/ModifyDevice")[0]?.modifyDeviceParameters).toEqual({
    deviceType: "ZWaveController",
    zwaveDeviceType: "GlassBreakDetector",
    deviceName: "GLASS BREAK DETECTOR-7",
    glassBreakBrokenState: false,
  });
  expect(house.simulator.house().device("GLASS BREAK DETECTOR-7").glassBreakBrokenState).toBe(
    false,
  );
});
