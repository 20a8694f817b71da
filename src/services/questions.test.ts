/*
 * Checks functions of several services against a simulated house, in one table of rows. A row
 * holds a title, a function that asks, and the expected answer. The test body at the end renews
 * the devices, runs the question and compares. Helpers above the table first put the house, the
 * hub's settings, the plan or the phone into a certain state and then call `ask`, while `sent`
 * looks at the request that has reached the simulator. The services are shared between rows, so a
 * row sets up what its answer depends on.
 */
import { expect, test } from "vitest";
import * as util from "@/lib/util";
import { readDevice } from "@/platform/device";
import { pretendPhone } from "@/testing/pretend_phone";
import { findHeld, useSimulatedHouse } from "@/testing/simulated_house";
import type { DeviceRecord } from "@/wire/devices";
import type { PanelSettings } from "@/wire/hubs";
import type { SynchronizationStep } from "@/wire/polling";
import type { UserRecord } from "@/wire/users";
import * as devices from "./devices/questions";
import { panelSettings } from "./hub/panel_settings";
import { hubState } from "./hub/panel_state";
import * as hub from "./hub/questions";
import { getStatusStepsErrorCodes } from "./hub/synchronization/steps";
import { panelServicePackage } from "./plan/panel_service_package";
import * as plan from "./plan/questions";
import type { PermissionName } from "./plan/restriction";
import { errorManager } from "./requests/error_manager";
import { endHub } from "./session/lifetime";
import * as zwave from "./smart_home/zwave/requests";
import { userManager } from "./users/user_manager";

const house = useSimulatedHouse();
/**
 * The extender's panel id. Rows that pass 1001 ask about the hub itself.
 */
const garage = 10_000_559;

const names = (found: { get(field: "Name"): string | undefined }[]) =>
  found.map((device) => device.get("Name"));

/** Changes a device of the house, and then calls `ask`. */
async function changed<Answer>(name: string, fields: Partial<DeviceRecord>, ask: () => Answer) {
  // The order matters: the simulator gets the change first, `takeDevices` then brings it to the
  // services, and only after that can `ask` see it. Asking earlier would give the answer for the
  // old state.
  house.simulator.house().change(name, fields);
  await house.takeDevices();
  return ask();
}

/**
 * The cast lets a row give just the settings it is about. With `{}`, the functions have to fall
 * back on their own defaults.
 */
const set = <Answer>(settings: Partial<PanelSettings>, ask: () => Answer) => {
  panelSettings.setPanelSettingsData(settings as PanelSettings);
  return ask();
};

/**
 * The names become keys of the restrictions: `["ManageNestDevices"]` gives an object with that one
 * key, and an empty list gives an object without keys, so a plan that forbids nothing here.
 */
const without = <Answer>(closed: PermissionName[], ask: () => Answer) => {
  const userRestrictedActions = Object.fromEntries(closed.map((name) => [name, ""]));
  panelServicePackage.set({ userRestrictedActions });
  return ask();
};

/**
 * The phone has to be there before `readDevice`, which takes its system and version from it. It is
 * removed again before `ask`, so the answer rests on what was read, and a question that throws
 * leaves no pretended phone to the next row.
 */
async function onPhone<Answer>(platform: "android" | "ios", version: string, ask: () => Answer) {
  const phone = pretendPhone({ platform, version });
  await readDevice();
  phone.remove();
  return ask();
}

/**
 * The position in the result is the partition that was asked about. In `[true, false, true,
 * false]`, partitions 0 and 2 can be armed, but 1 and 3 cannot.
 */
const armable = (panelId: number, armType: number) =>
  [0, 1, 2, 3].map((partition) => hub.canPanelBeArmed(panelId, armType, partition));

/** Returns what a request has sent: its path, the account and the other fields. */
async function sent(request: Promise<unknown>) {
  // A refused or failed request ends the row here, before its body is compared.
  expect(await request).toMatchObject({ reply: { Response: 0 } });
  // Takes the latest request, so the one under test must be the last that was sent.
  const { path, body = {} } = house.simulator.requests.at(-1) ?? {};
  // Requests name the account either by `userName` or by `email`. The result says which field was
  // used, and leaves the password out of the comparison.
  const { userName, email, password: _password, ...fields } = body;
  return [path, userName ? "userName" : "email", userName ?? email, fields];
}
/**
 * The table is built before any test has taken the devices, so `findHeld` can't be called there.
 * Rows therefore wrap this call in a function. The action is compared as JSON text, which makes
 * the order of its properties matter: `ClassName`, `ActionName`, then `ActionValues`.
 */
