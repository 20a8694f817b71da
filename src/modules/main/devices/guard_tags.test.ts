/*
 * Checks that the restrictions of the service plan reach all the places where a guard or a guard's
 * tag could show up. The same house is looked at twice, before and after the plan is restricted,
 * so a difference can only come from the plan.
 */
import { afterEach, expect, test } from "vitest";
import { userRole } from "@/codes/users";
import UsersList from "@/modules/main/users/users_list";
import { panelServicePackage } from "@/services/plan/panel_service_package";
import { userManager } from "@/services/users/user_manager";
import { findHeld, useSimulatedHouse } from "@/testing/simulated_house";
import type { UserRecord } from "@/wire/users";
import SelectDeviceOwner from "./adding/select_device_owner_view";
import { canRemove } from "./list/manageable";
import { hubDevices } from "./list/sections";
import { isReservedTag } from "./settings/tag_code";

const house = useSimulatedHouse();

// Plan and users are shared objects, so without this they would carry over into a following test.
afterEach(() => {
  panelServicePackage.clear();
  userManager.reset([]);
});

test("if only the provider may manage security guards, the app hides these users and their tags", async () => {
  // The owner 7 is the id of Gus below, which makes this a guard's tag.
  house.simulator.house().change("Dana's tag", { owner: 7, userName: "Gus" });
  await house.takeDevices();
  const gus = {
    id: 7,
    name: "Gus",
    email: "gus@example.com",
    roleId: userRole.guard,
  } as UserRecord;
  userManager.reset([
    gus,
    { ...gus, id: 8, name: "Mia", email: "mia@example.com", roleId: userRole.master },
  ]);
  const tag = findHeld("Dana's tag");
  // A function, so that each call asks the lists again and renders the users anew.
  const look = () => ({
    isListed: hubDevices().includes(tag),
    canGo: canRemove(tag),
    isEdited: !isReservedTag(tag),
    owners: new SelectDeviceOwner({}).choices()?.map(({ label }) => label),
    people: /Gus/.test(new UsersList().render().el.textContent ?? ""),
  });
  const open = {
    isListed: true,
    canGo: true,
    isEdited: true,
    owners: ["Gus", "Mia"],
    people: true,
  };
  expect(look()).toEqual(open);
  // The first key is the one that `areTagsReserved` asks about.
  panelServicePackage.set({
    userRestrictedActions: { PairChangeGuardTagWithAccessCode: "", AllowGuardManagement: "" },
  });
  expect(look()).toEqual({
    isListed: false,
    canGo: false,
    isEdited: false,
    owners: ["Mia"],
    people: false,
  });
});
