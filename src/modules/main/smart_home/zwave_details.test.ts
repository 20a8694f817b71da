/*
 * Drives the control screens of devices against a simulated house, and checks what they show and
 * which commands they send. A test usually changes a device in the simulator, lets takeDevices
 * bring the news to the app, shows a screen, and then reads its text or counts the ExecuteActions
 * requests. setBehind plays a pause of the app and the poll that ends it, and waits are made by
 * advancing fake timers. The tests share one screen variable: show replaces the screen before, and
 * the hook after each test removes the last one and resets polling.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { PubSubService } from "@/base/bus";
import type { ZwaveLedBulb } from "@/services/devices/kinds/zwave_led_bulb";
import { panelSettings } from "@/services/hub/panel_settings";
import { hubState } from "@/services/hub/panel_state";
import { navigationState } from "@/services/navigation/navigation_state";
import { pollingRecord } from "@/services/polling/polling_record";
import { updateAgent } from "@/services/polling/update_agent";
import { userManager } from "@/services/users/user_manager";
import { findHeld, useSimulatedHouse } from "@/testing/simulated_house";
import type { DeviceRecord } from "@/wire/devices";
import { setAttributes } from "../../../../simulator/zwave_nodes";
import { readLight } from "./bulb_light";
import DimmerControl from "./zwave_dimmer_detail";
import LockControl from "./zwave_doorlock_detail";
import GarageDoorControl from "./zwave_garage_door_controller_detail";
import GlassBreakControl from "./zwave_glass_break_detector_detail";
import BulbControl from "./zwave_ledbulb_detail";
import LockSensorControl from "./zwave_lock_sensor_detail";
import ModuleControl from "./zwave_mimo_detail";
import OutputControl from "./zwave_mimo_output_detail";
import SwitchControl from "./zwave_switch_detail";
import HeatingControl from "./zwave_thermostate_detail";

const house = useSimulatedHouse();
let screen: InstanceType<typeof SwitchControl> | undefined;
// Puts the hub back online, because one of the tests takes it offline.
beforeEach(() => void hubState.set({ IsPanelOffline: false }));
afterEach(() => {
  screen?.remove();
  updateAgent.resetPolling();
});

// biome-ignore lint/suspicious/noExplicitAny: each kind has a screen of its own
function show(Screen: any, name: string): void {
  screen?.remove();
  screen = new Screen({ model: findHeld(name) }).render() as typeof screen;
  document.body.append(screen?.el ?? "");
  // Tells the screen that it is on show, once its element has joined the document.
  screen?.triggerMethod("show");
}

/** What the screen says of the device, line by line. */
function told() {
  const text = screen?.find("[role=status]")?.textContent ?? "";
  // Cuts at line breaks together with the spaces around them and drops empty pieces. Without a
  // status area the list is empty.
  return text.split(/\s*\n\s*/).filter(Boolean);
}

/**
 * With these attributes the garage door is expected to read "Suspended", a state that stays on
 * show when others disappear.
 */
const suspended = [
  { name: "RecognizedDeviceType", value: "GarageDoorController" },
  { name: "IsSuspended", value: "true" },
];

// The fields change the device before its screen opens, and the last column is the state that must
// outlast the lost connection. The simulated detector reports broken glass by itself, so one row
// turns that off and the other passes no fields.
test.each<
  [look: string, name: string, Screen: unknown, fields?: Partial<DeviceRecord>, stillTold?: string]
>([
  ["a switch shows no state", "Garden lights", SwitchControl],
  ["a door lock shows no state", "Front door lock", LockControl],
  ["a colour bulb shows no state", "Kids RGB Led Bulb", BulbControl],
  ["a thermostat shows no state", "Heating", HeatingControl],
  ["a lock sensor shows no state", "LOCK SENSOR-2", LockSensorControl],
  ["a garage door shows no state", "GARAGE DOOR CONTROLLER-8", GarageDoorControl],
  [
    'a garage door still shows "Suspended"',
    "GARAGE DOOR CONTROLLER-8",
    GarageDoorControl,
    { attributes: suspended },
    "Suspended",
  ],
  [
    "a glass break detector shows no state",
    "GLASS BREAK DETECTOR-7",
    GlassBreakControl,
    { glassBreakBrokenState: false },
  ],
  [
    'a glass break detector still shows "Broken glass detected"',
    "GLASS BREAK DETECTOR-7",
    GlassBreakControl,
    {},
    "Broken glass detected",
  ],
])(
  "the screen of %s if the device has lost its connection",
  async (_, name, Screen, fields, stillTold) => {
    // The fault is spread in last, so no fields of a row can undo it.
    house.simulator.house().change(name, { ...fields, hasSupervisionFault: true });
    await house.takeDevices();
    show(Screen, name);
    const words = [name, stillTold, "Connection lost"].filter(Boolean);
    // For a row without a lasting state two lines are expected, so a state that stayed would show
    // up as a third and fail the test. Where three are expected, later lines don't matter.
    expect(told().slice(0, 3)).toEqual(words);
  },
);

