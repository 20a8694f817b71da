/*
 * Invents four weeks of events for a hub. Two tables drive this: stories that happen once, on a
 * random day, and routine ones that come back every so many days. Each story becomes a run of
 * `hub.note` calls with times in the past, and one seeded generator supplies the users, days and
 * gaps. The routine is noted first, then the single stories, so the events are out of order until
 * the sort at the end.
 */
import type { DeviceRecord } from "../src/wire/devices";
import type { Account } from "./cloud";
import type { Hub } from "./hub";
import { randomFrom } from "./random";

/**
 * A story can write out a device with just these two fields. It is used as it stands, so the hub
 * needn't have such a device.
 */
type Thing = Pick<DeviceRecord, "Type" | "Name"> & Partial<DeviceRecord>;
/**
 * A bare number is a code whose event gets null as its data.
 */
type Step = number | [code: number, data: unknown];

/** Events about one device or about the hub itself, a few minutes apart. */
type Story = [of: Thing | string | undefined, ...steps: Step[]];

/**
 * In milliseconds, as is `hub.clock.now()`.
 */
const minute = 60_000;
const day = 24 * 60 * minute;
const days = 28;

const atHub = { PanelHierarchyType: 0, Name: "" };
const atRepeater = { PanelHierarchyType: 1, Name: "Garage" };
/**
 * Events with one of these codes are noted with `hasClip` set, whatever device the story is about.
 */
const clipCodes = [411, 412, 418];

/** Events that name a user. */
const personal = new Set([
  3, 5, 39, 40, 51, 56, 57, 58, 59, 103, 106, 109, 114, 152, 155, 156, 411, 907, 913, 1200, 1899,
  1900, 1903,
]);

/** Every kind of event at least once. */
const stories: Story[] = [
  ["Kitchen window", 510, 1, [412, { IsForced: true }], [506, "true"], 5, 2, 511],
  ["Kitchen smoke detector", 101, 103, 102],
  ["Bathroom flood detector", 104, 106, 105],
  ["U.T-1", 107, 109, 108],
  ["U.T-1", 150, 152, 151],
  ["U.T-1", 153, [506, "false"], 155],
  ["GLASS BREAK DETECTOR-7", 112, 114, 113],
  ["Dana's key fob", 3, 156],
  ["Back door", 8, 1010, 9],
  ["Siren", 1879, [30, { IsStart: true, Source: 1, UserName: "Dana Demo" }]],
  ["Siren", [30, { IsStart: true, Source: 128 }], [30, { IsStart: false, UserName: "Pat Demo" }]],
  ["Hall camera", 411, 418],
  ["Hall camera", 411, [412, { IsForced: false }]],
  [{ Type: 2, Name: "Attic window" }, 904, 203, 204, 211, 212, 906],
  [{ Type: 24, Name: "Old siren" }, 910, 912],
  [{ Type: 8, Name: "Pat's key fob" }, 907, 909],
  [{ Type: 201, Name: "Spare tag" }, 913, 927, 915],
  [{ Type: 113, Name: "Boiler" }, 916, 918],
  [{ Type: 15, Name: "Side reader" }, 919, [40, "255"], 921],
  [{ Type: 14, Name: "Cellar keypad" }, 931, 928, 930, 933],
  [{ Type: 38, Name: "Porch camera" }, 925, 926],
  [{ Type: 208, Name: "Barn" }, 1883, 222, 223, [314, "False"], [314, "True"], 1884],
  ["Z-Wave controller", [1201, "AddRemoveDongleStatus,0"], [1201, "AddRemoveDongleStatus,1"]],
  ["Garden lights", 1205, [1200, "255"], [1200, "0"]],
  [{ Type: 116, subType: 16, Name: "Fan" }, 1208, [1207, "DeviceRemovedStatus"]],
  ["GARAGE DOOR CONTROLLER-8", 513, 514],
  ["LOCK SENSOR-2", 515, 516],
  [undefined, [1253, { Name: "Good night", StatusCode: "3" }]],
  [undefined, [1258, { Name: "Leave home", StatusCode: "2" }]],
  [undefined, [1259, { Name: "Good night", StatusCode: "3" }]],
  [undefined, [1260, { Name: "Leave home", StatusCode: "4" }]],
  [undefined, 215, 216],
  [undefined, 706, 705],
  [undefined, [314, "False"], 220, 1875, [314, "True"], 221, 1876],
  [undefined, [51, atHub], [40, { ...atHub, TagName: "Dana's tag" }]],
  [undefined, [56, atHub], [40, atHub], [58, atHub], [40, atHub]],
  [undefined, [59, atHub], [40, atRepeater]],
  [
    undefined,
    810,
    [1812, { InstallationModeType: 0 }],
    [1812, { InstallationModeType: 2 }],
    [1812, { InstallationModeType: 3 }],
    [1812, { InstallationModeType: 1 }],
    812,
  ],
  [undefined, 810, 814],
  [undefined, 811, 813],
  [undefined, 811, 815],
  [undefined, 1810, 1811],
  [undefined, 1899, 1903, 1900],
  [undefined, 1899, 1902, 1901],
  [undefined, 901, 903],
  [undefined, [1891, { ServicePackageName: "Basic" }], [1893, { ServicePackageName: "Basic" }]],
  [undefined, [1892, { ServicePackageName: "Basic" }], [1894, { ServicePackageName: "Basic" }]],
  [undefined, [1895, { ServicePackageName: "Basic" }]],
  [undefined, [1896, { CurrentServicePackageName: "Basic", NewServicePackageName: "Complete" }]],
  [
    undefined,
    [1602, "Town house"],
    [1604, { HomeName: "Town house", State: 0 }],
    [1604, { HomeName: "Town house", State: 2 }],
    [1604, { HomeName: "Town house", State: 1 }],
    1601,
  ],
  [
    { Type: 130, Name: "Garden camera" },
    1610,
    [1614, { Status: "Started" }],
    [1614, { Status: "Busy" }],
    [1614, { Status: "Failed" }],
    [1614, { Status: "Success" }],
    [1612, { Available: false }],
    [1612, { Available: true }],
    1613,
    [1615, { Status: "Private" }],
    [1615, { Status: "Armed" }],
    [1616, { ServicePackageName: "Seven days" }],
    1617,
    1618,
    1611,
  ],
  [{ Type: 131, Name: "Drive camera" }, 1640, 1641],
];

