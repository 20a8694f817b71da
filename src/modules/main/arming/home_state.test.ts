/*
 * Checks `describeHome` as a pure function from the hub's facts to a figure, a word and a list of
 * buttons. Most situations are rows of one table, built from a few shared system states that are
 * spread and overridden, and a single test runs them all. Two further tests cover what the table
 * can't express: the empty state before the first poll, and the details of an alarm.
 */
import { expect, test } from "vitest";
import { describeHome, type HomeFacts } from "./home_state";

const toArm = "dayArm awayArm nightArm";
/**
 * `disarmed` and `away` have the same `Partition`, so `ArmType` alone tells them apart: 3 is
 * disarmed, 0 is armed.
 */
const disarmed = { ArmType: 3, Partition: 0 };
const away = { ArmType: 0, Partition: 0 };
/**
 * The delay counts here because the partition is 0. The same flag on `day` is expected to change
 * nothing.
 */
const leaving = { ...away, ArmDelayedState: 1 };
const day = { ArmType: 0, Partition: 1 };
const night = { ArmType: 0, Partition: 2 };
const hubLost = { IsPanelOffline: true };
/**
 * `IsSystemOffline` is what takes the buttons away. With `hubLost` alone, the repeaters can still
 * be reached, and "Disarm" or the buttons for arming stay.
 */
const allLost = { IsPanelOffline: true, IsSystemOffline: true };
/**
 * An `AlarmState` other than 0 is handled before the offline and arm states, so these fields can
 * be spread over any of them. Device and time matter only in the last test.
 */
const intrusion = { AlarmState: 1, DeviceName: "Door", AlarmStateTime: "2026-05-04T08:12:00Z" };
/**
 * The key 9 is arbitrary, since only the values of `repeaters` are looked at.
 */
const armedRepeater = { repeaters: { 9: { ArmType: 0, Partition: 0 } } };
const lostRepeater = { repeaters: { 9: { IsPanelOffline: true } } } as const;

/**
 * The order is that of the test's parameters, and the first entry completes its title. `more`
 * replaces default facts, but a `system` in it would have no effect, since the test sets that
 * field last.
 */
type Case = [
  shown: string,
  system: HomeFacts["system"],
  figure: string,
  word: string,
  buttons: string,
  more?: Partial<HomeFacts>,
];

/**
 * Neighbouring rows often differ in one field to fix which check wins. `PartialArm: 2` on
 * `disarmed` gives "partiallyDisarm" and the buttons for arming, but on `night` it gives "arming"
 * and "disarm", because an armed hub with a partial state is taken as arming.
 */
