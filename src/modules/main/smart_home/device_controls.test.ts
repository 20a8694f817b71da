/*
 * Runs the controls of `device_controls` against a simulated house and checks which command is
 * sent, what is shown meanwhile, and when a wish ends. A test changes the simulated devices,
 * fetches them with `takeDevices`, asks for a state through `deviceWish` and then moves the fake
 * clock. Commands are read back from the requests that the simulator has recorded. Where
 * `nodesMood` is `silent`, the devices don't carry out commands, so a new state is reported only
 * if the test sets it.
 */
import { expect, test, vi } from "vitest";
import { PubSubService } from "@/base/bus";
import type { Device } from "@/services/devices/device";
import { devicesManager } from "@/services/devices/devices_manager";
import type { ZwaveLedBulb } from "@/services/devices/kinds/zwave_led_bulb";
import { pollingRecord } from "@/services/polling/polling_record";
import { findHeld, useSimulatedHouse } from "@/testing/simulated_house";
import type { ZwaveAction } from "@/wire/zwave";
import { setAttributes } from "../../../../simulator/zwave_nodes";
import type { BulbLight } from "./bulb_light";
import {
  brokenGlass,
  garageDoor,
  heating,
  level,
  light,
  lock,
  onOff,
  relay,
} from "./device_controls";
import { type DeviceControl, deviceWish, isAwaited } from "./device_wish";

const house = useSimulatedHouse();

/**
 * Builds the expected action from its name. The class is the name up to its last underscore:
 * `SWITCH_BINARY_SET` gives `COMMAND_CLASS_SWITCH_BINARY`. `DOOR_LOCK_OPERATION_SET` would give a
 * class that ends in `_OPERATION`, so the row for the lock overrides it.
 */
const plain = (name: string, values: Record<string, number | string>) => ({
  ClassName: `COMMAND_CLASS_${name.slice(0, name.lastIndexOf("_"))}`,
  ActionName: name,
  ActionValues: Object.entries(values).map(([ActionKey, ActionValue]) => ({
    ActionKey,
    ActionValue,
  })),
});

/**
 * The colour is sent as JSON inside a string and compared as text, so the order of the keys and
 * the missing spaces matter. The inner array is joined with commas when it is put into the
 * template.
 */
const cold = `[${[0, 255, 0, 0, 0].map((value, id) => `{"colorComponentId":${id},"value":${value}}`)}]`;
/**
 * Asks for set point type 1 together with mode 2. The command is still expected to carry type 2,
 * because the type follows the mode.
 */
const heat = { mode: 2, fan: 0, setPointType: 1, setPoint: 19, scale: 0 } as const;

// biome-ignore lint/suspicious/noExplicitAny: each kind is asked for values of its own
type AnyControl = DeviceControl<any, any>;

test.each<[device: string, name: string, AnyControl, wanted: unknown, actions: object[]]>([
  ["a switch", "Garden lights", onOff, true, [plain("SWITCH_BINARY_SET", { "Switch Value": 255 })]],
  [
    "a dimmer",
    "Dining table",
    level,
    99,
    [plain("SWITCH_MULTILEVEL_SET", { Value: "99", "Dimming Duration": "4" })],
  ],
  [
    "a module's output",
    "MIMO-4-3",
    relay,
    true,
    [plain("SWITCH_BINARY_SET", { "Switch Value": 255 })],
  ],
  [
    "a door lock",
    "Front door lock",
    lock,
    false,
    [
      {
        ...plain("DOOR_LOCK_OPERATION_SET", { "Door Lock Mode": 0 }),
        ClassName: "COMMAND_CLASS_DOOR_LOCK",
      },
    ],
  ],
  [
    "a colour bulb",
    "Kids RGB Led Bulb",
    light,
    { color: [0, 255, 0, 0, 0], level: 50 },
    [
      {
        FormattingVersion: 0,
        ...plain("SWITCH_COLOR_SET", {
          Value: `{"properties1":{"colorComponentCount":5,"reserved":0}, "vg1":${cold}}`,
        }),
      },
      plain("SWITCH_MULTILEVEL_SET", { Value: "50", "Dimming Duration": "0" }),
    ],
  ],
  [
    "a thermostat",
    "Heating",
    heating,
    heat,
    [
      plain("THERMOSTAT_MODE_SET", { Mode: "2" }),
      plain("THERMOSTAT_SETPOINT_SET", {
        "Setpoint Type": "2",
        Precision: "0",
        Size: "1",
        Scale: "0",
        Value: "19",
      }),
    ],
  ],
  [
    "a garage door",
    "GARAGE DOOR CONTROLLER-8",
    garageDoor,
    255,
    [
      {
        FormattingVersion: 0,
        ...plain("BARRIER_OPERATOR_SET", { value: '{"targetValue":255}' }),
      },
    ],
  ],
])(
  "%s is sent a command, and shows the new state only once a poll has returned that state",
  async (_device, name, control, wanted, actions) => {
    await house.takeDevices();
    const device = findHeld(name);
    const before = control.report(device);
    void deviceWish(device, control).ask(wanted);
    // Moving the clock by 0 ms lets the request go out, but leaves the simulated device no time to
    // react.
    await vi.advanceTimersByTimeAsync(0);
    const [body] = house.simulator.sent("ExecuteActions");
    expect(body).toMatchObject({ panelId: 1001, deviceId: device.id });
    expect(JSON.parse(String(body?.actions)).ZwaveActions).toEqual(actions as ZwaveAction[]);
    // The wish is pending, yet `report` still gives the old state: a control reads only what the
    // device has reported, never what was asked for.
    expect([isAwaited(device), control.report(device)]).toEqual([true, before]);

    await vi.advanceTimersByTimeAsync(1000);
    await house.takeDevices();
    expect(isAwaited(device)).toBe(false);
    // Compared with the old report and not with `wanted`, since a thermostat may end up with
    // another set point type than the requested one.
    expect(control.report(findHeld(name))).not.toEqual(before);
  },
);

