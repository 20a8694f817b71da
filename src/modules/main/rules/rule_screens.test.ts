/*
 * Tests the screens of the rule editor and the rows of the rule list against a simulated house,
 * mostly through what a user sees, types and taps. Before each test the house hands over its
 * devices and a fresh rule is made; the test then puts its screen into the shared `screen`, which
 * the helpers search and the cleanup removes. Results are read from the rule itself, from the
 * page, or from the popups, toasts and requests that were recorded. Several tests replace all
 * device models halfway, because screens must not depend on a model that they got earlier.
 */
import { render } from "lit-html";
import { beforeEach, expect, onTestFinished, test, vi } from "vitest";
import { PubSubService } from "@/base/bus";
import type { ContextButton } from "@/common/context_button";
import { devicesManager } from "@/services/devices/devices_manager";
import { panelSettings } from "@/services/hub/panel_settings";
import { appState } from "@/services/navigation/app_state";
import { bulbAction } from "@/services/rules/kinds/led_bulbs";
import { cameraAction, temperatureTrigger } from "@/services/rules/kinds/security_devices";
import { randomAction, switchAction, switchOnAction } from "@/services/rules/kinds/switches";
import { armModeTrigger, messageAction } from "@/services/rules/kinds/without_device";
import { Rule } from "@/services/rules/rule";
import type { BulbColor } from "@/services/rules/zwave_texts";
import { findHeld, useSimulatedHouse } from "@/testing/simulated_house";
import type { AnyDeviceTrigger, HouseTrigger, RuleAction, ScheduleTrigger } from "@/wire/rules";
import OlderSchedule from "./older_schedule";
import { actionRow } from "./part_rows";
import { ruleRow } from "./rule_row";
import RuleEditor from "./smart_rules_details";
import CameraAction from "./smart_rules_ipd_camera_details";
import TemperatureTrigger from "./smart_rules_temperature_device_detail";
import { stepNotes } from "./step_notes";
import ArmModeTrigger from "./trigger_armmodes";
import ScheduleEditor from "./trigger_schedule";
import WeekdaysList from "./weekdays_list";
import BulbAction from "./zwave_rules_ledbulb_detail";
import OutputAction from "./zwave_rules_mimo_output_detail";
import SwitchDetail from "./zwave_rules_switch_detail";

const house = useSimulatedHouse();
const messages = vi.fn();
// The spy gets the text of a popup and its cancel callback, so a test can also answer the question
// by calling the second argument. The subscription lasts for the whole run, which is why the calls
// are cleared before each test.
PubSubService.subscribe("openPopup", ({ options, cancelCb }) =>
  messages(options?.modelParams?.message, cancelCb),
);

/**
 * Shared by the helpers and the cleanup. A test that opens a second screen has to remove the first
 * one itself, since only the last one assigned is removed at the end.
 */
let rule: Rule;
let screen: { el: HTMLElement; remove(): unknown };

/**
 * Compares the whole trimmed text and takes the first match. If nothing matches, the tap silently
 * does nothing, so a test needs an expectation that would fail without it.
 */
const tap = (name: string) =>
  Array.from(screen.el.querySelectorAll<HTMLElement>("button, label, [role=radio]"))
    .find((el) => el.textContent?.trim() === name)
    ?.click();
/**
 * The cast hides a missing field: the helper then returns null, and the test fails when it uses
 * the field.
 */
const field = (name: string) =>
  screen.el.querySelector<HTMLInputElement>(`input[name=${name}]`) as HTMLInputElement;
function enter(name: string, text: string): void {
  // Assigning a value from code fires no event, so the screen would not notice it without the
  // bubbling "input" event that follows.
  field(name).value = text;
  field(name).dispatchEvent(new InputEvent("input", { bubbles: true }));
}

/** Simulates a full poll, as after the app comes back to the front. It replaces all models. */
function pollInFull(): void {
  // The clone keeps the app's models from sharing objects with the simulator's own data.
  const { devices } = house.simulator.house().hub;
  devicesManager.updateData(structuredClone(devices), [], { overwrite: true });
}