/** Pretends that the app was paused, or that a poll has returned since. */
async function setBehind(isBehind: boolean): Promise<void> {
  updateAgent.agentModel.set({ isBehind });
  // Gives the screen time to draw the change before the test reads it.
  await vi.advanceTimersByTimeAsync(100);
}

// Same columns as in the table above, but here the connection holds and the app just can't tell
// yet whether its data is still current.
test.each<
  [look: string, name: string, Screen: unknown, fields?: Partial<DeviceRecord>, stillTold?: string]
>([
  ["a door lock shows no state until the next poll", "Front door lock", LockControl],
  ["a dimmer shows no state until the next poll", "Dining table", DimmerControl],
  ["a thermostat shows no state until the next poll", "Heating", HeatingControl],
  ["a lock sensor shows no state until the next poll", "LOCK SENSOR-2", LockSensorControl],
  [
    "a garage door shows no state until the next poll",
    "GARAGE DOOR CONTROLLER-8",
    GarageDoorControl,
  ],
  [
    'a garage door still shows "Suspended"',
    "GARAGE DOOR CONTROLLER-8",
    GarageDoorControl,
    { attributes: suspended },
    "Suspended",
  ],
  [
    "a glass break detector shows no state until the next poll",
    "GLASS BREAK DETECTOR-7",
    GlassBreakControl,
    { glassBreakBrokenState: false },
  ],
  [
    'a glass break detector still shows "Broken glass detected"',
    "GLASS BREAK DETECTOR-7",
    GlassBreakControl,
    {},
    "Broken glass detected",
  ],
])("when the app returns from the background, the screen of %s", async (...row) => {
  const [_look, name, Screen, fields = {}, stillTold] = row;
  house.simulator.house().change(name, fields);
  await house.takeDevices();
  show(Screen, name);
  const before = told();
  // The loading sign is looked for in the place of the state's word.
  const isWaiting = () => screen?.find(".control-word [aria-label=Loading]") !== null;
  await setBehind(true);
  // Two lines are compared even if one is expected, so that a state that should be hidden is
  // noticed.
  expect(told().slice(0, 2)).toEqual(stillTold ? [name, stillTold] : [name]);
  // A state that stays needs no loading sign, so exactly one of the two is expected.
  expect(isWaiting()).toBe(!stillTold);
  await setBehind(false);
  // The poll brought nothing new, so the whole text from before the pause has to return, not just
  // its first lines.
  expect(told()).toEqual(before);
  expect(isWaiting()).toBe(false);
});

test.each<[device: string, name: string, Screen: unknown]>([
  ["a garage door", "GARAGE DOOR CONTROLLER-8", GarageDoorControl],
  ["a lock sensor", "LOCK SENSOR-2", LockSensorControl],
])(
  "when the app returns from the background, the picture of %s is a question mark until the next poll",
  async (_device, name, Screen) => {
    await house.takeDevices();
    show(Screen, name);
    await setBehind(true);
    const picture = screen?.find(".control-figure svg") as SVGElement | null | undefined;
    expect(picture?.dataset.icon).toBe("question");
  },
);

/**
 * Looks at the first button of the screen. Without a button the result is undefined, which fails
 * both toBe(true) and toBe(false).
 */
const isDisabled = () => screen?.find("button")?.hasAttribute("disabled");

/** The garage door reports at this time that it is closing. */
async function reportClosing(updateTime: string): Promise<void> {
  const name = "GARAGE DOOR CONTROLLER-8";
  // The state is the same in every report, so the time is what marks one as new. The test of the
  // minute relies on that to start the wait again.
  house.simulator.house().change(name, { updateTime });
  setAttributes(house.simulator.house().device(name), {
    "COMMAND_CLASS_BARRIER_OPERATOR.BARRIER_OPERATOR_REPORT": '[{"state": 252}]',
  });
  await house.takeDevices();
}

test("when the app returns from the background, a garage door that was moving before can be controlled", async () => {
  await reportClosing("19:00");
  show(GarageDoorControl, "GARAGE DOOR CONTROLLER-8");
  expect(isDisabled()).toBe(true);
  await setBehind(true);
  // After a pause the old "closing" says nothing about the door now, so it must not keep the
  // button disabled.
  expect(isDisabled()).toBe(false);
});