/** Stories that repeat: every so many days, at this hour. */
const routine: [every: number, hour: number, ...story: Story][] = [
  [1, 7.2, undefined, [40, atHub]],
  [1, 8.1, "Front door", 510, 511],
  [1, 8.3, undefined, [39, atHub]],
  [2, 12.5, "Hall camera", 411],
  [5, 16.2, "Hall camera", 418],
  [1, 17.4, "Front door", 510, 511],
  [1, 17.5, undefined, [40, atHub]],
  [1, 22.8, undefined, [57, atHub]],
];

/** Fills the history of a hub, always in the same way for the same seed. */
export function inventPast(hub: Hub, people: Account[], seed = 7) {
  // Each draw advances this generator, so an added step or routine also changes the users and
  // times of what comes after it. A seed of 0 would yield nothing but zeros.
  const random = randomFrom(seed);
  // Rounds down to a whole day of the clock. Since `back` starts at 1, no story begins later than
  // this.
  const midnight = Math.floor(hub.clock.now() / day) * day;

  const addStory = ([of, ...steps]: Story, start: number) => {
    // A name must match a device of the hub exactly. If none matches, `find` returns undefined and
    // the event is noted without a device, just like one about the hub itself.
    const device = typeof of === "string" ? hub.devices.find(({ Name }) => Name === of) : of;
    let at = start;
    for (const step of steps) {
      const [code, data = null] = typeof step === "number" ? [step] : step;
      // Draws a number only for codes in `personal`, so adding a code there shifts the later
      // draws. If `people` is empty, the user is undefined.
      const user = personal.has(code) ? people[Math.floor(random() * people.length)] : undefined;
      const hasClip = clipCodes.includes(code);
      // The start comes from random fractions of minutes, so the time has to be rounded to whole
      // milliseconds.
      hub.note(code, { device, user, data, hasClip, at: Math.round(at) });
      // The next step follows 1 to 12 whole minutes later: a draw of 0.3 gives 3.6, thus 4
      // minutes.
      at += Math.ceil(random() * 12) * minute;
    }
  };

  for (let back = 1; back <= days; back += 1) {
    for (const [every, hour, ...story] of routine) {
      // An interval of 5 picks the days 5, 10, 15, 20 and 25 back. The hour is a decimal: 7.2
      // makes 432 minutes, so that event falls between 7:12 and 7:32.
      if (back % every === 0)
        addStory(story, midnight - back * day + (hour * 60 + random() * 20) * minute);
    }
  }
  for (const story of stories) {
    // Yields 1 to 28 days back. The start then lies between 10:00 and 16:00, so even the longest
    // story ends before midnight.
    const back = 1 + Math.floor(random() * days);
    addStory(story, midnight - back * day + (10 + random() * 6) * 60 * minute);
  }
  // Puts the newest event first. This sorts the hub's own list in place, including events it had
  // before this call.
  hub.events.sort((a, b) => Number(b.Header.Time) - Number(a.Header.Time));
}