const zwaveActions = (device: string, action: object) => [
  "ZWaveDevices/ExecuteActions",
  "userName",
  "demo@example.com",
  {
    panelId: 1001,
    deviceId: findHeld(device).get("PkId"),
    actions: JSON.stringify({ ZwaveActions: [action] }),
  },
];

/** Functions that the modules offer to later code, whether or not a screen calls them now. */
test.each<[string, ask: () => unknown, answer: unknown | (() => unknown)]>([
  [
    "`toCelsius` converts degrees Fahrenheit",
    () => [50, 59, 100, 14].map(util.toCelsius),
    [10, 15, 37, -10],
  ],
  [
    "`dayOfWeek` returns the name of a day, counted from Sunday",
    () => [undefined, 1, 6, 7, -1].map(util.dayOfWeek),
    ["Sunday", "Monday", "Saturday", "Sunday", "Saturday"],
  ],
  [
    "`isOSGreaterOrEqual` and `isMajorOSEqual` compare the phone's system and its version",
    () =>
      onPhone("ios", "11.10", () => [
        util.isOSGreaterOrEqual("ios", "11.9"),
        util.isOSGreaterOrEqual("ios", 10.3),
        util.isOSGreaterOrEqual("ios", 12),
        util.isOSGreaterOrEqual("android", 9),
        util.isMajorOSEqual("ios", 11),
        util.isMajorOSEqual("ios", 1),
      ]),
    [true, true, false, false, true, false],
  ],
  [
    "`isOSGreaterOrEqual` and `isMajorOSEqual` are always false in a browser",
    async () => {
      // Reads the device again without a pretended phone. Otherwise the answers could come from
      // the phone that an earlier row has read.
      await readDevice();
      return [util.isOSGreaterOrEqual("android", 0), util.isMajorOSEqual("android", 0)];
    },
    [false, false],
  ],
  [
    "each error triggers `error:allErrors` before the event of its own code",
    () => {
      const heard: unknown[] = [];
      // A handler for "all" gets the event's name as its first argument, so the list shows both
      // the names and their order.
      errorManager.on("all", (...event) => heard.push(event));
      errorManager.triggerError(18, "url", "Arm");
      errorManager.off("all");
      return heard;
    },
    [
      ["error:allErrors", 18, "url", "Arm"],
      ["error:18", 18, "url", "Arm"],
    ],
  ],
  [
    "`getReceptionLevel` returns -1 if the hub has no cellular reception",
    () =>
      [undefined, 0, 3].map((ReceptionLevel) => {
        // A missing level and a level of 0 both give -1, while 3 is returned as it is.
        hubState.set({ ReceptionLevel });
        return hub.getReceptionLevel();
      }),
    [-1, -1, 3],
  ],
  [
    "a hub with devices for each mode can be armed in all three modes, but not in an unknown mode",
    () => [armable(1001, 0), armable(1001, 3)],
    [
      [true, true, true, false],
      [true, true, true, true],
    ],
  ],
  [
    'an extender can\'t be armed in the mode "Day" if none of its devices is active in that mode',
    () => changed("Garage side door", { dayPartition: false }, () => armable(garage, 0)),
    [true, false, true, false],
  ],
  [
    "`getStatusStepsErrorCodes` returns the last error code of each step of a synchronisation",
    () => {
      const steps = [{ lastErrorCode: 0 }, { lastErrorCode: 227 }] as SynchronizationStep[];
      return getStatusStepsErrorCodes({ panelId: 1001, synchronizationSteps: steps });
    },
    [0, 227],
  ],
  [
    "without the hub's settings there are no exit delays, and access codes have 4 to 6 digits",
    () =>
      set({}, () => [
        hub.getAvailableDelayTimes(),
        hub.getAccessCodeMinLength(),
        hub.getAccessCodeMaxLength(),
      ]),
    [[], 4, 6],
  ],
  [
    "exit delays and the lengths of access codes come from the hub's settings",
    () =>
      set(
        { AvailableDelayTimes: [30], TagAccessCodeMinLength: 5, TagAccessCodeMaxLength: 8 },
        () => [
          hub.getAvailableDelayTimes(),
          hub.getAccessCodeMinLength(),
          hub.getAccessCodeMaxLength(),
        ],
      ),
    [[30], 5, 8],
  ],
  [
    "a Z-Wave device with an unknown `subType` is of an unknown kind",
    () => {
      const lights = findHeld("Garden lights");
      // Asked before `set`, which changes this same device.
      const isKnown = !devices.isUnknownType(lights);
      lights.set({ subType: 9999 });
      return [isKnown, devices.isUnknownType(lights)];
    },
    [true, true],
  ],
  [
    "devices can be filtered by tampered, open and offline",
    async () => {
      // The changes add up, so all three devices are altered when the filters run. Each filter
      // must still find just its own device.
      await changed("Back door", { isTampered: true }, () => {});
      await changed("Kitchen window", { isOpen: true }, () => {});
      return changed("Siren", { hasSupervisionFault: true }, () =>
        [devices.filterByTampered(), devices.filterByOpen(), devices.filterByOffLine()].map(names),
      );
    },
    [["Back door"], ["Kitchen window"], ["Siren"]],
  ],
  [
    "`getDeviceTypes` lists each `Type` in the house once",
    () => devices.getDeviceTypes().slice(0, 7),
    [2, 1, 38, 16, 18, 24, 14],
  ],
  [
    "`getZwaveTypes` lists each `subType` in the house once",
    () => devices.getZwaveTypes().slice(0, 7),
    [2, 16, 17, 64, 8, 257, 263],
  ],
  [
    "`isHDCameraExist` finds a MAC address with other separators, but not one with small instead of capital letters",
    () => {
      // The first address differs from the stored one only in its colons and is found. The second
      // also has a small "b", and the third has no separators at all; neither is found.
      findHeld("Hall camera").set({ MacAddress: "00-1B-44 11" });
      return ["00:1B:44 11", "00:1b:44 11", "001B4411"].map(devices.isHDCameraExist);
    },
    [true, false, false],
  ],
  [
    "`isManageAllDeviceTypesAllowed` is false if the plan excludes one kind of device",
    () => {
      // Both questions are asked every time, to show that closing one permission leaves the other
      // answer at true.
      const ask = () => [plan.isManageAllDeviceTypesAllowed(), plan.isManageAllRuleTypesAllowed()];
      return [
        without([], ask),
        without(["ManageNestDevices"], ask),
        without(["ManageRulesOnlyWithScheduleTrigger"], ask),
      ];
    },
    [
      [true, true],
      [false, true],
      [true, false],
    ],
  ],
  [
    "a plan can forbid the management of users who are security guards, but not of other users",
    () => {
      // Closing the permission changes the answer for role 5 alone; 1 and 6 stay manageable.
      const ask = () => [1, 5, 6].map(plan.isUserRoleManageable);
      return [without([], ask), without(["AllowGuardManagement"], ask)];
    },
    [
      [true, true, true],
      [true, false, true],
    ],
  ],
  [
    "the user's role comes from the service plan until a poll has returned the user's record",
    () => {
      panelServicePackage.setUserRoleId("guard");
      // Has to be asked before `updateData`, since the record's role then replaces the plan's.
      const own = plan.getUserRoleName();
      const record = { id: 1, email: "demo@example.com", roleId: 1 } as UserRecord;
      userManager.updateData([record], [], true);
      return [own, plan.getUserRoleName()];
    },
    ["guard", "master"],
  ],
  [
    "`refreshDevice` asks the hub to refresh a Z-Wave device",
    () => sent(zwave.refreshDevice(findHeld("Dining table"))),
    [
      "zwave/InvoKeAPI",
      "email",
      "demo@example.com",
      { methodToInvoke: "ExecuteShortAction", panelId: 1001, deviceId: 2, actions: "Refresh" },
    ],
  ],
  [
    "`requestDeviceConfigurationBulkGet` asks a Z-Wave device for several parameters",
    () => sent(zwave.requestDeviceConfigurationBulkGet(findHeld("Heating"), "25", "3")),
    () =>
      zwaveActions("Heating", {
        ClassName: "COMMAND_CLASS_CONFIGURATION",
        ActionName: "CONFIGURATION_BULK_GET",
        ActionValues: [
          { ActionKey: "Parameter Offset", ActionValue: "25" },
          { ActionKey: "Number of Parameters", ActionValue: "3" },
        ],
      }),
  ],
  [
    "`requestDeviceManufacturerSpecificGet` asks a Z-Wave device for its maker",
    () => sent(zwave.requestDeviceManufacturerSpecificGet(findHeld("Heating"))),
    () =>
      zwaveActions("Heating", {
        ClassName: "COMMAND_CLASS_MANUFACTURER_SPECIFIC",
        ActionName: "MANUFACTURER_SPECIFIC_GET",
      }),
  ],
])("%s", async (_title, ask, answer) => {
  endHub();
  // Rows look devices up by name, so these must have arrived before `ask` runs.
  await house.takeDevices();
  const given = await ask();
  // An answer given as a function is worked out only now, when the devices it looks up are held.
  expect(given).toEqual(typeof answer === "function" ? answer() : answer);
});