test("a garage door that was moving can be controlled again once it has reported nothing new for a minute", async () => {
  await reportClosing("19:00");
  show(GarageDoorControl, "GARAGE DOOR CONTROLLER-8");
  await vi.advanceTimersByTimeAsync(59_000);
  // Comes one second before the minute is over, and starts it again.
  await reportClosing("19:01");
  await vi.advanceTimersByTimeAsync(58_000);
  // By now 117 seconds have passed since the first report but just 58 since the second, so the
  // door still counts as moving. The two seconds that follow complete the minute.
  expect(isDisabled()).toBe(true);
  await vi.advanceTimersByTimeAsync(2000);
  expect(isDisabled()).toBe(false);
  await reportClosing("19:02");
  expect(isDisabled()).toBe(true);
  // The phone sleeps, and the next poll brings nothing new.
  vi.setSystemTime(Date.now() + 60_000);
  // Setting the clock runs no timers, so the button has to be released by the poll itself, which
  // compares the times.
  pollingRecord.pollingModel.trigger("sync");
  expect(isDisabled()).toBe(false);
});

test('when the app returns from the background, "Open" is sent even to a module\'s output that was open before', async () => {
  await house.takeDevices();
  // Opens the page anew, makes the choice if there is one, and presses the last button at the
  // bottom. The result counts all commands sent in the test so far.
  const sent = async (choice?: "Open") => {
    show(OutputControl, "MIMO-4-3");
    if (choice) screen?.find("[role=radio]")?.click();
    screen?.find(".btn-container-bottom > :last-child")?.click();
    await vi.advanceTimersByTimeAsync(1000);
    return house.simulator.sent("ExecuteActions").length;
  };
  // The output is already reported as open, so there is nothing to send.
  expect(await sent("Open")).toBe(0);
  await setBehind(true);
  expect(await sent()).toBe(0);
  // After the pause the reported state may be out of date, so the same choice is now sent. The
  // line before shows that the choice is needed: the button alone sends nothing.
  expect(await sent("Open")).toBe(1);
});

test('when the app returns from the background, "OK" sends a colour bulb nothing unless the user has changed its light', async () => {
  await house.takeDevices();
  await setBehind(true);
  // Taps the given elements in order on a freshly opened page and returns the number of commands
  // sent so far.
  const press = async (...selectors: string[]) => {
    show(BulbControl, "Kids RGB Led Bulb");
    for (const selector of selectors) screen?.find(selector)?.click();
    await vi.advanceTimersByTimeAsync(1000);
    return house.simulator.sent("ExecuteActions").length;
  };
  const ok = ".btn-container-bottom > :last-child";
  expect(await press(ok)).toBe(0);
  // The tap on the switch changes the light, and that makes "OK" send it.
  expect(await press(".bulb-switch", ok)).toBe(1);
});

test("a colour bulb whose slider was moved to 0 is switched on again with the colour and brightness from before", async () => {
  const name = "Kids RGB Led Bulb";
  await house.takeDevices();
  const before = readLight(findHeld(name) as ZwaveLedBulb);
  show(BulbControl, name);
  // Sends an input event for each level, as during a drag, and one change event at the end, as
  // when the finger lifts.
  const slide = (...levels: number[]) => {
    const slider = screen?.find<HTMLInputElement>("[type=range]") as HTMLInputElement;
    for (const level of levels) {
      slider.value = String(level);
      slider.dispatchEvent(new Event("input"));
    }
    slider.dispatchEvent(new Event("change"));
  };
  // Released here, so this level, 5 below the first one, is what the bulb has to remember.
  slide(before.level - 5);
  // One drag down to 0. It passes 20 and 1, but neither may replace the remembered level, since
  // the finger wasn't lifted there.
  slide(20, 1, 0);
  const toggle = () => screen?.find(".bulb-switch")?.click();
  toggle();
  // The slider of a bulb that is off is moved up and back.
  toggle();
  // The bulb is off now, and the 20 on the way is again no level to remember.
  slide(20, 0);
  toggle();
  screen?.find(".btn-container-bottom > :last-child")?.click();
  await vi.advanceTimersByTimeAsync(1000);
  await house.takeDevices();
  const { color, level } = readLight(findHeld(name) as ZwaveLedBulb);
  // Adding the 5 back has to give the level from the start. A result of 20 or 1 from the drags
  // would fail here.
  expect({ color, level: level + 5 }).toEqual(before);
});

