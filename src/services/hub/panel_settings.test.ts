/*
 * Checks what the services for settings, configurations and capabilities keep, replace or fill in
 * when polled records arrive, and what a hub switch clears. All three are shared instances, so
 * state carries over between tests unless it is emptied. The session's data model is involved as
 * well, since it holds the hub id that requests are sent with.
 */
import { beforeEach, expect, test, vi } from "vitest";
import { dataModel, hubAccountFields } from "@/services/session/data_model";
import { endHub, endSession } from "@/services/session/lifetime";
import type { PanelSettings } from "@/wire/hubs";
import { createSimulator } from "../../../simulator/simulator";
import { password } from "../../../simulator/world";
import { panelCapabilitiesService as capabilities } from "./panel_capabilities_service";
import { panelConfigurationsService as configurations } from "./panel_configurations_service";
import { panelSettings } from "./panel_settings";

panelSettings.start();
/**
 * The empty `TimeZone` is enough for `updateData` to accept the record, as it only checks that
 * there is one. The empty list of lengths has to be replaced by the default.
 */
const settings = {
  TimeZone: {},
  TemperatureUnit: 0,
  TagAccessCodeAvailableLengths: [] as number[],
};

beforeEach(() => {
  vi.spyOn(console, "log").mockImplementation(() => {});
  // This empties only the attributes. The ids and names of the hub are in private fields, which
  // `clear` doesn't touch.
  panelSettings.clear();
  endSession();
  dataModel.session.clear();
  dataModel.session.setCurrentPanelId("");
});

test("if settings of the hub are missing, defaults are used", () => {
  // Without a record the unit is `undefined`, which isn't 0, so the answer is Fahrenheit. After
  // the loop, the record with unit 0 is set.
  expect(panelSettings.isCelsiusFormat()).toBe(false);
  for (const value of [undefined, settings as unknown as PanelSettings]) {
    panelSettings.setPanelSettingsData(value);
    expect(panelSettings.getAccessCodeAvailableLengths()).toEqual([4, 8]);
    expect(panelSettings.getGuardAccessCodeLength()).toBe(6);
    expect(panelSettings.getOffsetFromUtcInMinutes()).toBe(0);
    expect(panelSettings.getPanelTypeCode()).toBe("0");
    expect(panelSettings.getCurrentPanelId()).toBe("");
  }
  expect(panelSettings.isCelsiusFormat()).toBe(true);
});

test("a poll that lacks the hub's id or time zone doesn't change the hub's settings", () => {
  const polled = settings as unknown as PanelSettings;
  panelSettings.updateData({ PanelId: 7, Name: "Home" }, polled);
  // The id 0 isn't a hub's id, so the empty name is ignored, and without a `TimeZone` the unit 1
  // is ignored, too.
  panelSettings.updateData({ PanelId: 0, Name: "" }, { TemperatureUnit: 1 } as PanelSettings);
  expect(panelSettings.attributes).toMatchObject({ PanelId: 7, TemperatureUnit: 0 });
  expect(panelSettings.getCurrentPanelName()).toBe("Home");
  // `amend` writes into the polled record itself, so passing `polled` again brings the unit 1 and
  // not the old 0. That record is the `settings` object above, which keeps the 1 after this test.
  panelSettings.setTemperature(1);
  panelSettings.updateData(undefined, polled);
  expect(panelSettings.isCelsiusFormat()).toBe(false);
});

test("requests are sent for the hub that was set as the current one", async () => {
  const simulator = createSimulator();
  vi.stubGlobal("fetch", simulator.fetch);
  dataModel.session.set({ username: "demo@example.com", password, panelId: 1001 });
  // No default hub has been set, so the current hub of the session is returned.
  expect(panelSettings.getDefaultPanelId()).toBe("1001");
  panelSettings.setCurrentPanelId(1002);
  panelSettings.setCurrentPanelName("Cottage");
  // The number 1002 is stored as a text, in the session as well, where `hubAccountFields` finds
  // it.
  expect(hubAccountFields().panelId).toBe("1002");
  expect(dataModel.session.get("panelName")).toBe("Cottage");
  await panelSettings.reload();
  expect(simulator.sent("GetPanelSettings")).toMatchObject([{ panelId: "1002" }]);
  expect(panelSettings.get("InstalledModules")).toBe(3);
});

test("configurations of the hub that a poll leaves out keep their values until a hub switch", () => {
  expect(configurations.getAccessCodeLength()).toBeUndefined();
  expect(configurations.getDefaultCode()).toBe("");
  configurations.updateData([
    { type: 0, value: true },
    { type: 3, value: "0000" },
  ]);
  // This list has only type 1. The values of types 0 and 3 stay, as `set` merges. It must be a new
  // array, since the service skips one that it has just handled.
  configurations.updateData([{ type: 1, value: 30 }]);
  expect(configurations.isExitDelayEnable()).toBe(true);
  expect(configurations.getExitDelayTime()).toBe(30);
  expect(configurations.getAccessCodeLength()).toBe(4);
  expect(configurations.getDefaultCode()).toBe("0000");
  // The method takes the code, not its length. An empty code has the length 0, unlike a missing
  // one, whose length is `undefined`.
  configurations.setAccessCodeLength("");
  expect(configurations.getAccessCodeLength()).toBe(0);

  capabilities.updateData([{ type: 16, value: true }]);
  expect(capabilities.isQB7AccessCodeSupport()).toBe(true);
  expect(capabilities.isExitDelayEnable()).toBe(false);
  endHub();
  expect(configurations.isExitDelayEnable()).toBe(false);
  expect(capabilities.isQB7AccessCodeSupport()).toBe(false);
});