// The rows follow the steps of `light.isReached`. The wanted level is the reported one, so the
// colour decides. A different reported colour keeps the wish open, a bulb without a colour report
// counts as done, and at level 0 the colour isn't compared at all.
test.each([
  ["that reports its colour has to report the new one", "60", true, true],
  ["that never reports its colour only has to report its brightness", "60", false, false],
  ["that stays off may keep its old one", "0", true, false],
])("after a new colour was chosen, a bulb %s", async (_title, level, isReported, isUnderWay) => {
  const home = house.simulator.house();
  home.hub.nodesMood = "silent";
  const { attributes: all } = home.device("Kids RGB Led Bulb");
  const kept = all?.filter(({ name }) => isReported || !name.includes("COLOR_REPORT"));
  home.change("Kids RGB Led Bulb", { attributes: kept });
  setAttributes(home.device("Kids RGB Led Bulb"), { SWITCH_MULTILEVEL_Value: level });
  await house.takeDevices();
  const bulb = findHeld("Kids RGB Led Bulb") as ZwaveLedBulb;
  // The level is taken over from the report, so that only the colour is new.
  void deviceWish(bulb, light).ask({ ...light.report(bulb), color: [0, 0, 7, 0, 0] } as BulbLight);
  await vi.advanceTimersByTimeAsync(1000);
  // Fired by hand, without another `takeDevices`: the wish is checked against the attributes that
  // were set above.
  pollingRecord.pollingModel.trigger("sync");
  expect(isAwaited(bulb)).toBe(isUnderWay);
});

test("a thermostat that was switched on and off again has reached its state, although the type of its set point has changed", async () => {
  const values = { THERMOSTAT_MODE_Mode: "0", THERMOSTAT_SETPOINT_SetpointType: "1" };
  const thermostat = house.simulator.house().device("Heating");
  house.simulator.house().hub.nodesMood = "silent";
  setAttributes(thermostat, values);
  await house.takeDevices();
  const wish = deviceWish(findHeld("Heating"), heating);
  const off = heating.report(findHeld("Heating"));
  void wish.ask(heat);
  // Asked before the first command has been answered. The wish that counts is now the old state,
  // with set point type 1, while the thermostat is about to report type 2. `heating.isReached`
  // puts the wanted type into both sides of its comparison, so this difference doesn't keep the
  // wish open.
  void wish.ask(off as typeof heat);
  setAttributes(thermostat, { ...values, THERMOSTAT_SETPOINT_SetpointType: "2" });
  await house.takeDevices();
  // Shorter than the 20 s after which a thermostat is called silent in the table further down, so
  // it isn't lost patience that ends the wish.
  await vi.advanceTimersByTimeAsync(12_000);
  pollingRecord.pollingModel.trigger("sync");
  expect(wish.pending).toBeUndefined();
});