test.each([
  ["a dimmer", "Dining table", DimmerControl],
  ["a colour bulb", "Kids RGB Led Bulb", BulbControl],
])(
  "after a finger has scrolled the page from the slider of %s, the slider still shows what the device reports",
  async (_, name, Screen) => {
    await house.takeDevices();
    show(Screen, name);
    const slider = screen?.find<HTMLInputElement>("[type=range]") as HTMLInputElement;
    const before = slider.value;
    // These events imitate a scroll that starts on the slider: the finger goes down, the slider
    // jumps to 0, and the browser then cancels the pointer because it takes over the gesture.
    slider.dispatchEvent(new PointerEvent("pointerdown"));
    slider.value = "0";
    slider.dispatchEvent(new Event("input"));
    slider.dispatchEvent(new PointerEvent("pointercancel"));
    expect(slider.value).toBe(before);
    // A new report shows that the slider follows the device again after the cancelled touch and
    // isn't stuck as if still held.
    setAttributes(house.simulator.house().device(name), { SWITCH_MULTILEVEL_Value: "77" });
    await house.takeDevices();
    await vi.advanceTimersByTimeAsync(100);
    expect(slider.value).toBe("77");
    // If the slider has moved during the scroll, the browser reports that as a change at the end.
    slider.dispatchEvent(new Event("change"));
    await vi.advanceTimersByTimeAsync(1000);
    // Neither the jump to 0 nor the late change event may reach the device.
    expect(house.simulator.sent("ExecuteActions")).toEqual([]);
  },
);

test("a finger that holds a thermostat's arrow may slip without scrolling the page", async () => {
  await house.takeDevices();
  show(HeatingControl, "Heating");
  const arrow = screen?.find("[aria-label=Up]");
  // dispatchEvent returns false if a listener has prevented the default of a cancelable event, so
  // false means that the page can't scroll.
  const canScroll = () => arrow?.dispatchEvent(new Event("touchmove", { cancelable: true }));
  arrow?.dispatchEvent(new PointerEvent("pointerdown"));
  // Right after the press the finger may still be about to scroll. Half a second later it counts
  // as holding the arrow, and scrolling is blocked.
  expect(canScroll()).toBe(true);
  await vi.advanceTimersByTimeAsync(500);
  expect(canScroll()).toBe(false);
  // Ends the hold, so that it doesn't go on after the test.
  window.dispatchEvent(new PointerEvent("pointerup"));
});

test('a swipe opens a garage door, unless the door is "Suspended"', async () => {
  const swipeUp = async () => {
    show(GarageDoorControl, "GARAGE DOOR CONTROLLER-8");
    // The entries keep their order, so the touch starts at 400 and ends at 100, which is 300
    // pixels further up.
    for (const [type, clientY] of Object.entries({ touchstart: 400, touchend: 100 })) {
      const touches = [{ clientX: 0, clientY }];
      // A plain event with the lists of touches attached stands in for a real touch event.
      screen?.el.dispatchEvent(
        Object.assign(new Event(type), { touches, changedTouches: touches }),
      );
    }
    await vi.advanceTimersByTimeAsync(1000);
    return house.simulator.sent("ExecuteActions").length;
  };
  await house.takeDevices();
  // Kept from before the door is suspended, so that the same door can be put back to normal for
  // the second swipe.
  const { attributes } = findHeld("GARAGE DOOR CONTROLLER-8").attributes;
  house.simulator.house().change("GARAGE DOOR CONTROLLER-8", { attributes: suspended });
  await house.takeDevices();
  expect(await swipeUp()).toBe(0);
  house.simulator.house().change("GARAGE DOOR CONTROLLER-8", { attributes });
  await house.takeDevices();
  expect(await swipeUp()).toBe(1);
});

// The second row opens a switch with the dimmer's screen and still expects "Switch is": the words
// depend on the device, not on the screen.
test.each<[device: string, name: string, Screen: unknown, words: string]>([
  ["a switch", "Garden lights", SwitchControl, "Switch is"],
  ["a dimmer", "Garden lights", DimmerControl, "Switch is"],
  ["a colour bulb", "Kids RGB Led Bulb", BulbControl, "RGBW LED Bulb is"],
  ["a lock sensor", "LOCK SENSOR-2", LockSensorControl, "Lock Sensor is"],
])(
  "if %s has no name, its screen shows the kind of device instead",
  async (_, name, Screen, words) => {
    await house.takeDevices();
    const device = findHeld(name);
    show(Screen, name);
    // The name is taken from the device that the app holds, not from the simulator, so the screen
    // is drawn again by hand.
    device.set({ Name: null } as never);
    screen?.render();
    expect(told()[0]).toBe(words);
  },
);

