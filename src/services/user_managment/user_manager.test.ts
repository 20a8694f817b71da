/*
 * Runs the user list against a simulated server and a fake clock, so that polls come without
 * waiting or network. The handler and the listeners are connected once, before the first test, and
 * collect the names of events and popups. `enter` fills the list of a hub straight from a
 * simulated reply, while `poll` moves the clock on until a later reply has come through `fetch`.
 * The tests then change the simulated house and compare the list and the events with it.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from "vitest";
import { createSimulator, type Simulator } from "../../../simulator/simulator";
import { accounts, password } from "../../../simulator/world";
import { PubSubService } from "../../base/bus";
import type { PollingReply } from "../../wire/polling";
import { dataHandler } from "../data_handler";
import { dataModel } from "../data_model";
import { hubsService } from "../hubs_service";
import { panelServicePackage } from "../panel_service_package";
import { updateAgent } from "../update_agent";
import { userManager } from "./user_manager";

const demo = accounts.demo.email;
const events: string[] = [];
let simulator: Simulator;
let popups: string[] = [];

dataHandler.connect({ users: userManager, servicePlan: panelServicePackage, hubs: hubsService });
dataHandler.start();
userManager.on("all", (name: string) => events.push(name));
PubSubService.subscribe("openPopup", ({ popupName }) => popups.push(popupName));

const names = () => userManager.getUsers().map(({ name }) => name);

/** Lets the next poll come, and gives what the users' listeners heard of it. */
async function poll() {
  // Emptied in place, since the listener above keeps pushing to this same array.
  events.length = 0;
  await vi.advanceTimersByTimeAsync(6000);
  return events.filter((name) => name !== "change");
}

/**
 * The session has the address in capitals, so finding the current user in the list depends on a
 * comparison that ignores case.
 */
function enter(panelId: number) {
  dataModel.session.set({ username: demo.toUpperCase(), password, panelId });
  const account = { userName: demo, password, panelId };
  updateAgent.initPolling(simulator.handle("systemstatus/getState", account) as PollingReply);
}

// The fake clock and `fetch` have to be in place before `enter` starts the polling, which uses
// both.
beforeEach(() => {
  vi.useFakeTimers({ now: new Date("2026-05-04T08:00:00Z") });
  vi.spyOn(console, "log").mockImplementation(() => {});
  simulator = createSimulator();
  vi.stubGlobal("fetch", simulator.fetch);
  popups = [];
  enter(1001);
});
afterEach(() => {
  updateAgent.stopPolling();
  PubSubService.publish("session:logout", {});
  expect(simulator.complaints).toEqual([]);
  vi.useRealTimers();
});

describe("the users of the polls", () => {
  test("come, change, go and make room for another hub's", async () => {
    expect(names()).toEqual(["Dana Demo", "Pat Demo", "Installer", "Guard"]);
    expect(events).toContain("newUserHasAdded");
    expect(userManager.getCurrentUser()?.name).toBe("Dana Demo");

    const house = simulator.house();
    house.addUser("kim@example.com", "Kim Demo", "master");
    expect(await poll()).toEqual(["newUserHasAdded"]);
    expect(names()).toHaveLength(5);
    expect(userManager).toMatchObject({ masterUsersCount: 2, standardUsersCount: 1 });

    // Only the address changes, so the row is replaced and the count stays 5. The event is the
    // same as for a new user.
    simulator.account("partner@example.com").email = "Pat@example.com";
    expect(await poll()).toEqual(["newUserHasAdded"]);
    expect(names()).toHaveLength(5);
    expect(userManager.getUserByEmail("pat@example.com")?.name).toBe("Pat Demo");

    house.removeUser("kim@example.com");
    house.removeUser("Pat@example.com");
    // Two removals in one poll give a single event.
    expect(await poll()).toEqual(["newUserHasDelete"]);
    expect(names()).toEqual(["Dana Demo", "Installer", "Guard"]);

    // Unsaved input, including a password, must not outlive the switch to another hub.
    userManager.setTempDataForUser(undefined, { name: "Half typed", Password: "secret" });
    hubsService.switchHub();
    expect(names()).toEqual([]);
    expect(userManager.getTmpUserData()).toEqual({});
    updateAgent.resetPolling();
    enter(1002);
    expect(names()).toEqual(["Dana Demo"]);
  });

  test("keep one row for somebody who was removed and added again", async () => {
    const [, pat] = userManager.getUsers();
    // Id 99 matches no row, but the address does once case is ignored, so Pat's row is replaced
    // and four remain.
    userManager.updateData([{ ...pat, id: 99, email: "PARTNER@example.com" } as never], [], false);
    expect(names()).toHaveLength(4);
    expect(userManager.getUser(99)?.name).toBe("Pat Demo");
  });
});
