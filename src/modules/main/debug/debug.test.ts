/*
 * Feeds polling replies to `updateAgent` and reads the table that the debug screen makes of them.
 * The replies pass through `dataHandler`, whose update event makes the screen render. The second
 * test pauses polling with the button and checks that removing the screen starts it again.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { appState } from "@/services/navigation/app_state";
import { dataHandler } from "@/services/polling/data_handler";
import { updateAgent } from "@/services/polling/update_agent";
import { endSession } from "@/services/session/lifetime";
import { loginService } from "@/services/session/login_service";
import type { PollingReply } from "@/wire/polling";
import DebugScreen from "./debug";

// Has to run before the first poll, or the replies wouldn't get to the data that the screen shows.
dataHandler.start();

let screen: DebugScreen;
beforeEach(() => {
  vi.spyOn(console, "log").mockImplementation(() => {});
  screen = new DebugScreen().render();
});
afterEach(() => {
  screen.remove();
  updateAgent.stopPolling();
});

/**
 * The texts of all cells by row, with the header row first. Reading text shows that markup in a
 * device's name isn't interpreted.
 */
const table = () =>
  [...screen.el.querySelectorAll("tr")].map((row) => [...row.children].map((c) => c.textContent));

const poll = (reply: object) =>
  updateAgent.initPolling({ Response: 0, hasUpdate: true, ...reply } as PollingReply);

test("the debug screen shows the state of the hub, and of each extender until the extender is deleted", () => {
  // Without data, `name` is the only column, but both fixed rows are there.
  expect(table()).toEqual([["name"], ["system state"], ["panel state"]]);
  const garage = { PkId: 9, Type: 208, Name: "<b>Garage</b>", panelState: { ArmType: 3 } };
  poll({
    systemState: { DeviceName: "<img>" },
    panelState: { ArmType: 0 },
    stateDevices: [garage],
  });
  // The columns are the union of the fields in all rows, so a row has an empty cell for a field it
  // lacks. `IsPanelOffline` isn't in the reply, but is added before the screen gets the state.
  const states = [
    ["name", "DeviceName", "ArmType", "IsPanelOffline"],
    ["system state", "<img>", "", ""],
    ["panel state", "", "0", "true"],
  ];
  const repeater = ["<b>Garage</b>", "", "3", ""];
  expect(table()).toEqual([...states, repeater]);
  // A reply without devices must not drop the repeater, which the screen remembers from the
  // earlier one.
  poll({});
  expect(table()).toEqual([...states, repeater]);
  poll({ deletedDevices: [garage] });
  poll({});
  expect(table()).toEqual(states);

  poll({ stateDevices: [garage] });
  // Ending the session also forgets the remembered repeaters. No poll follows, so the test renders
  // by hand.
  endSession();
  screen.render();
  expect(table()).toEqual([["name"], ["system state"], ["panel state"]]);
});

test("polling that was paused on the debug screen goes on when the user leaves the screen", () => {
  // Replaced so that resuming can be counted without a real request.
  const check = vi.spyOn(loginService, "createFetchListener").mockResolvedValue();
  appState.initPolling({ Response: 0, hasUpdate: true } as PollingReply);
  screen.el.querySelector<HTMLElement>(".stopPolling")?.click();
  // Both have to be off: before polling is started, the app state is checked.
  expect(appState.isPollingActive()).toBe(false);
  expect(updateAgent.agentModel.get("polling")).toBe(false);
  expect(check).not.toHaveBeenCalled();
  screen.remove();
  expect(check).toHaveBeenCalledTimes(1);
});