test.each([
  ["a dimmer", "Dining table", DimmerControl],
  ["a colour bulb", "Kids RGB Led Bulb", BulbControl],
])('the screen of %s that is on has a button "Turn Off"', async (_, name, Screen) => {
  await house.takeDevices();
  show(Screen, name);
  const button = screen?.find("button");
  expect(told()[1]).toBe("On");
  // A button with an icon carries its name in aria-label, one with words in its text.
  expect(button?.getAttribute("aria-label") ?? button?.textContent?.trim()).toBe("Turn Off");
});

// The last column holds the attributes that the device reports after somebody else has switched
// it.
test.each([
  ["Front door lock", LockControl, { DOOR_LOCK_DoorLockMode: "0" }],
  ["Garden lights", SwitchControl, { SWITCH_BINARY_Value: "255" }],
  ["Dining table", DimmerControl, { SWITCH_MULTILEVEL_Value: "0" }],
  ["Heating", HeatingControl, { THERMOSTAT_MODE_Mode: "0" }],
])(
  'a tap on "%s" is ignored if somebody else has switched the device a moment before',
  async (name, Screen, news) => {
    await house.takeDevices();
    show(Screen, name);
    const tap = () => screen?.find("[role=switch], .control-commands .button")?.click();
    const sent = () => house.simulator.sent("ExecuteActions").length;
    setAttributes(house.simulator.house().device(name), news);
    // Not awaited yet, so that the tap falls while the news is still being taken in. The promise
    // is awaited further down, before the commands are counted.
    const isTakenIn = house.takeDevices();
    const shown = screen?.render().el.innerHTML;
    tap();
    expect(screen?.el.innerHTML).toBe(shown);
    // The markup doesn't contain the checked property, so a switch that flipped would go unnoticed
    // in the comparison above. Screens without such a switch give undefined, which passes too.
    expect(screen?.find<HTMLInputElement>("[role=switch]")?.checked).not.toBe(true);
    await isTakenIn;
    expect(sent()).toBe(0);
    // The same tap works a little later, so the first one was ignored because of its timing and
    // not for lack of a button.
    tap();
    await vi.advanceTimersByTimeAsync(0);
    expect(sent()).toBe(1);
  },
);

test("if the hub loses its connection while the screen of a door lock is open, the lock's state disappears", async () => {
  await house.takeDevices();
  show(LockControl, "Front door lock");
  expect(told()[1]).toBe("Locked");
  hubState.set({ IsPanelOffline: true });
  await vi.advanceTimersByTimeAsync(100);
  // The whole list is compared, so "Locked" must be gone and not just be followed by the new line.
  expect(told()).toEqual(["Front door lock", "Connection lost"]);
});

test("the screen of a module's output shows no state if the module has lost its connection", async () => {
  // The fault is set on the module, while the screen belongs to its output, which has to take the
  // lost connection from there.
  house.simulator.house().change("MIMO-4", { hasSupervisionFault: true });
  await house.takeDevices();
  show(OutputControl, "MIMO-4-3");
  expect(told()).toEqual(["MIMO-4-3", "Connection lost"]);
});

test('"Apply" sends a new temperature to the heating, and switching the heating off and on sends it again', async () => {
  panelSettings.set({ Value: { TemperatureUnit: 0 } } as never);
  await house.takeDevices();
  show(HeatingControl, "Heating");
  const press = async (selector: string) => {
    screen?.find(selector)?.click();
    await vi.advanceTimersByTimeAsync(1000);
  };
  const apply = ".btn-container-bottom > :last-child";
  // Two signs that a choice waits to be applied: the button is highlighted, and leaving the page
  // would raise a question. They have to agree.
  const isWaiting = () => [
    screen?.find(apply)?.classList.contains("is-primary"),
    navigationState.guard?.isNeeded?.(),
  ];
  await press("[aria-label=Up]");
  await press("[aria-label=Down]");
  // Up and down cancel each other out, so there is nothing to apply.
  expect(isWaiting()).toEqual([false, false]);
  // Three taps take the temperature from 21 to 24.
  for (const step of Array(3).fill("[aria-label=Up]")) await press(step);
  expect(isWaiting()).toEqual([true, true]);
  await press(apply);
  await press("[role=switch]");
  await press("[role=switch]");
  expect(isWaiting()).toEqual([false, false]);
  const sent = house.simulator.sent("ExecuteActions").map(({ actions }) => String(actions));
  const setPoints = sent.map((text) => /"Value","ActionValue":"(\d+)"/.exec(text)?.[1]);
  // The first command applies 24. Switching off sends no temperature, so the pattern finds nothing
  // and gives undefined, and switching on sends 24 once more.
  expect(setPoints).toEqual(["24", undefined, "24"]);
});

