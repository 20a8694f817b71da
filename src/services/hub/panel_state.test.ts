/*
 * Runs `hubState` against an in-memory device collection, the real trouble filter and a simulator
 * that answers `fetch`. `hubState` is a singleton, connected and started once at load, so the
 * tests share it and rely on `beforeEach` to empty it. State goes in through `updateData` and
 * `updateSystemState`, and results are read from getters or bus topics. `endHub` plays the logout
 * or hub switch: what must survive it has to come from storage or from the device collection.
 */
import Backbone from "backbone";
import { beforeEach, expect, test, vi } from "vitest";
import { PubSubService } from "@/base/bus";
import { codes } from "@/codes";
import { troubleFilter } from "@/services/info_center/trouble_filter";
import { listTroubleSwitches } from "@/services/info_center/troubles";
import { dataModel } from "@/services/session/data_model";
import { endHub, endSession } from "@/services/session/lifetime";
import type { PanelSettings, PanelState } from "@/wire/hubs";
import { createSimulator, type Simulator } from "../../../simulator/simulator";
import { password } from "../../../simulator/world";
import { getPanelCommErrorStatus } from "./communication_troubles";
import { panelSettings } from "./panel_settings";
import { hubState } from "./panel_state";

const { panelCommErrorStatus } = codes;

/**
 * The tests change this object to play another service plan. An undefined id means that the plan
 * isn't known yet, and a missing setting counts as enabled. `beforeEach` doesn't restore it, so a
 * change lasts into the following tests.
 */
const plan = { id: 1 as number | undefined, settings: {} as Record<string, string> };
const devices = new Backbone.Collection<Backbone.Model>();
hubState.connect({
  devices: Object.assign(devices, {
    // Looks at the first type alone, which is enough because `hubState` asks for one type at a
    // time.
    getDevicesByTypes: ([Type]: number[]) => devices.where({ Type }),
    getDevicesBySubType: (subType: number) => devices.where({ subType }),
  }),
  troubleFilter,
  plan: {
    getServicePackageId: () => plan.id,
    getServicePackageSettingsItem: (name) => plan.settings[name],
  },
});
hubState.start();

let simulator: Simulator;

beforeEach(() => {
  vi.spyOn(console, "log").mockImplementation(() => {});
  simulator = createSimulator();
  vi.stubGlobal("fetch", simulator.fetch);
  endSession();
  endHub();
  devices.reset();
  localStorage.clear();
  // `initializeFilter` does nothing without a username, and the username and `panelId` together
  // form the storage key of the saved filter.
  dataModel.session.set({ username: "demo@example.com", password, panelId: "1001" });
});

const bothModules = { InstalledModules: 3, PrimaryLink: 1 } as PanelSettings;
const withoutSim = { PanelId: 1001, CommunicationLink: 1, IsSimCardReady: false } as PanelState;

const withSim = { ...withoutSim, IsSimCardReady: true };
const oneModule = { InstalledModules: 1, PrimaryLink: 1 };
const cellularFirst = { InstalledModules: 3, PrimaryLink: 2 };

// Columns: title, expected status, hub state, hub settings. The state without a SIM appears three
// times to show that the settings decide: it gives `noSIM` with both modules, but `Ok` with one
// module or with unknown settings.
test.each<
  [
    string,
    keyof typeof panelCommErrorStatus,
    Partial<PanelState>,
    Partial<PanelSettings> | undefined,
  ]
>([
  ["that is offline", "panelOffline", { IsPanelOffline: true }, undefined],
  ["whose settings aren't known yet", "Ok", withoutSim, undefined],
  ["that has no cellular module", "Ok", withoutSim, oneModule],
  ["that uses its cellular backup", "movedToGSM", { CommunicationLink: 2 }, bothModules],
  ["that uses its Ethernet backup", "movedToEthernet", { CommunicationLink: 1 }, cellularFirst],
  ["whose cellular module has no SIM", "noSIM", withoutSim, bothModules],
  ["without cellular reception", "noGSM", { ...withSim, ReceptionLevel: 0 }, bothModules],
  ["with cellular reception", "Ok", { ...withSim, ReceptionLevel: 1 }, bothModules],
])("the connection of a hub %s has the status %s", (_hub, status, state, settings) => {
  expect(getPanelCommErrorStatus(state, settings)).toBe(panelCommErrorStatus[status]);
});

test("the info center shows the troubles that the user wants to see", () => {
  panelSettings.setPanelSettingsData(bothModules);
  hubState.updateData(withoutSim);
  // Type 208 makes this device a repeater for `hubState`. Its link is 2 while its primary link is
  // 1, hence the trouble with status code 2.
  devices.add({
    Type: 208,
    panelState: { PanelId: 5, CommunicationLink: 2 },
    panelSettings: bothModules,
  });
  const ofHub = { Id: -1, Type: 999, errorCode: 999, statusCode: 4 };
  const ofRepeater = { Id: 0, Type: 208, errorCode: 208, statusCode: 2 };
  expect(hubState.checkPanelStatusAndSettings()).toEqual([
    { ...ofHub, Name: "No SIM inserted or SIM not ready", connectionError: true },
    { ...ofRepeater, Name: "Moved to Cellular backup channel", connectionError: true },
  ]);

  // Code 4 is the hub's missing SIM. After saving, the live filter is emptied and `endHub` makes
  // `hubState` initialize it again, so the repeater's trouble can reappear only if the choice is
  // read back from storage.
  troubleFilter.toggleFilter({ serialNumber: 4 });
  hubState.saveFilter();
  troubleFilter.initialize([]);
  endHub();
  expect(hubState.checkPanelStatusAndSettings()).toMatchObject([ofRepeater]);

  troubleFilter.initialize([]);
  // An empty choice is stored as a dash. It is read back as an empty list, not as a missing one,
  // so the default troubles don't return.
  hubState.saveFilter();
  endHub();
  expect(hubState.checkPanelStatusAndSettings()).toEqual([]);
  expect(hubState.isFilterSaved()).toBe(true);
  PubSubService.publish("eraseDefaultFilterValuesOnLogout");
  expect(hubState.isFilterSaved()).toBe(false);
});

