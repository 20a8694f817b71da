/*
 * Checks how the restrictions in a plan record turn into permissions, limits and roles. Each test
 * writes a record into the one shared plan and then asks the plan's own methods, without a server
 * or a poll. The plan is emptied before each test, because attributes set by one would otherwise
 * still apply in the next.
 */
import { beforeEach, describe, expect, test } from "vitest";
import { codes } from "@/codes";
import { showIFTTT } from "@/services/smart_home/ifttt_service";
import type { PlanRecord, Restrictions } from "@/wire/plan";
import { panelServicePackage as plan } from "./panel_service_package";
import { nestAccountConst } from "./permissions";
import { countOf, type PermissionName } from "./restriction";

beforeEach(() => {
  plan.clear();
});

/**
 * Replaces the whole set of restrictions, so names given in an earlier call no longer count.
 */
const restrict = (userRestrictedActions: Restrictions, more: Partial<PlanRecord> = {}) =>
  plan.set({ userRestrictedActions, ...more });

describe("a permission", () => {
  test.each<
    [string, string | null | undefined, ReturnType<typeof plan.isActionRestricted>, number]
  >([
    ["is given if the plan doesn't restrict it", undefined, false, 0],
    ["is given if its restriction is null", null, false, 0],
    ["is refused if its restriction is an empty text", "", true, 1],
    ["is refused if its restriction isn't a number", "no", true, 1],
    ['has a limit of 0 if its restriction is "0"', "0", { limit: 0 }, 0],
    ['has a limit of 12 if its restriction is " 12 hours"', " 12 hours", { limit: 12 }, 12],
  ])("%s", (_title, value, restriction, count) => {
    // Leaves the name out altogether for `undefined`, as in a plan that doesn't mention it.
    restrict(value === undefined ? {} : { MaxIPDDevices: value });
    expect(plan.isActionRestricted("MaxIPDDevices")).toEqual(restriction);
    // A limit is an object and thus truthy, so even `{ limit: 0 }` means that the permission isn't
    // given without restriction.
    expect(plan.isActionAllowed("MaxIPDDevices")).toBe(restriction === false);
    // The count turns a plain refusal into 1 and a missing restriction into 0, while a limit gives
    // its own number.
    expect(countOf(plan.isActionRestricted("MaxIPDDevices"))).toBe(count);
  });

  test("is given until the plan is known, but never if the app doesn't know the permission", () => {
    expect(plan.isActionAllowed("ManageUsers")).toBe(true);
    expect(plan.isActionAllowed("ManageEverything" as PermissionName)).toBe(false);
    // Every object inherits `toString`, so a lookup that didn't insist on own properties would
    // take it for a known permission.
    expect(plan.isActionAllowed("toString" as PermissionName)).toBe(false);
  });

  test("can differ between master and standard users only if it is about notifications", () => {
    const name = "AllowSystemSmsNotifications";
    restrict(
      { [name]: "1" },
      {
        userOperationsRestrictions: {
          Master: { [name]: "", ManageUsers: "" },
          Standard: { [name]: "2" },
        },
      },
    );
    const { master, standard } = codes.userRole;
    const roles = [undefined, "master", master, "standard", standard, "guard"] as const;
    // Without a role the limit of the whole hub applies, here 1. Roles work by name or by id. A
    // guard has no restrictions of their own in the record, so the result is `false` rather than
    // the hub's limit.
    expect(roles.map((role) => plan.isActionOrUserOperationRestricted(name, role))).toEqual([
      { limit: 1 },
      true,
      true,
      { limit: 2 },
      { limit: 2 },
      false,
    ]);
    // The "" for masters is ignored, since this permission can't differ between roles and the hub
    // as a whole doesn't restrict it.
    expect(plan.isActionOrUserOperationRestricted("ManageUsers", "master")).toBe(false);
  });

  test("is given whatever the plan says if it is only about showing a screen", () => {
    restrict({ ShowRules: "", AllowSetServicePackage: "", AllowServicePackageUpgrade: "" });
    expect(plan.isActionAllowed("ShowRules")).toBe(true);
    expect(plan.isActionAllowed("AllowSetServicePackage")).toBe(true);
    // Resembles the name above but isn't among the permissions that are always given, so the
    // plan's "" counts.
    expect(plan.isActionAllowed("AllowServicePackageUpgrade")).toBe(false);
  });
});

test("a plan can forbid managing thermostats, tags or IFTTT applets, and still allow other devices", () => {
  restrict({ ManageNestDevices: "", ManageSecurityTagDevices: "", ManageIFTTT: "" });
  expect(showIFTTT()).toBe(false);
  const { NestThermostat, Tag, ZWave, SmokeDetector } = codes.deviceTypes;
  // The row of the thermostats' account shares the permission of the thermostats. Smoke detectors
  // have no entry of their own and fall back to the permission for security devices except tags.
  expect(
    [NestThermostat, nestAccountConst, Tag, ZWave, SmokeDetector].map((type) =>
      plan.isManageDeviceAllowedByDeviceType(type),
    ),
  ).toEqual([false, false, false, true, true]);
  expect(plan.isManageAnyDeviceTypesAllowed()).toBe(true);
});

// Only the listed keys are compared. In the second row "" counts as 1 standard user and "0" as no
// master, so one role is left and 0 + 1 users fit. For contacts, "" isn't a number and becomes 0.
test.each<[string, Restrictions, object]>([
  [
    "a plan without limits allows 2 master users, 30 standard users and 2 extenders",
    {},
    { masters: 2, standard: 30, all: 32, roles: 2, repeaters: 2, contacts: undefined },
  ],
  [
    "the plan's limits for users, extenders and contacts replace the app's own",
    { MaxMasterUsers: "0", MaxStandardUsers: "", MaxRepeaters: "5", MaxEmergencyContact: "3" },
    { masters: 0, standard: 1, all: 1, roles: 1, repeaters: 5, contacts: 3 },
  ],
  [
    "a plan with an empty limit for emergency contacts allows none",
    { MaxEmergencyContact: "" },
    { contacts: 0 },
  ],
])("%s", (_title, restrictions, limits) => {
  // The app's own 4 contacts apply only while there are no restrictions at all. With an empty set
  // of them, as in the first row, the number is `undefined`.
  expect(plan.getMaxEmergencyContact()).toBe(4);
  restrict(restrictions);
  expect({
    masters: plan.getMaxMasterUsersRestriction(),
    standard: plan.getMaxStandardUsersRestriction(),
    all: plan.getMaxAllUsersRestriction(),
    roles: plan.getNumberOfAvailableUserRoles(),
    repeaters: plan.getMaxRepeatersRestriction(),
    contacts: plan.getMaxEmergencyContact(),
  }).toMatchObject(limits);
});

test("a master user who becomes a standard user loses the rights of a master at once, before polls show it", () => {
  const polled = { name: "Complete", userRestrictedActions: {} } as PlanRecord;
  plan.updateData(polled);
  plan.setUserRoleId("standard");
  // Passes the same object again, like a poll without news. The rights stay closed because the
  // change of role wrote into that very object.
  plan.updateData(polled);
  expect(plan.get("roleId")).toBe("standard");
  expect(plan.isActionAllowed("ManageUsers")).toBe(false);
  expect(plan.isManageAnyRuleTypesAllowed()).toBe(false);
  // A fresh set of restrictions, like a poll with news, replaces the altered one, so what the
  // server says counts again.
  plan.updateData({ ...polled, userRestrictedActions: {} });
  expect(plan.isActionAllowed("ManageUsers")).toBe(true);
});