/** Opens the page of a heating that only does what `reportHeating` says. */
async function openHeating(TemperatureUnit: 0 | 1 = 0): Promise<void> {
  panelSettings.set({ Value: { TemperatureUnit } } as never);
  // The simulated heating takes commands without acting on them. The simulator still records them,
  // so they can be counted.
  house.simulator.house().hub.nodesMood = "silent";
  await house.takeDevices();
  show(HeatingControl, "Heating");
}

function tap(name: string): void {
  const buttons = Array.from(screen?.el.querySelectorAll("button") ?? []);
  // Takes the first button whose label or text contains the name. If there is none, nothing
  // happens, and just a later expectation can reveal it.
  buttons
    .find((each) => (each.getAttribute("aria-label") ?? each.textContent)?.includes(name))
    ?.click();
}

/** Returns the temperature that is chosen after this report. */
async function reportHeating(values: Record<string, string>) {
  setAttributes(house.simulator.house().device("Heating"), values);
  await house.takeDevices();
  return screen?.find(".set-point-value strong")?.textContent;
}

test("choices for the heating that aren't applied yet are dropped if somebody else sets the heating, even during a pause", async () => {
  await openHeating();
  tap("MODE");
  tap("Up");
  // A new room temperature is no sign that somebody has set the heating, so the choice of 22
  // stays.
  expect(await reportHeating({ SENSOR_MULTILEVEL_SensorValue: "150" })).toBe("22°");
  tap("Apply");
  tap("Up");
  // The heating carries out what was applied, step by step.
  expect(await reportHeating({ THERMOSTAT_MODE_Mode: "2" })).toBe("23°");
  // This is the 22 that was applied, so the report counts as the user's own doing, and the newer
  // choice of 23 stays.
  expect(await reportHeating({ THERMOSTAT_SETPOINT_Value: "22" })).toBe("23°");
  // Nobody applied 18 here, so somebody else must have set it, and the choice of 23 gives way.
  expect(await reportHeating({ THERMOSTAT_SETPOINT_Value: "18" })).toBe("18°");
  tap("Up");
  await setBehind(true);
  updateAgent.stopPolling();
  // During the pause the command is held back instead of being sent.
  tap("Apply");
  // The heating was switched off by somebody else meanwhile, which cancels the command that was
  // held back.
  expect(await reportHeating({ THERMOSTAT_MODE_Mode: "0" })).toBe("--");
  await setBehind(false);
  await vi.advanceTimersByTimeAsync(1000);
  // The one command is from the first "Apply", before the pause.
  expect(house.simulator.sent("ExecuteActions")).toHaveLength(1);
});

test("choices for the heating stay if it reports the temperature of its new mode a little after the mode", async () => {
  await openHeating();
  tap("MODE");
  tap("Apply");
  tap("Up");
  expect(await reportHeating({ THERMOSTAT_MODE_Mode: "2" })).toBe("22°");
  const ofMode = { THERMOSTAT_SETPOINT_SetpointType: "2", THERMOSTAT_SETPOINT_Value: "26" };
  // The 26 belongs to the mode that has just been reported, so it isn't taken for a setting by
  // somebody else. The next report changes the temperature within that mode, and that does drop
  // the choice.
  expect(await reportHeating(ofMode)).toBe("22°");
  expect(await reportHeating({ THERMOSTAT_SETPOINT_Value: "18" })).toBe("18°");
});

test("a temperature that the heating hasn't taken yet is converted if the hub's unit changes", async () => {
  await openHeating();
  tap("Up");
  tap("Apply");
  panelSettings.set({ Value: { TemperatureUnit: 1 } } as never);
  show(HeatingControl, "Heating");
  // One tap up from 21 gives 22 °C, which is 71.6 °F and is shown as 72.
  expect(screen?.find(".set-point-value strong")?.textContent).toBe("72°");
});