/** Sets the phone's clock, and how many minutes the hub's is ahead of UTC. */
function setClocks(now: string, OffsetFromUtcInMinutes: number): void {
  vi.setSystemTime(new Date(now));
  panelSettings.set({ Value: { OffsetFromUtcInMinutes } as never });
  onTestFinished(() => {
    vi.useRealTimers();
    panelSettings.clear();
  });
}

beforeEach(async () => {
  await house.takeDevices();
  rule = new Rule({ Id: 1 });
  messages.mockClear();
  // Vitest runs a function returned from `beforeEach` as the cleanup after the test.
  return () => screen.remove();
});

/**
 * The values of `TemperatureUnit` in the panel's settings.
 */
const [celsius, fahrenheit] = [0, 1];

test.each<[string, unit: number, held: number, shown: string, typed: string, sent: number]>([
  ["25 °C is shown as 77 °F and sent back unchanged", fahrenheit, 25, "77", "", 25],
  ["21.7 °C is shown as 71 °F and sent back unchanged", fahrenheit, 21.7, "71", "", 21.7],
  ["18.4 °C is shown rounded as 65 °F, but sent back unchanged", fahrenheit, 18.4, "65", "", 18.4],
  ["71 °F is sent as 21.7 °C", fahrenheit, 25, "77", "71", 21.7],
  ["40 °F is sent as 4.4 °C", fahrenheit, 25, "77", "40", 4.4],
  ["70,5 °F, typed with a comma, is sent as 21.4 °C", fahrenheit, 25, "77", "70,5", 21.4],
  ["21.5 °C is sent unchanged", celsius, 18.4, "18.4", "21.5", 21.5],
])("a rule's temperature limit of %s", (_name, unit, ...limits) => {
  const [held, shown, typed, sent] = limits;
  panelSettings.set({ Value: { TemperatureUnit: unit } as never });
  const model = findHeld("Living room");
  const trigger = temperatureTrigger.make(model, { isLower: true, value: held });
  rule.setTriggerDevice(trigger as AnyDeviceTrigger);
  screen = new TemperatureTrigger({ rule, model, type: "b7" }).render();
  expect(field("limit").value).toBe(shown);
  // An empty `typed` leaves the field alone, which is not the same as entering the shown value
  // again.
  if (typed) enter("limit", typed);
  tap("OK");
  expect(rule.get("triggerDevice")).toMatchObject({ ParamEquation: 1, ParamValue: sent });
});

test("a rule's new temperature limit starts with the temperature that the device reports", () => {
  panelSettings.set({ Value: { TemperatureUnit: fahrenheit } as never });
  // 21.7 °C is 71.06 °F, which the field shows rounded. The rule has no trigger yet, so the number
  // can only come from the device.
  const model = findHeld("Living room").set({ temperatureLevel: 21.7 });
  screen = new TemperatureTrigger({ rule, model, type: "b7" }).render();
  expect(field("limit").value).toBe("71");
});

test("the cameras chosen for a rule stay chosen when a full poll replaces all devices", () => {
  const first = findHeld("Hall camera");
  rule.setActions([cameraAction.make(first) as RuleAction]);
  screen = new CameraAction({ rule }).render();
  // The screen was rendered with the old models. It has to find its chosen camera among the new
  // ones, or "OK" would complain or lose the action.
  pollInFull();
  tap("OK");
  expect(messages).not.toHaveBeenCalled();
  expect(rule.getActions()).toHaveLength(1);
});

