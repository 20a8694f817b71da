/*
 * Checks that services started late catch up with a poll they have missed, and that forgetting the
 * session clears them again. The first half polls before `startRest` and expects no trace of it in
 * the plugins or contacts.
 */
import { expect, test, vi } from "vitest";
import { pretendPlugins } from "@/testing/pretend_plugins";
import { createSimulator } from "../../simulator/simulator";
import { accounts, password } from "../../simulator/world";
import { isCameraAtWork } from "./cameras/camera_work";
import { sdCards } from "./cameras/sd_card";
import { emergencyContacts } from "./contacts/emergency_contacts";
import { updateAgent } from "./polling/update_agent";
import { dataModel } from "./session/data_model";
import { sessionState } from "./session/session_state";
import { startServices } from "./start";
import { startHouseServices } from "./start_house";
import { startRest } from "./start_rest";

test("services that start after the home screen still get the data of the first poll", async () => {
  vi.spyOn(console, "log").mockImplementation(() => {});
  const simulator = createSimulator();
  vi.stubGlobal("fetch", simulator.fetch);
  const plugins = pretendPlugins();
  const home = simulator.house("Home");
  home.add("hdCamera", "Drive");
  home.add("cloudCamera", "Garden");
  // The session is complete and logged in before any service starts, so the poll below can go out
  // without a login.
  dataModel.session.set({ username: accounts.demo.email, password, panelId: 1001, logged: true });
  startServices();
  startHouseServices();
  updateAgent.agentModel.set({ polling: true });
  await updateAgent.requestUpdate();
  expect(plugins.calls).toEqual([]);
  expect(emergencyContacts.isKnown()).toBe(false);

  startRest();
  // The second call must do nothing, or the list of plugin actions below would hold repeated
  // entries.
  startRest();
  // `startRest` doesn't wait for the cloud session to open, so the test waits for this plugin
  // call.
  await plugins.call("setData");
  expect(plugins.actions()).toEqual(["initConfig", "initService", "setData"]);
  expect(emergencyContacts.isKnown()).toBe(true);

  // Pretends that a card is being formatted, so that `forget` has camera work to clear.
  sdCards.held.isFormatting = true;
  expect(isCameraAtWork()).toBe(true);
  sessionState.forget();
  expect(plugins.actions().at(-1)).toBe("disconnectCamera");
  expect(isCameraAtWork()).toBe(false);
  expect(emergencyContacts.isKnown()).toBe(false);
  expect(simulator.complaints).toEqual([]);
});
