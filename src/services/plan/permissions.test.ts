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

const restrict = (userRestrictedActions: Restrictions, more: Partial<PlanRecord> = {}) =>
  plan.set({ userRestrictedActions, ...more });

describe("a permission", () => {
  test.each<[string | null | undefined, ReturnType<typeof plan.isActionRestricted>, number]>([
    [undefined, false, 0],
    [null, false, 0],
    ["", true, 1],
    ["no", true, 1],
    ["0", { limit: 0 }, 0],
    [" 12 hours", { limit: 12 }, 12],
  ])("that the plan holds as %j is %j", (value, restriction, count) => {
    restrict(value === undefined ? {} : { MaxIPDDevices: value });
    expect(plan.isActionRestricted("MaxIPDDevices")).toEqual(restriction);
    expect(plan.isActionAllowed("MaxIPDDevices")).toBe(restriction === false);
    expect(countOf(plan.isActionRestricted("MaxIPDDevices"))).toBe(count);
  });

  test("is open before there is a plan, and closed when nobody knows it", () => {
    expect(plan.isActionAllowed("ManageUsers")).toBe(true);
    expect(plan.isActionAllowed("ManageEverything" as PermissionName)).toBe(false);
    expect(plan.isActionAllowed("toString" as PermissionName)).toBe(false);
  });

  test("to notify is looked up for the role, all others for the hub", () => {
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
    expect(roles.map((role) => plan.isActionOrUserOperationRestricted(name, role))).toEqual([
      { limit: 1 },
      true,
      true,
      { limit: 2 },
      { limit: 2 },
      false,
    ]);
    expect(plan.isActionOrUserOperationRestricted("ManageUsers", "master")).toBe(false);
  });

  test("of the app's own screens can't be taken away", () => {
    restrict({ ShowRules: "", AllowSetServicePackage: "", AllowServicePackageUpgrade: "" });
    expect(plan.isActionAllowed("ShowRules")).toBe(true);
    expect(plan.isActionAllowed("AllowSetServicePackage")).toBe(true);
    expect(plan.isActionAllowed("AllowServicePackageUpgrade")).toBe(false);
  });
});

test("devices are managed by the permission of their kind, applets by their own", () => {
  restrict({ ManageNestDevices: "", ManageSecurityTagDevices: "", ManageIFTTT: "" });
  expect(showIFTTT()).toBe(false);
  const { NestThermostat, Tag, ZWave, SmokeDetector } = codes.deviceTypes;
  expect(
    [NestThermostat, nestAccountConst, Tag, ZWave, SmokeDetector].map((type) =>
      plan.isManageDeviceAllowedByDeviceType(type),
    ),
  ).toEqual([false, false, false, true, true]);
  expect(plan.isManageAnyDeviceTypesAllowed()).toBe(true);
});

test.each<[Restrictions, object]>([
  [{}, { masters: 2, standard: 30, all: 32, roles: 2, repeaters: 2, contacts: undefined }],
  [
    { MaxMasterUsers: "0", MaxStandardUsers: "", MaxRepeaters: "5", MaxEmergencyContact: "3" },
    { masters: 0, standard: 1, all: 1, roles: 1, repeaters: 5, contacts: 3 },
  ],
  [{ MaxEmergencyContact: "" }, { contacts: 0 }],
])("the plan's limits %j", (restrictions, limits) => {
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

test("a master who becomes a standard user loses the masters' rights until the plan is new", () => {
  const polled = { name: "Complete", userRestrictedActions: {} } as PlanRecord;
  plan.updateData(polled);
  plan.setUserRoleId("standard");
  plan.updateData(polled);
  expect(plan.get("roleId")).toBe("standard");
  expect(plan.isActionAllowed("ManageUsers")).toBe(false);
  expect(plan.isManageAnyRuleTypesAllowed()).toBe(false);
  plan.updateData({ ...polled, userRestrictedActions: {} });
  expect(plan.isActionAllowed("ManageUsers")).toBe(true);
});