test("a rule can't have more than twenty actions, even if the browser's \"back\" leads to the list of devices", () => {
  const fill = (count: number) => rule.setActions(Array(count).fill(messageAction.make("Hello")));
  const canAdd = () => {
    screen = new RuleEditor({ rule }).render();
    const { textContent } = screen.el;
    screen.remove();
    // Proves that the actions were rendered at all. Otherwise an empty screen would also pass as
    // one without "Add action".
    expect(textContent).toContain("Send notification");
    return textContent?.includes("Add action");
  };
  rule.setTriggerArmMode(armModeTrigger("fullMode"));
  fill(19);
  expect(canAdd()).toBe(true);
  fill(20);
  expect(canAdd()).toBe(false);
  // The browser's "back" leads to the list of devices again.
  const model = findHeld("Garden lights");
  // The rule has no action for this device, so accepting the screen would add a twenty-first one.
  screen = new SwitchDetail({ rule, model, type: "c4" }).render();
  tap("OK");
  expect(canAdd()).toBe(false);
  expect(rule.getActions()).toHaveLength(20);
});

// No status is set on the rule, and such a rule counts as pending. Only the type of its trigger
// differs between the two cases.
test.each([
  ["a pending rule can be refreshed", 5, 1],
  ["a pending rule that the app can't read can't be refreshed", 99, 0],
])("%s", (_name, TypeId, buttons) => {
  rule.setTriggerArmMode({ TypeId } as HouseTrigger);
  // `ruleRow` returns content and not a view, so a plain element takes the place of the screen,
  // with a `remove` for the cleanup to call.
  screen = { el: document.createElement("div"), remove() {} };
  render(ruleRow(rule, { isSaved: false, refresh() {} }), screen.el);
  expect(screen.el.querySelectorAll("button")).toHaveLength(buttons);
});

test('"Test rule" takes another tap only once the first one is answered', async () => {
  rule.setTriggerArmMode(armModeTrigger("fullMode"));
  rule.setActions([messageAction.make("Hello")]);
  rule.keep(rule.getContent());
  rule.set({ Status: 1 });
  screen = new RuleEditor({ rule }).render();
  const run = async () => {
    tap("Test rule");
    await vi.advanceTimersByTimeAsync(1000);
    // Counts all requests so far, not those of this tap. An ignored tap thus leaves the number as
    // it was.
    return house.simulator.sent("ExecuteRule").length;
  };
  // Holds back the answer to the request until the returned function is called.
  const answer = house.simulator.faults.hold("ExecuteRule");
  // The second call starts only after the first has been awaited, so its tap falls into the time
  // in which the answer is outstanding.
  expect([await run(), await run()]).toEqual([1, 1]);
  answer();
  await vi.advanceTimersByTimeAsync(1000);
  expect(await run()).toBe(2);
});

// The number is both how many actions the rule gets and how many questions are expected: none
// without actions, one with an action.
test.each([
  ["a rule's trigger is deleted at once if the rule has no actions", 0],
  ["a rule's trigger is deleted together with the rule's actions, once the user has agreed", 1],
])("%s", async (_name, actions) => {
  screen = new ArmModeTrigger({ rule }).render();
  tap("Arm Away");
  screen.remove();
  expect(rule.getAllTriggers()).toEqual([armModeTrigger("fullMode")]);
  rule.set({ name: "Leaving" });
  rule.setActions(Array(actions).fill(messageAction.make("Hello")));
  // The listener has to be there before the editor renders, or the event that brings the edit
  // button could be missed.
  const edit = new Promise<ContextButton>((resolve) => appState.once("ctxButton:show", resolve));
  screen = new RuleEditor({ rule }).render();
  (await edit).el.click();
  screen.el.querySelector<HTMLElement>(".row-mark")?.click();
  tap("Delete");
  expect(messages).toHaveBeenCalledTimes(actions);
  // Nothing may be deleted while the question is still open.
  expect(rule.getActions()).toHaveLength(actions);
  // The accept button of this question keeps the trigger, so "cancel" deletes it.
  messages.mock.lastCall?.[1]();
  expect([rule.getAllTriggers(), rule.getActions()]).toEqual([[], []]);
});

