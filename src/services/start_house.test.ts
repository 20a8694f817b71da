/*
 * Runs the real services against a simulated server and compares what they show with the
 * simulator's own house after each poll. The services are singletons that keep their state, so the
 * steps build on one another and can't be reordered. Each step changes the house, polls once and
 * compares devices, users and restrictions as a whole, which also reveals leftovers.
 */
import { expect, test, vi } from "vitest";
import { codes } from "@/codes";
import type { PermissionName } from "@/services/plan/restriction";
import { createSimulator } from "../../simulator/simulator";
import { accounts, password } from "../../simulator/world";
import { devicesManager } from "./devices/devices_manager";
import { shortcuts } from "./favorites/shortcuts";
import { hubsService } from "./hub/hubs_service";
import { panelServicePackage } from "./plan/panel_service_package";
import { updateAgent } from "./polling/update_agent";
import { dataModel } from "./session/data_model";
import { startServices } from "./start";
import { startHouseServices } from "./start_house";
import { userManager } from "./users/user_manager";

/**
 * A restriction in the simulated plan that `codes` doesn't list would show up as a difference,
 * since `shown` asks about these names alone.
 */
const permissions = Object.keys(codes.userRestrictedActions) as PermissionName[];

test("devices, users, permissions and favorites are those of the last poll, also after a hub switch", async () => {
  vi.spyOn(console, "log").mockImplementation(() => {});
  const simulator = createSimulator();
  // Replaced before the services start, so that no request can reach a real server.
  vi.stubGlobal("fetch", simulator.fetch);
  startServices();
  startHouseServices();

  // Devices and restrictions are sorted because their order doesn't matter here. Users aren't, so
  // they must also come in the house's order.
  const shown = () => ({
    devices: devicesManager.map((device) => `${device.id} ${device.get("Name")}`).sort(),
    users: userManager.getUsers().map(({ id, name }) => `${id} ${name}`),
    restricted: permissions.filter((name) => !panelServicePackage.isActionAllowed(name)).sort(),
  });
  // Reads the house anew at each call, so it includes the changes made since the last comparison.
  const inHouse = (name: string) => {
    const { devices, members, plan } = simulator.house(name).hub;
    return {
      devices: devices.map(({ PkId, Name }) => `${PkId} ${Name}`).sort(),
      users: members.map(({ id, account }) => `${id} ${account.name}`),
      restricted: Object.keys(plan.userRestrictedActions).sort(),
    };
  };
  // The session names the account and the hub to ask for, so it is filled before polling is
  // switched on.
  const enter = (panelId: number) => {
    dataModel.session.set({ username: accounts.demo.email, password, panelId });
    updateAgent.agentModel.set({ polling: true });
  };
  // Polls at once instead of waiting for the timer. `after` is the message shown when the
  // comparison fails.
  const expectAgreement = async (after: string, name = "Home") => {
    await updateAgent.requestUpdate();
    expect(shown(), after).toEqual(inHouse(name));
  };

  const home = simulator.house("Home");
  enter(1001);
  await expectAgreement("the first poll");

  home.add("contact", "Attic window");
  home.addUser("kim@example.com", "Kim Demo");
  await expectAgreement("additions");

  home.change("Attic window", { Name: "Skylight" });
  simulator.account("kim@example.com").name = "Kim Next";
  home.changePlan("restricted");
  await expectAgreement("changes");

  // The favorite is older than its device, which was removed and added again.
  const { PkId, Type, subType, serialNumber } = home.device("Garden lights");
  // Just the first part of the id differs between the stored favorite, which has 1, and the
  // expected one, which has the current PkId. The favorite must therefore find its device by type,
  // subtype and serial number.
  const idOfLights = (key: number) => [key, Type, subType, serialNumber].join(".");
  const favorite = { shortcutId: idOfLights(1), shortcutName: "Lights", shortcutType: 2 };
  // If the first member had no storage, the favorite would be written to a throwaway object and
  // the check of `shortcuts` below would fail.
  const [stored] = home.hub.members[0]?.storages ?? [];
  Object.assign(stored ?? {}, { value: JSON.stringify({ shortcuts: [favorite] }) });
  await expectAgreement("a new favorite");
  expect(shortcuts.getAll()).toMatchObject([{ shortcutId: idOfLights(PkId) }]);

  home.remove("Skylight");
  home.removeUser("kim@example.com");
  await expectAgreement("removals");

  // What was removed has to disappear after a poll for everything too, not just after one for
  // changes.
  home.remove("Siren");
  home.removeUser(accounts.partner.email);
  home.changePlan("full");
  updateAgent.syncFromBackground();
  await expectAgreement("a full poll");

  hubsService.switchHub();
  // Checked before the next poll, so the switch itself must empty the lists. Without a plan no
  // action counts as restricted.
  expect(shown()).toEqual({ devices: [], users: [], restricted: [] });
  enter(1002);
  await expectAgreement("the hub switch", "Cottage");

  updateAgent.stopPolling();
  expect(simulator.complaints).toEqual([]);
});