test("choices for the heating stay if it rounds what was applied to whole °C", async () => {
  await openHeating(1);
  // Four taps, from 70 to 74 °F.
  for (let degrees = 70; degrees < 74; degrees++) tap("Up");
  tap("Apply");
  tap("Up");
  // The applied 74 °F is about 23.3 °C, which the heating rounds to 23. With a precision of 1,
  // "230" stands for 23.0.
  const rounded = { THERMOSTAT_SETPOINT_Value: "230", THERMOSTAT_SETPOINT_Precision: "1" };
  // The rounded value still counts as the one that was applied, so the later choice of 75 isn't
  // dropped.
  expect(await reportHeating(rounded)).toBe("75°");
  // The heating stays at 23 °C, so it won't report anything new.
  tap("Down");
  tap("Apply");
  await vi.advanceTimersByTimeAsync(1000);
  // A poll without news has to be enough to settle the second "Apply", since 74 °F is again the 23
  // °C that the heating already has.
  pollingRecord.pollingModel.trigger("sync");
  expect(screen?.wish.pending).toBeUndefined();
});

// The heating stood at 21 before the pause, so a report of 21 means that nobody has touched it,
// while 18 means that somebody has.
test.each([
  ["sent after the first poll", "21", 1],
  ["dropped if somebody else has set the heating meanwhile", "18", 0],
])(
  'if the user taps "Apply" right after a pause and leaves the page, no question is asked, and the choice is %s',
  async (_what, reported, count) => {
    await openHeating();
    tap("Up");
    await setBehind(true);
    updateAgent.stopPolling();
    expect(navigationState.guard?.isNeeded?.()).toBe(true);
    tap("Apply");
    // The user has made the decision with "Apply", so leaving needs no question although the
    // command is still waiting.
    expect(navigationState.guard?.isNeeded?.()).toBe(false);
    screen?.remove();
    // Nothing has been sent before the poll, and the waiting command has to outlive the removed
    // page.
    expect(house.simulator.sent("ExecuteActions")).toEqual([]);
    await reportHeating({ THERMOSTAT_SETPOINT_Value: reported });
    await setBehind(false);
    await vi.advanceTimersByTimeAsync(1000);
    expect(house.simulator.sent("ExecuteActions")).toHaveLength(count);
  },
);

test("a temperature that was applied right after a pause stays chosen, but isn't sent, if the phone was put away for hours before the first poll", async () => {
  await openHeating();
  tap("Up");
  await setBehind(true);
  updateAgent.stopPolling();
  tap("Apply");
  // Moves the clock on by eight hours without running timers, much as when a phone sleeps.
  vi.setSystemTime(Date.now() + 8 * 3_600_000);
  const sent = () => house.simulator.sent("ExecuteActions").length;
  expect(await reportHeating({ SENSOR_MULTILEVEL_SensorValue: "150" })).toBe("22°");
  await setBehind(false);
  await vi.advanceTimersByTimeAsync(1000);
  // The command has become too old to send unasked. The choice counts as not applied again, so
  // leaving the page would raise the question.
  expect([sent(), navigationState.guard?.isNeeded?.()]).toEqual([0, true]);
  tap("Apply");
  await vi.advanceTimersByTimeAsync(1000);
  // A new tap confirms the old choice, and now it is sent at once, as the pause is over.
  expect(sent()).toBe(1);
});

test("if the user applies a temperature right after a pause, leaves the page, comes back and applies another, only the last one is sent", async () => {
  await openHeating();
  await setBehind(true);
  updateAgent.stopPolling();
  // The first visit applies 22. The second starts from the reported 21 again, so its three taps
  // make 24 and not 25.
  for (const steps of [1, 3]) {
    show(HeatingControl, "Heating");
    for (let step = 0; step < steps; step++) tap("Up");
    tap("Apply");
    await vi.advanceTimersByTimeAsync(30);
  }
  await setBehind(false);
  await vi.advanceTimersByTimeAsync(1000);
  const sent = house.simulator.sent("ExecuteActions").map(({ actions }) => String(actions));
  // The list has a single entry, so the waiting 22 was replaced by 24 and not sent ahead of it.
  expect(sent).toEqual([expect.stringContaining('"Value","ActionValue":"24"')]);
});