test("the colour chosen for a bulb in a rule is kept when a full poll replaces all devices", () => {
  const open = () =>
    new BulbAction({ rule, model: findHeld("Kids RGB Led Bulb"), type: "c15" }).render();
  const color: BulbColor = [0, 0, 255, 0, 0];
  screen = open();
  tap("ON");
  screen.el.querySelector<HTMLElement>("li button")?.click();
  // Sets the colour in the draft that is noted for the rule, in place of the colour screen.
  // Without a draft it would go into an object that nobody keeps, and the last expectation would
  // fail.
  Object.assign(stepNotes.get(rule)?.bulb?.draft ?? {}, { color });
  pollInFull();
  screen.remove();
  // Opens the screen anew with the replaced model, so the colour can only come from what is kept
  // for the rule.
  screen = open();
  tap("OK");
  const [action] = rule.getActions();
  expect(bulbAction.read(action as RuleAction)).toMatchObject({ color });
});

test("a rule's unsaved choice for a bulb is kept while the user is on the bulb's screens, and then dropped", async () => {
  const open = () => {
    const step = new BulbAction({ rule, model: findHeld("Kids RGB Led Bulb"), type: "c15" });
    screen = step.render();
    step.onShow();
  };
  const settle = () => vi.advanceTimersByTimeAsync(100);
  open();
  tap("ON");
  screen.el.querySelector<HTMLElement>("li button")?.click();
  // The next screen opens before the old one is removed, so the draft must survive a removal while
  // another screen still uses it.
  const before = screen;
  open();
  before.remove();
  // Dropping the draft may be delayed, so the test lets time pass before it looks, both here and
  // after the last screen is gone.
  await settle();
  expect(stepNotes.get(rule)?.bulb?.draft.isOn).toBe(true);
  screen.remove();
  await settle();
  expect(stepNotes.get(rule)).toBeUndefined();
});

/**
 * `Duration` is in minutes and may lead past midnight: 480 from 22:00 ends at 06:00.
 */
const range = (from: string, Duration: number): ScheduleTrigger => ({
  TypeId: 2,
  FromDate: `2030-01-01T${from}:00.000`,
  Duration,
});

// An undefined `duration` means that the change is refused. From 23:00 to 05:30 is 390 minutes,
// allowed only because the reported range already ran over midnight.
test.each<
  [string, reported: ScheduleTrigger, from: string, until: string, duration: number | undefined]
>([
  ["over midnight can be saved unchanged", range("22:00", 480), "22:00", "06:00", 480],
  ["over midnight can be changed", range("22:00", 480), "23:00", "05:30", 390],
  ["can't end at the time at which it starts", range("22:00", 480), "22:00", "22:00", undefined],
  [
    "can't be changed to run over midnight, unless it already does",
    range("20:00", 60),
    "22:00",
    "06:00",
    undefined,
  ],
])("a rule's time range %s", (_name, reported, from, until, duration) => {
  rule.setSchedule(reported);
  screen = new ScheduleEditor({ rule }).render();
  enter("from-time", from);
  enter("until-time", until);
  tap("OK");
  // A refusal shows one message and leaves the reported schedule in the rule.
  expect(messages).toHaveBeenCalledTimes(duration ? 0 : 1);
  expect(rule.get("schedule")?.Duration).toBe(duration ?? reported.Duration);
});

/**
 * Repeats the range on every day of the week until the first day of 2031.
 */
const weekly = (from: string, Duration: number): ScheduleTrigger => ({
  ...range(from, Duration),
  TypeId: 3,
  UntilDate: "2031-01-01T00:00:00.000",
  DaysOfWeek: 255,
});