const cases: Case[] = [
  ['"Disarmed" for a disarmed house', disarmed, "disarmed", "standby", toArm],
  ['"Day Arm" for a house armed by day', day, "day", "dayStatus", "disarm"],
  ['"Night Arm" for a house armed by night', night, "night", "nightStatus", "disarm"],
  ['"Armed Away" for a house armed away', away, "away", "awayStatus", "disarm"],
  [
    '"System is armed" for a house armed in an unknown mode',
    { ArmType: 0, Partition: 7 },
    "away",
    "armed",
    "disarm",
  ],
  [
    '"Day Arm" for a house armed by day, even if the hub still reports an exit delay',
    { ...day, ArmDelayedState: 1 },
    "day",
    "dayStatus",
    "disarm",
  ],
  [
    '"System is armed" for an armed house whose mode the hub hasn\'t reported',
    { ArmType: 0 },
    "away",
    "armed",
    "disarm",
  ],
  [
    '"Loading" for a hub that hasn\'t reported its arm state',
    { Partition: 0 },
    "offline",
    "loading",
    "disarm",
  ],
  [
    '"Loading" for a hub that reports the arm state "none"',
    { ArmType: -1, Partition: 1 },
    "offline",
    "loading",
    "disarm",
  ],
  [
    '"Day Arm" for the day mode, even if the hub reports an unknown `ArmType`',
    { ArmType: 1, Partition: 1 },
    "day",
    "dayStatus",
    "disarm",
  ],
  [
    'no button "Disarm" during an exit delay that began in this app',
    leaving,
    "arming",
    "arming",
    "",
    { isCounting: true },
  ],
  [
    'the button "Disarm" during an exit delay that began on another phone',
    leaving,
    "arming",
    "arming",
    "disarm",
  ],
  [
    '"Arming" during an exit delay whose mode isn\'t known yet',
    { ArmType: 0, Partition: 3 },
    "arming",
    "arming",
    "disarm",
  ],
  [
    '"Day Arm" as soon as the house is armed by day, even if the countdown hasn\'t ended',
    day,
    "day",
    "dayStatus",
    "disarm",
    { isCounting: true },
  ],
  ['"Arming" for a partly armed house', { ...away, PartialArm: 1 }, "arming", "arming", "disarm"],
  [
    '"Disarming" for a partly disarmed house',
    { ...disarmed, PartialArm: 2 },
    "disarmed",
    "partiallyDisarm",
    toArm,
  ],
  [
    '"Arming" for a house that was armed again while it was being disarmed',
    { ...night, PartialArm: 2 },
    "arming",
    "arming",
    "disarm",
  ],
  [
    'the button "Disarm" for a disarmed hub with an armed extender',
    { ...disarmed, SystemArmType: 0 },
    "disarmed",
    "standby",
    "disarm",
  ],
  [
    '"Armed Away" for an armed hub with a disarmed extender',
    { ...away, SystemArmType: 3 },
    "away",
    "awayStatus",
    "disarm",
  ],
  [
    '"Intrusion" during an intrusion',
    { ...away, ...intrusion },
    "alarm",
    "intrusion",
    "call disarm dismiss",
  ],
  [
    '"Smoke" for smoke in a disarmed house',
    { ...disarmed, AlarmState: 4 },
    "alarm",
    "smoke",
    "call disarm dismiss",
  ],
  [
    '"Other" during an unknown alarm',
    { ...away, AlarmState: 99 },
    "alarm",
    "other",
    "call disarm dismiss",
  ],
  [
    'only the button "Dismiss" for sirens without an alarm',
    { ...disarmed, AlarmState: 254 },
    "alarm",
    "play-sirens",
    "dismiss",
  ],
  [
    'the button "Disarm" in an alarm while only the hub is offline',
    { ...away, ...hubLost, ...intrusion },
    "alarm",
    "intrusion",
    "call disarm dismiss",
  ],
  [
    'no button "Disarm" in an alarm while the hub and its extenders are offline',
    { ...away, ...allLost, ...intrusion },
    "alarm",
    "intrusion",
    "call",
  ],
  [
    "no buttons for sirens without an alarm while the hub and its extenders are offline",
    { ...away, ...allLost, AlarmState: 254 },
    "alarm",
    "play-sirens",
    "",
  ],
  [
    "no buttons while the hub and its extenders are offline",
    { ...disarmed, ...allLost },
    "offline",
    "lost",
    "",
  ],
  [
    "the buttons for arming while the hub is offline and disarmed",
    { ...disarmed, ...hubLost },
    "offline",
    "lost",
    toArm,
    lostRepeater,
  ],
  [
    'the button "Disarm" while the hub is offline and armed',
    { ...night, ...hubLost },
    "offline",
    "lost",
    "disarm",
  ],
  [
    'the button "Disarm" while the hub is offline and has never reported its arm state',
    hubLost,
    "offline",
    "lost",
    "disarm",
  ],
  [
    "the buttons for arming if the disarmed hub is offline and its extender's arm state unknown",
    { ...disarmed, ...hubLost },
    "offline",
    "lost",
    toArm,
    { repeaters: { 9: {} } },
  ],
  [
    '"Arming" during the exit delay of an offline hub',
    { ...leaving, ...hubLost },
    "offline",
    "arming",
    "disarm",
  ],
  [
    'an armed house and "Disarm" while the disarmed hub is offline, but an extender is armed',
    { ...disarmed, ...hubLost, ArmDelayedState: 1 },
    "away",
    "lost",
    "disarm",
    armedRepeater,
  ],
];

/**
 * Short names for long text keys in the table. A word that isn't listed is compared as it stands.
 * The key of "armed" is an array of three parts, which `String` joins with commas.
 */
const words: Record<string, string> = {
  arming: "exitDelayPopupTitle",
  lost: "panelOfflineNew",
  armed: "serviceMode,toasts,startServiceModeArmed",
};

test.each(cases)("the home screen shows %s", (_shown, system, figure, word, buttons, more) => {
  const facts = { repeaters: {}, isCounting: false, fastResponse: undefined, ...more };
  // `IsSystemOffline` has to be false by default: if it is missing, `describeHome` takes
  // everything as lost and returns no buttons. It comes before `...system`, so that `allLost` can
  // still set it to true.
  const state = describeHome({ ...facts, system: { IsSystemOffline: false, ...system } });
  // Joining the buttons makes their order part of the check, and an empty list becomes "".
  expect([state.figure, String(state.word), state.buttons.join(" ")]).toEqual([
    figure,
    words[word] ?? word,
    buttons,
  ]);
});

test("before the first poll, the home screen has no buttons", () => {
  // With an empty `system`, the missing `IsSystemOffline` counts as true, which leads to the lost
  // state without buttons.
  const facts = { system: {}, repeaters: {}, isCounting: false, fastResponse: undefined };
  expect(describeHome(facts)).toMatchObject({ figure: "offline", buttons: [] });
});

test('an alarm shows its device and time, and offers "Fast response" if that is available', () => {
  // `IsSystemOffline` is given because the alarm passes it on as `isHubLost`, which is compared
  // with false below.
  const system = { IsSystemOffline: false, ...away, ...intrusion };
  const alarm = { device: "Door", time: intrusion.AlarmStateTime, isHubLost: false };
  // Runs through the fast response states: 1 gives "offered", 2 gives "requested", and 0 or a plan
  // without the service gives nothing. The alarm's details must be the same each time.
  const offers = [0, 1, 2, undefined].map((fastResponse) => {
    const state = describeHome({ system, repeaters: {}, isCounting: false, fastResponse });
    expect(state.alarm).toEqual(alarm);
    return state.fastResponse;
  });
  expect(offers).toEqual([undefined, "offered", "requested", undefined]);
});