test("after a glass break detector is reset, the app still shows broken glass until a poll says otherwise", async () => {
  await house.takeDevices();
  const detector = findHeld("GLASS BREAK DETECTOR-7");
  void deviceWish(detector, brokenGlass as AnyControl).ask(false);
  await vi.advanceTimersByTimeAsync(0);
  // The reset goes out as a change of the device, not as a Z-Wave action, so it is looked up under
  // `ModifyDevice`.
  expect(house.simulator.sent("ModifyDevice")[0]?.modifyDeviceParameters).toEqual({
    deviceType: "ZWaveController",
    zwaveDeviceType: "GlassBreakDetector",
    deviceName: "GLASS BREAK DETECTOR-7",
    glassBreakBrokenState: false,
  });
  expect(brokenGlass.report(detector as never)).toBe(true);
  await house.takeDevices();
  expect(brokenGlass.report(findHeld("GLASS BREAK DETECTOR-7") as never)).toBe(false);
});

/**
 * Gives the name and the first value of the first action in the latest command, such as
 * `SWITCH_BINARY_SET` and 255. Earlier commands of the same test are ignored, and so are further
 * actions in the same request.
 */
const sentValue = () => {
  const [action] = JSON.parse(String(house.simulator.sent("ExecuteActions").at(-1)?.actions))
    .ZwaveActions as ZwaveAction[];
  return [action?.ActionName, action?.ActionValues?.[0]?.ActionValue];
};

/**
 * Passed to `change`, this replaces the whole list of attributes, so the device no longer has
 * those that aren't named here. `setAttributes` is used where the others should stay.
 */
const attributes = (values: Record<string, string>) => ({
  attributes: Object.entries(values).map(([name, value]) => ({ name, value })),
});

/**
 * Turns the simulated "Garden lights" into the device that a test needs, and asks it for a state.
 * It returns once the command is out but before the device has reacted, so a caller can still read
 * the old report.
 */
async function ask(fields: object, control: AnyControl, wanted: unknown): Promise<Device> {
  house.simulator.house().change("Garden lights", fields);
  // Drops the held devices, so that the one found below is made from the changed fields.
  devicesManager.reset();
  await house.takeDevices();
  const device = findHeld("Garden lights");
  void deviceWish(device, control).ask(wanted);
  await vi.advanceTimersByTimeAsync(0);
  return device;
}

// The wanted `false` differs from the reversal flag `true`, so `onOff.send` sends 255 for off. In
// the report, a value other than 255 likewise reads as on.
test("for a switch that is wired the other way round, on and off are swapped in reports and commands", async () => {
  const additionalData = JSON.stringify({ reverseSwitch: true });
  expect(onOff.report(await ask({ additionalData }, onOff, false))).toBe(true);
  expect(sentValue()).toEqual(["SWITCH_BINARY_SET", 255]);
});

/**
 * Both values start at 0 and the generic type is that of a dimmer, so the supported classes alone
 * decide which command is used.
 */
const dimmerWith = (SUPPORTED_CLASS: string) =>
  attributes({
    GENERIC_DEVICE_TYPE: "GENERIC_TYPE_SWITCH_MULTILEVEL",
    SUPPORTED_CLASS,
    SWITCH_MULTILEVEL_Value: "0",
    SWITCH_BINARY_Value: "0",
  });

// The device never reports level 40, because it was only told to switch on. The wish ends all the
// same: `level.news` includes the switch's value for such a dimmer, and that value has changed.
test("a dimmer that only understands the commands for switches is switched on if its level is raised from 0", async () => {
  const dimmer = await ask(dimmerWith("COMMAND_CLASS_SWITCH_BINARY"), level, 40);
  expect(sentValue()).toEqual(["SWITCH_BINARY_SET", 255]);
  await vi.advanceTimersByTimeAsync(1000);
  await house.takeDevices();
  expect(isAwaited(dimmer)).toBe(false);
});