// At noon UTC on 1 January 2031, an offset of 840 minutes puts the hub at 02:00 on 2 January, a
// day past the end. With no offset it is still the last day. The third rule has no `UntilDate`,
// and its day in 2030 is long gone, yet it must not be marked as ended.
test.each<[string, schedule: ScheduleTrigger, offset: number, end: string | undefined]>([
  ["a day after its last one by the hub's clock", weekly("20:00", 60), 840, "End date: 01/01/2031"],
  ["on its last day", weekly("20:00", 60), 0, undefined],
  ["if it was only meant for a day that has passed", range("20:00", 60), 840, undefined],
])("whether the list says in red that a rule has ended: %s", (_when, schedule, offset, end) => {
  setClocks("2031-01-01T12:00Z", offset);
  rule.setSchedule(schedule);
  rule.setActions([messageAction.make("Hello")]);
  // Without a status the rule would be pending and look idle in every case.
  rule.set({ Status: 1 });
  screen = { el: document.createElement("div"), remove() {} };
  render(ruleRow(rule, { isSaved: false, refresh: false }), screen.el);
  // Without a fault the optional chaining gives undefined, which is what `end` is for a rule that
  // hasn't ended.
  expect(screen.el.querySelector(".is-fault")?.textContent).toBe(end);
  expect(screen.el.querySelector(".is-idle") !== null).toBe(end !== undefined);
});

// Twenty minutes is the shortest time allowed. The cases over midnight, 23:55 to 00:14 and to
// 00:15, check that the length isn't taken from the bare clock times, which would make it
// negative.
test.each([
  ["a rule can't switch lights at random for only 19 minutes", false, range("20:00", 19)],
  ["a rule can switch lights at random for 20 minutes", true, range("20:00", 20)],
  ["a daily rule can't switch lights at random for only 10 minutes", false, weekly("20:00", 10)],
  [
    "a daily rule can't switch lights at random for only 19 minutes over midnight",
    false,
    weekly("23:55", 19),
  ],
  [
    "a daily rule can switch lights at random for 20 minutes over midnight",
    true,
    weekly("23:55", 20),
  ],
])("%s", (_name, canSave, schedule) => {
  const toast = vi.fn();
  const subscription = PubSubService.subscribe("openToast", toast);
  // Ends the subscription with the test, so that the spies of earlier cases don't pile up on the
  // bus.
  onTestFinished(() => subscription.remove());
  rule.setSchedule(schedule);
  rule.setActions([randomAction.make(findHeld("Garden lights")) as RuleAction]);
  screen = new RuleEditor({ rule }).render();
  tap("OK");
  expect(toast).toHaveBeenCalledTimes(canSave ? 0 : 1);

  // Whatever its schedule, a rule that the hub already has can be paused.
  toast.mockClear();
  rule.keep(rule.getContent());
  // Pausing goes through the same "OK" that has just refused the short schedules, and this time no
  // toast may appear.
  rule.set({ activeChoice: false });
  tap("OK");
  expect(toast).not.toHaveBeenCalled();
});

// The clock is set to 00:30 UTC, which is 14:30 for a hub that is 840 minutes ahead. A single hour
// makes little sense beside another trigger, so there the range covers the day, 1439 minutes up to
// 23:59.
test.each<[string, trigger: boolean, from: string, until: string, Duration: number]>([
  ["a new schedule starts now by the hub's clock and lasts an hour", false, "14:30", "15:30", 60],
  ["a new schedule beside another trigger lasts the whole day", true, "00:00", "23:59", 1439],
])("%s, every day for nine years", (_name, hasTrigger, from, until, Duration) => {
  setClocks("2028-02-29T00:30Z", 840);
  if (hasTrigger) rule.setTriggerArmMode(armModeTrigger("fullMode"));
  screen = new ScheduleEditor({ rule }).render();
  document.body.append(screen.el);
  // Beside another trigger the schedule is weekly and a range from the start, and tapping the
  // switches would turn that off.
  if (!hasTrigger) ["Recurrence", "Range"].forEach(tap);
  expect(["from-time", "until-time"].map((name) => field(name).value)).toEqual([from, until]);
  tap("OK");
  expect(messages).not.toHaveBeenCalled();
  expect(rule.get("schedule")).toEqual({
    TypeId: 3,
    FromDate: `2028-02-29T${from}:00.000`,
    UntilDate: `2037-03-01T${until}:00.000`,
    Duration,
    DaysOfWeek: 255,
  });
});

