import { expect, test } from "vitest";
import { describeHome, type HomeFacts } from "./home_state";

const toArm = "dayArm awayArm nightArm";
const disarmed = { ArmType: 3, Partition: 0 };
const away = { ArmType: 0, Partition: 0 };
const leaving = { ...away, ArmDelayedState: 1 };
const day = { ArmType: 0, Partition: 1 };
const night = { ArmType: 0, Partition: 2 };
const hubLost = { IsPanelOffline: true };
const allLost = { IsPanelOffline: true, IsSystemOffline: true };
const intrusion = { AlarmState: 1, DeviceName: "Door", AlarmStateTime: "2026-05-04T08:12:00Z" };
const armedRepeater = { repeaters: { 9: { ArmType: 0, Partition: 0 } } };
const lostRepeater = { repeaters: { 9: { IsPanelOffline: true } } } as const;

type Case = [
  state: string,
  system: HomeFacts["system"],
  figure: string,
  word: string,
  buttons: string,
  more?: Partial<HomeFacts>,
];

const cases: Case[] = [
  ["disarmed", disarmed, "disarmed", "standby", toArm],
  ["by day", day, "day", "dayStatus", "disarm"],
  ["by night", night, "night", "nightStatus", "disarm"],
  ["away", away, "away", "awayStatus", "disarm"],
  ["in a mode that the app doesn't know", { ArmType: 0, Partition: 7 }, "away", "armed", "disarm"],
  [
    "by day, after an away arm that was delayed",
    { ...day, ArmDelayedState: 1 },
    "day",
    "dayStatus",
    "disarm",
  ],
  ["armed in a mode that isn't told", { ArmType: 0 }, "away", "armed", "disarm"],
  ["not told yet", { Partition: 0 }, "offline", "loading", "disarm"],
  ["told as nothing", { ArmType: -1, Partition: 1 }, "offline", "loading", "disarm"],
  ["armed in another way", { ArmType: 1, Partition: 1 }, "day", "dayStatus", "disarm"],
  ["leaving after this app's arming", leaving, "arming", "arming", "", { isCounting: true }],
  ["leaving after another arming", leaving, "arming", "arming", "disarm"],
  [
    "leaving, as a hub tells it that names no mode yet",
    { ArmType: 0, Partition: 3 },
    "arming",
    "arming",
    "disarm",
  ],
  ["armed while this app still waits", day, "day", "dayStatus", "disarm", { isCounting: true }],
  ["partly armed", { ...away, PartialArm: 1 }, "arming", "arming", "disarm"],
  ["partly disarmed", { ...disarmed, PartialArm: 2 }, "disarmed", "partiallyDisarm", toArm],
  ["armed again after a disarming", { ...night, PartialArm: 2 }, "arming", "arming", "disarm"],
  [
    "disarmed beside an armed repeater",
    { ...disarmed, SystemArmType: 0 },
    "disarmed",
    "standby",
    "disarm",
  ],
  [
    "armed beside a disarmed repeater",
    { ...away, SystemArmType: 3 },
    "away",
    "awayStatus",
    "disarm",
  ],
  ["an alarm", { ...away, ...intrusion }, "alarm", "intrusion", "call disarm dismiss"],
  [
    "an alarm while disarmed",
    { ...disarmed, AlarmState: 4 },
    "alarm",
    "smoke",
    "call disarm dismiss",
  ],
  ["an alarm of a new kind", { ...away, AlarmState: 99 }, "alarm", "other", "call disarm dismiss"],
  ["all sirens", { ...disarmed, AlarmState: 254 }, "alarm", "play-sirens", "dismiss"],
  [
    "an alarm through a repeater",
    { ...away, ...hubLost, ...intrusion },
    "alarm",
    "intrusion",
    "call disarm dismiss",
  ],
  [
    "an alarm of a hub that was lost",
    { ...away, ...allLost, ...intrusion },
    "alarm",
    "intrusion",
    "call",
  ],
  [
    "all sirens of a hub that was lost",
    { ...away, ...allLost, AlarmState: 254 },
    "alarm",
    "play-sirens",
    "",
  ],
  ["nothing to be reached", { ...disarmed, ...allLost }, "offline", "lost", ""],
  ["hub lost, disarmed", { ...disarmed, ...hubLost }, "offline", "lost", toArm, lostRepeater],
  ["hub lost, armed", { ...night, ...hubLost }, "offline", "lost", "disarm"],
  ["hub lost, never told", hubLost, "offline", "lost", "disarm"],
  [
    "hub lost, disarmed, with a repeater that hasn't told",
    { ...disarmed, ...hubLost },
    "offline",
    "lost",
    toArm,
    { repeaters: { 9: {} } },
  ],
  ["hub lost, leaving", { ...leaving, ...hubLost }, "offline", "arming", "disarm"],
  [
    "hub lost, armed repeater",
    { ...disarmed, ...hubLost, ArmDelayedState: 1 },
    "away",
    "lost",
    "disarm",
    armedRepeater,
  ],
];

const words: Record<string, string> = {
  arming: "exitDelayPopupTitle",
  lost: "panelOfflineNew",
  armed: "serviceMode,toasts,startServiceModeArmed",
};

test.each(cases)("%s", (_state, system, figure, word, buttons, more) => {
  const facts = { repeaters: {}, isCounting: false, fastResponse: undefined, ...more };
  const state = describeHome({ ...facts, system: { IsSystemOffline: false, ...system } });
  expect([state.figure, String(state.word), state.buttons.join(" ")]).toEqual([
    figure,
    words[word] ?? word,
    buttons,
  ]);
});

test("nothing is known before the hub has told something", () => {
  const facts = { system: {}, repeaters: {}, isCounting: false, fastResponse: undefined };
  expect(describeHome(facts)).toMatchObject({ figure: "offline", buttons: [] });
});

test("an alarm tells where and when, and offers a guard as far as there is one", () => {
  const system = { IsSystemOffline: false, ...away, ...intrusion };
  const alarm = { device: "Door", time: intrusion.AlarmStateTime, isHubLost: false };
  const offers = [0, 1, 2, undefined].map((fastResponse) => {
    const state = describeHome({ system, repeaters: {}, isCounting: false, fastResponse });
    expect(state.alarm).toEqual(alarm);
    return state.fastResponse;
  });
  expect(offers).toEqual([undefined, "offered", "requested", undefined]);
});