test('an infrared remote for air conditioners that has only learned cooling is sent nothing until "Cool" is chosen', async () => {
  panelSettings.set({ Value: { TemperatureUnit: 0 } } as never);
  const name = "A/C IR Thermostat";
  // The commands that it has learned: on, off, and cooling at 24 degrees.
  const value = String(2 ** 25 + 2 ** 24 + 2 ** 31);
  const additionalData = JSON.stringify({ isConfigured: true, method: 1, value });
  house.simulator.house().change(name, { additionalData });
  setAttributes(house.simulator.house().device(name), { THERMOSTAT_MODE_Mode: "0" });
  await house.takeDevices();
  show(HeatingControl, name);
  const press = async (element: HTMLElement | null | undefined) => {
    element?.click();
    await vi.advanceTimersByTimeAsync(1000);
    // A poll returns the device meanwhile.
    await house.takeDevices();
  };
  // Looked up anew for each use, since a render may replace the button.
  const mode = () =>
    Array.from(screen?.el.querySelectorAll("button") ?? []).find(({ textContent }) =>
      textContent?.includes("MODE"),
    );
  const sent = () => house.simulator.sent("ExecuteActions").map(({ actions }) => String(actions));
  await press(screen?.find("[role=switch]"));
  // Switching on selects "Heat", which the remote hasn't learned, so there is no command to send.
  expect([mode()?.textContent, sent()]).toEqual([expect.stringContaining("Heat"), []]);
  await press(mode());
  await press(screen?.find(".btn-container-bottom > :last-child"));
  // The tap on the mode has moved on to cooling, which was learned, so "Apply" now sends the mode.
  expect(sent()).toEqual([expect.stringContaining('"ActionKey":"Mode","ActionValue":"2"')]);
});

test("after an alarm, users who may control the smoke cannon can stop the smoke, but can't start it again", async () => {
  const notes = { isSmokeCannon: true, isFirstTimeSetOutputConfigurationsValues: true };
  house.simulator.house().change("MIMO-4", { additionalData: JSON.stringify(notes) });
  const right = vi.spyOn(userManager, "canAccessSmokeCannon").mockReturnValue(true);
  // Reports the state of the output that drives the smoke: 255 while it runs and 0 when it is
  // stopped.
  const report = async (value: 0 | 255) => {
    const output = house.simulator.house().device("MIMO-4-4");
    setAttributes(output, { SWITCH_BINARY_Value: String(value) });
    await house.takeDevices();
  };
  // Opens the module's screen anew for each check and reads aria-disabled, not the disabled
  // attribute.
  const isEnabled = () => {
    show(ModuleControl, "MIMO-4");
    return !screen?.find(".is-right.is-below button")?.hasAttribute("aria-disabled");
  };
  await report(0);
  // The smoke is off and there is no alarm, so it can't be started. With the smoke running the
  // button works, because stopping needs no alarm.
  expect(isEnabled()).toBe(false);
  await report(255);
  expect(isEnabled()).toBe(true);
  right.mockReturnValue(false);
  expect(isEnabled()).toBe(false);

  const messages = vi.fn();
  const { remove } = PubSubService.subscribe("openPopup", messages);
  /** Returns how many commands were sent, and how many messages were opened. */
  const accept = async (choice?: "Open" | "Close") => {
    // The first side is "Open" and the second "Close". For this output "Close" starts the smoke
    // and "Open" stops it.
    const sides = screen?.el.querySelectorAll<HTMLElement>("[role=radio]");
    if (choice) sides?.[choice === "Close" ? 1 : 0]?.click();
    screen?.find(".btn-container-bottom > :last-child")?.click();
    await vi.advanceTimersByTimeAsync(1000);
    return [house.simulator.sent("ExecuteActions").length, messages.mock.calls.length];
  };
  show(OutputControl, "MIMO-4-4");
  expect(await accept()).toEqual([0, 0]);
  // Somebody else stops the smoke. This user hasn't chosen anything, so "OK" must not start it
  // again.
  await report(0);
  expect(await accept()).toEqual([0, 0]);
  // The attempt to start the smoke sends nothing and brings one message.
  expect(await accept("Close")).toEqual([0, 1]);
  await report(255);
  show(OutputControl, "MIMO-4-4");
  // Stopping sends one command, and the count of messages stays at the one from before.
  expect(await accept("Open")).toEqual([1, 1]);
  expect(String(house.simulator.sent("ExecuteActions")[0]?.actions)).toContain(
    '"ActionKey":"Switch Value","ActionValue":0',
  );
  // Ends the subscription, so that the popups of later tests don't reach this one's counter.
  remove();
});

test("a door lock can be tapped as soon as its screen opens, even if somebody else has just unlocked the door", async () => {
  await house.takeDevices();
  show(LockControl, "Front door lock");
  // The screen has been open once before the news arrives, so whatever that visit leaves behind
  // must not block the tap on the next one.
  screen?.remove();
  setAttributes(house.simulator.house().device("Front door lock"), { DOOR_LOCK_DoorLockMode: "0" });
  // Not awaited, so that the screen opens while the news is being taken in. Unlike on a screen
  // that was already open, the tap has to count here.
  void house.takeDevices();
  show(LockControl, "Front door lock");
  screen?.find(".control-commands .button")?.click();
  expect(house.simulator.sent("ExecuteActions")).toHaveLength(1);
});