// A `Duration` of 0 means a start without an end. "Full day" lasts 1439 minutes, from 00:00 to
// 23:59, whatever start was entered before.
test.each<[string, switches: string[], saved: Partial<ScheduleTrigger>]>([
  ["every week", ["Recurrence"], { TypeId: 3, Duration: 0, DaysOfWeek: 255 }],
  ["for an hour", ["Range"], { TypeId: 2, Duration: 60 }],
  ["for a whole day", ["Range", "Full day"], { TypeId: 2, Duration: 1439 }],
])("a new rule can be set to run %s", (_name, switches, saved) => {
  screen = new ScheduleEditor({ rule }).render();
  // Outside of the document, a tap on a switch changes nothing.
  document.body.append(screen.el);
  enter("from-time", "08:00");
  switches.forEach(tap);
  tap("OK");
  expect(rule.get("schedule")).toMatchObject(saved);
});

test("a schedule's end time moves with the start time until it has been entered or saved, and then only while the start is past it", () => {
  const open = () => {
    screen = new ScheduleEditor({ rule }).render();
    document.body.append(screen.el);
  };
  // Enters a start time and returns the end time that the screen then shows.
  const endAfter = (from: string) => {
    enter("from-time", from);
    return field("until-time").value;
  };
  open();
  tap("Range");
  // No end has been entered yet, so it follows an hour behind the start, but stops at 23:59
  // instead of passing midnight.
  expect(["23:15", "08:05"].map(endAfter)).toEqual(["23:59", "09:05"]);
  enter("until-time", "12:00");
  // The entered 12:00 stays while the start is before it. A start at 12:00 would leave an empty
  // range, so the end moves to 13:00, and 12:00 returns once the start is earlier again.
  expect(["11:00", "12:00", "09:30"].map(endAfter)).toEqual(["12:00", "13:00", "12:00"]);

  screen.remove();
  rule.setSchedule(weekly("20:00", 120));
  open();
  // The saved range ends at 22:00, and that end is treated like an entered one.
  expect(["19:00", "21:30", "22:00"].map(endAfter)).toEqual(["22:00", "22:00", "23:00"]);
  enter("from-date", "2031-05-01");
  // The end date follows the same rule: it moves along with a later start and returns to the saved
  // day afterwards.
  expect(field("until-date").value).toBe("2031-05-01");
  enter("from-date", "2030-05-01");
  expect(field("until-date").value).toBe("2031-01-01");
  expect(endAfter("09:00")).toBe("22:00");
  endAfter("22:30");
  // The start at 22:30 has pushed the end to 23:30. Entering 23:45 now replaces the remembered
  // 22:00, so 23:45 is what comes back.
  enter("until-time", "23:45");
  expect(endAfter("09:00")).toBe("23:45");
});

test("a schedule's end that was entered comes back also after the user has chosen the days on another screen", () => {
  const open = () => {
    screen = new OlderSchedule({ rule, code: "a4" }).render();
  };
  open();
  enter("FromTime", "08:00");
  enter("UntilTime", "12:00");
  // The start passes the entered end, so 21:00 is shown while 12:00 is only remembered. That
  // memory has to outlive this screen, which is removed before the days are chosen.
  enter("FromTime", "20:00");
  screen.el.querySelector<HTMLElement>("li button")?.click();
  screen.remove();
  screen = new WeekdaysList({ rule, section: "week-range" }).render();
  tap("OK");
  screen.remove();
  open();
  expect(field("UntilTime").value).toBe("21:00");
  enter("FromTime", "08:00");
  expect(field("UntilTime").value).toBe("12:00");
});