test("until the user sets a filter, the info center lists all troubles but those that the plan switches off", () => {
  // While the plan is unknown, `initializeFilter` must leave the filter uninitialized. Otherwise
  // the default would be fixed before the plan's setting for the missing SIM, code 4, could remove
  // it.
  plan.id = undefined;
  hubState.initializeFilter();
  plan.id = 1;
  plan.settings = { NotificationsFiltersNoSimInsertedOrSimNotReady: "disabled" };
  expect(listTroubleSwitches().map(({ isOn }) => isOn)).toEqual([true, false]);
  expect(troubleFilter.serialize()).toEqual({ statusFilter: "2,3,5" });
});

test("a hub counts as offline until a poll has returned its state", () => {
  expect(hubState.isPanelOffline()).toBe(true);
  hubState.updateData({ IsPanelOffline: false });
  expect(hubState.isPanelOffline()).toBe(false);
  endHub();
  expect(hubState.isPanelOffline()).toBe(true);
});

test("a fast response unit can be called only in an intrusion alarm, and only once even with two taps", async () => {
  const told = vi.fn();
  PubSubService.subscribe("PanelState:FastResponseStateChanged", told);
  hubState.updateData({ AlarmState: 2, FrtState: 1 });
  expect(told).toHaveBeenLastCalledWith(0);
  // The system state takes precedence over the hub's own: `AlarmState` is still 2 in the
  // attributes, but 1 here, so `FrtState` is published as it is.
  hubState.updateSystemState({ AlarmState: 1, FrtState: 1 });
  expect(told).toHaveBeenLastCalledWith(1);
  endHub();
  expect(hubState.getFastResponseState()).toBe(0);

  const called = vi.fn();
  PubSubService.subscribe("PanelState:FastResponseCalled", called);
  simulator.house().alarm("intrusion");
  const first = hubState.callForFastResponse();
  // By then, the same request is no longer dropped as a duplicate.
  vi.setSystemTime(Date.now() + 60_000);
  // The second call returns at once because the first set its flag before its first `await`. After
  // `endHub`, `hubState` knows of no alarm, so the first call doesn't have to wait for a poll to
  // show the guard.
  await Promise.all([first, hubState.callForFastResponse()]);
  vi.useRealTimers();
  expect(simulator.sent("FastResponse")).toMatchObject([{ panelId: 1001 }]);
  expect(called).toHaveBeenCalledTimes(1);
  simulator.house().disarm();
  simulator.faults.add({ refuse: 999 });
  dataModel.session.set({ panelId: "1002" });
  const toast = vi.fn();
  PubSubService.subscribe("openToast", toast);
  await hubState.callForFastResponse();
  expect(called).toHaveBeenCalledTimes(1);
  expect(toast).toHaveBeenCalledTimes(1);

  // Not awaited, since the flag must be visible while the request is still under way.
  void hubState.callForFastResponse();
  expect(hubState.isCallingForFastResponse()).toBe(true);
  endHub();
  expect(hubState.isCallingForFastResponse()).toBe(false);
});

test.each([
  ["is removed from the devices when Z-Wave is switched off", { IsZWaveEnabled: false }, [1], [9]],
  [
    "is removed from the devices when a newer one has replaced it",
    { IsZWaveEnabled: true },
    [1, 2],
    [2, 9],
  ],
  [
    "stays among the devices while it is the only controller",
    { IsZWaveEnabled: true },
    [1],
    [1, 9],
  ],
  [
    "stays among the devices when there is a Z-Wave remote control, too",
    { IsZWaveEnabled: true },
    [1, 8],
    [1, 8, 9],
  ],
])("the hub's Z-Wave controller %s", (_name, state, own, kept) => {
  // Key 8 gets an `Id` other than 0, which marks a remote control. The key also becomes the day in
  // `updateTime`, so a higher key is newer; it has to be a single digit.
  const controller = (PkId: number, PanelId = 1001) => ({
    id: PkId,
    Id: PkId === 8 ? 8 : 0,
    subType: 2,
    PanelId,
    updateTime: `2026-01-0${PkId}T00:00:00Z`,
  });
  // Controller 9 belongs to panel 5, a repeater, so it has to survive in all cases.
  const polled = [...own.map((key) => controller(key)), controller(9, 5)];
  devices.reset(polled);
  hubState.updateData({ PanelId: 1001, ...state });
  expect(devices.pluck("id")).toEqual(kept);

  // Brings the removed controllers back, as a poll does when it stores its devices after the hub's
  // state. This time the bus topic must trigger the removal, using the state kept from
  // `updateData`.
  devices.reset(polled);
  PubSubService.publish("DevicesManager:updated");
  expect(devices.pluck("id")).toEqual(kept);
});