test("a dimmer that also understands the commands for switches is dimmed, and only its level shows that it has reacted", async () => {
  house.simulator.house().hub.nodesMood = "silent";
  const classes = "COMMAND_CLASS_SWITCH_MULTILEVEL,COMMAND_CLASS_SWITCH_BINARY";
  const dimmer = await ask(dimmerWith(classes), level, 40);
  expect(sentValue()).toEqual(["SWITCH_MULTILEVEL_SET", "40"]);
  // The order matters: the switch's value changes first and must not count as news, as this dimmer
  // isn't used as a switch. Only then does the level change and end the wish.
  for (const [name, isStillAwaited] of [
    ["SWITCH_BINARY_Value", true],
    ["SWITCH_MULTILEVEL_Value", false],
  ] as const) {
    setAttributes(house.simulator.house().device("Garden lights"), { [name]: "40" });
    await house.takeDevices();
    expect(isAwaited(dimmer)).toBe(isStillAwaited);
  }
});

test.each([
  [
    "that also understands the commands for switches is switched off by its mode",
    "THERMOSTAT_MODE,COMMAND_CLASS_SWITCH_BINARY",
    0,
    ["THERMOSTAT_MODE_SET", "0"],
  ],
  [
    "that only understands the commands for switches is switched on",
    "SWITCH_BINARY",
    1,
    ["SWITCH_BINARY_SET", 255],
  ],
  [
    "without a temperature that can be set is switched on by the general command",
    "THERMOSTAT_SETPOINT",
    1,
    ["BASIC_SET", 255],
  ],
])("a thermostat %s", async (_title, classes, mode, sent) => {
  // The prefix is added once, in front of the whole text. A second class in a row of the table
  // therefore has to carry its own `COMMAND_CLASS_`.
  const SUPPORTED_CLASS = `COMMAND_CLASS_${classes}`;
  const data = { ...heat, mode, setPoint: undefined };
  await ask({ subType: 8, ...attributes({ SUPPORTED_CLASS }) }, heating, data);
  expect(sentValue()).toEqual(sent);
});

test("a device that turns out to be a door lock gets a lock's commands from then on", async () => {
  const unknown = { subType: 99, ...attributes({ SUPPORTED_CLASS: "COMMAND_CLASS_BASIC" }) };
  const device = await ask(unknown, onOff, false);
  // Lets the first command be carried out and reported before the same device comes back as a
  // lock.
  await vi.advanceTimersByTimeAsync(1000);
  await house.takeDevices();
  const fields = { subType: 64, ...attributes({ SUPPORTED_CLASS: "COMMAND_CLASS_DOOR_LOCK" }) };
  expect((await ask(fields, lock, true)).id).toBe(device.id);
  expect(sentValue()).toEqual(["DOOR_LOCK_OPERATION_SET", 255]);
});

// Without a value for the switch or for `BASIC_Value`, `onOff.report` falls back to 255, which
// reads as on. Asking for off sends 0.
test("an unknown Z-Wave device gets the general command `BASIC_SET`, and is shown as on until it reports its state", async () => {
  const fields = { subType: 99, ...attributes({ SUPPORTED_CLASS: "COMMAND_CLASS_BASIC" }) };
  expect(onOff.report(await ask(fields, onOff, false))).toBe(true);
  expect(sentValue()).toEqual(["BASIC_SET", 0]);
});

/**
 * Lies far ahead of the fake clock, so the device counts as having reported after the command.
 */
const news = { updateTime: "2100-01-01T00:00:00Z" };
const cut = { ...news, hasSupervisionFault: true };
const on = { SWITCH_BINARY_Value: "255" };
/**
 * A device with the wake-up class gets 31 minutes of patience, which is the 1860 s in the table.
 */
const sleepy = { SUPPORTED_CLASS: "COMMAND_CLASS_THERMOSTAT_MODE,COMMAND_CLASS_WAKE_UP" };
const green = { color: [0, 0, 0, 255, 0], level: 50 };