test("a field of a schedule that can't be saved is marked as wrong and scrolled into view", () => {
  let shown: string | null;
  // Records the text of the element that is scrolled to. It has to be a `function`, since an arrow
  // function would not get the element as `this`.
  vi.spyOn(Element.prototype, "scrollIntoView").mockImplementation(function (this: Element) {
    shown = this.textContent;
  });
  // With another trigger the new schedule is a weekly range from 00:00 to 23:59, so all the fields
  // tested below are on the screen.
  rule.setTriggerArmMode({ TypeId: 5 });
  screen = new ScheduleEditor({ rule }).render();
  // Returns the last message together with the text of the field that was scrolled into view.
  const refuse = () => {
    tap("OK");
    return [messages.mock.lastCall?.[0], shown];
  };
  const has = (text: string) => expect.stringContaining(text);
  const year = new Date().getFullYear();
  enter("until-date", `${year + 11}-01-01`);
  // The message names the last year allowed, ten years ahead, while the entered one is eleven
  // ahead.
  expect(refuse()).toEqual([has(`${year + 10}`), has("End date")]);
  enter("until-date", field("from-date").value);
  expect(refuse()).toEqual([has("end date"), has("End date")]);
  enter("until-date", `${year + 2}-01-01`);
  // Any change clears the mark, even before the schedule is accepted again.
  expect(screen.el.querySelector(".is-invalid")).toBeNull();
  // The range starts at 00:00 too, so its length is 0.
  enter("until-time", "00:00");
  expect(refuse()).toEqual([has("end time"), has("End time")]);
  // All seven days are chosen at first, so tapping each one leaves none.
  for (const day of ["Mon", "Tue", "Wed", "Thu", "Fri", "Sat", "Sun"]) tap(day);
  expect(refuse()).toEqual(["Select at least one day", has("Mon")]);
  expect(rule.get("schedule")).toBeUndefined();
});

test.each([
  ["disarming opens the output", "Open", "standby"],
  ["arming closes the output", "Close", "dayMode"],
  ["an alarm closes the output", "Close", "Alarm"],
] as const)(
  "the trigger decides what a rule does with a smoke cannon's output: %s",
  (_effect, shown, mode) => {
    // The flag is set on the main device, while the screen below gets the model of one output. The
    // screen therefore has to look up the device that the output belongs to.
    findHeld("MIMO-4").set({ additionalData: JSON.stringify({ isSmokeCannon: true }) });
    rule.setTriggerArmMode(armModeTrigger(mode));
    screen = new OutputAction({ rule, model: findHeld("MIMO-4-3"), type: "c17" }).render();
    expect(screen.el.querySelector("[aria-checked=true]")?.textContent).toBe(shown);
  },
);

test("if a rule has several actions for one device, only the tapped action is opened and changed", () => {
  const model = findHeld("Garden lights");
  const [on, off] = [true, false].map((isOn) => switchAction.make(model, isOn) as RuleAction);
  const timed = switchOnAction.make(model, 10) as RuleAction;
  // Three actions share one device, so the device alone can't tell which one was tapped.
  rule.setActions([timed, on, off] as RuleAction[]);
  const address = actionRow(off as RuleAction, 2).place;
  // The address carries the action's position in the list, counted from 0, ahead of the device.
  expect(address).toBe(`actions/2/devices/c4/${model.id}/116`);
  screen = new SwitchDetail({ rule, model, type: "c4", params: { at: "2" } }).render();
  expect(screen.el.querySelector("[aria-checked=true]")?.textContent).toBe("OFF");
  tap("ON");
  tap("OK");
  // Only the action at position 2 has changed; the other two keep their place and content.
  expect(rule.getActions()).toEqual([timed, on, on]);

  screen.remove();
  // Without a position the first action for the device is opened, here the timed one. It is
  // replaced where it stands instead of a fourth being added.
  screen = new SwitchDetail({ rule, model, type: "c4" }).render();
  tap("OFF");
  tap("OK");
  expect(rule.getActions()).toEqual([off, on, on]);
});