// Without a patience of its own, a control waits 20 s. A fresh report with the old state is
// excused only where `isBrief` allows it: a relay that was switched on may already be off again,
// but a switch that should go off and stays on is called silent. A report that comes with a
// supervision fault excuses nothing.
test.each<[string, string, string, AnyControl, unknown, object?, Record<string, string>?]>([
  ["a switch that reports nothing", "called silent after 20 s", "Garden lights", onOff, true],
  ["a gate's relay that is off again", "never called silent", "Garden lights", onOff, true, news],
  ["an output that is open again", "never called silent", "MIMO-4-3", relay, true, news],
  ["a switch that stays on", "called silent after 20 s", "Garden lights", onOff, false, news, on],
  ["a switch that gets cut off", "called silent after 20 s", "Garden lights", onOff, true, cut],
  ["a dimmer, which may be a shutter", "called silent after 60 s", "Dining table", level, 99],
  ["a colour bulb", "called silent after 20 s", "Kids RGB Led Bulb", light, green],
  ["a thermostat", "called silent after 20 s", "Heating", heating, heat],
  ["one that sleeps", "called silent after 1860 s", "Heating", heating, heat, {}, sleepy],
])("%s is %s", async (_device, told, name, control, wanted, report = {}, before = {}) => {
  const home = house.simulator.house();
  home.hub.nodesMood = "silent";
  setAttributes(home.device(name), before);
  await house.takeDevices();
  const device = findHeld(name);
  const start = Date.now();
  let words = "never called silent";
  const toast = PubSubService.subscribe("openToast", () => {
    words = `called silent after ${(Date.now() - start) / 1000} s`;
  });
  void deviceWish(device, control).ask(wanted);
  // Changed after the command was given, so that the report can count as an answer to it.
  home.change(name, report);
  await house.takeDevices();
  expect(isAwaited(device)).toBe(true);
  // An hour is longer than the longest patience, 1860 s, so each wish has ended by now, with or
  // without a toast.
  await vi.advanceTimersByTimeAsync(60 * 60_000);
  expect([words, isAwaited(device)]).toEqual([told, false]);
  toast.remove();
});

test("a thermostat that has reported while the phone slept isn't called silent", async () => {
  house.simulator.house().hub.nodesMood = "silent";
  await house.takeDevices();
  const toast = vi.fn();
  const { remove } = PubSubService.subscribe("openToast", toast);
  const sleepAfter = async (report: object) => {
    void deviceWish(findHeld("Heating"), heating).ask(heat);
    // Sets the clock forward without running any timers, as if the phone had slept for an hour.
    // The wish finds out that its time is over only at the `sync` below.
    vi.setSystemTime(Date.now() + 3_600_000);
    house.simulator.house().change("Heating", report);
    await house.takeDevices();
    pollingRecord.pollingModel.trigger("sync");
    return toast.mock.calls.length;
  };
  // The mock counts on through both rounds. The first has a fresh report, which `heating.isBrief`
  // accepts after an absence, so the count stays 0. In the second nothing was reported after the
  // command, which adds one toast.
  expect([await sleepAfter(news), await sleepAfter({})]).toEqual([0, 1]);
  remove();
});

// A reported "off" normally excuses a switch that was asked to go on, since `onOff.isBrief` allows
// for relays that fall back. Here it may just as well be the result of the first command, so it
// proves nothing about the second.
test('a switch that is turned off and on again is called silent if it only reports "off"', async () => {
  const home = house.simulator.house();
  home.hub.nodesMood = "silent";
  const report = async (value: string, updateTime: string) => {
    home.change("Garden lights", { updateTime });
    setAttributes(home.device("Garden lights"), { SWITCH_BINARY_Value: value });
    await house.takeDevices();
  };
  await report("255", "2100-01-01T00:00:00Z");
  const toast = vi.fn();
  const { remove } = PubSubService.subscribe("openToast", toast);
  const wish = deviceWish(findHeld("Garden lights"), onOff);
  void wish.ask(false);
  void wish.ask(true);
  // One second newer than the first report, so it counts as a later one.
  await report("0", "2100-01-01T00:00:01Z");
  expect(wish.pending).toBe(true);
  await vi.advanceTimersByTimeAsync(20_000);
  expect(toast).toHaveBeenCalledTimes(1);
  remove();
});

test.each([
  [
    "the toast on the device's own screen leaves out the name",
    "#zwaves/",
    "Connection timeout. Try again later.",
  ],
  [
    "the toast in the list names the device",
    "#zwaves",
    "Front door lock: Connection timeout. Try again later.",
  ],
])("if a device doesn't react to a command, %s", async (_where, address, words) => {
  const toast = vi.fn();
  const { remove } = PubSubService.subscribe("openToast", toast);
  house.simulator.house().hub.nodesMood = "silent";
  await house.takeDevices();
  const device = findHeld("Front door lock");
  void deviceWish(device, lock).ask(false);
  // Set after the command but before the 20 s are over: the words depend on the screen that is
  // open when the toast appears. Only the address that ends in a slash gets the device's id.
  location.hash = address.endsWith("/") ? `${address}${device.id}` : address;
  await vi.advanceTimersByTimeAsync(20_000);
  expect(toast.mock.calls).toEqual([[words]]);
  remove();
});
