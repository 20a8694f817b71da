import { afterEach, expect, test, vi } from "vitest";
import { PubSubService } from "@/base/bus";
import type { OpenPopupMessage } from "@/lib/popups";
import { hubsService } from "@/services/hub/hubs_service";
import { panelCapabilitiesService } from "@/services/hub/panel_capabilities_service";
import { panelsSynchronizationService } from "@/services/hub/panels_synchronization_service";
import { pollingPolicy } from "@/services/polling/polling_policy";
import { popupManager } from "@/services/popups/popup_manager";
import { dataModel } from "@/services/session/data_model";
import { useSimulatedHouse } from "@/testing/simulated_house";
import { visit } from "@/testing/visit";
import { installationInfo } from "../../../simulator/installer";
import { installationToolService as tool } from "./installation_tool_service";

const house = useSimulatedHouse();
panelCapabilitiesService.updateData([{ type: 1024, value: true }]);
tool.start();

let popups: OpenPopupMessage[] = [];
PubSubService.subscribe("openPopup", (popup) => {
  popups.push(popup);
  popup.opened?.({ close() {}, whenGone() {} });
});
const poll = () => {
  const { hub } = house.simulator.house();
  tool.updateData(installationInfo(hub, hub.id));
};
const settle = () => vi.advanceTimersByTimeAsync(1000);
const sentModes = () =>
  house.simulator.sent("Panels/SetPanelInstallationMode").map(({ active }) => active);

afterEach(() => {
  tool.clearData();
  dataModel.session.setCurrentPanelId("");
  popups = [];
});

test("a start ends a running test of a radio first, and no other request does it", async () => {
  const home = house.simulator.house();
  const { hub } = home;
  const device = home.device("Siren");
  hub.radioTest = { PkId: device.PkId, endsAt: hub.clock.now() + 60_000 };
  poll();
  void tool.startInstallationMode();
  await settle();
  const question = popups.find(({ popupName }) => popupName === "dialog");
  await tool.completeDeviceInstallation({ PkId: 1 }, false);
  expect(sentModes()).toEqual([true]);

  question?.acceptCb?.();
  await settle();
  expect(house.simulator.sent("Panels/DeviceInstallationCompleted").at(-1)).toMatchObject({
    deviceId: device.PkId,
    includeInReport: false,
  });
  expect(sentModes()).toEqual([true, true]);
  expect(tool.isInInstallationMode()).toBe(true);
  expect(pollingPolicy.get("interval")).toBe(100);
});

test("a repeater's end of the mode leaves the installer with the hub's, whose end leads home", async () => {
  await tool.startInstallationMode();
  const closed = vi.fn();
  const { remove } = PubSubService.subscribe("closeCurrentPopup", closed);
  const { hub } = house.simulator.house();
  const repeater = installationInfo(hub, 77);
  poll();
  tool.updateData({ ...repeater, IsInInstallationMode: true });
  location.hash = "#controls/add";
  tool.updateData(repeater);
  expect([location.hash, closed.mock.calls.length]).toEqual(["#controls/add", 0]);
  expect(pollingPolicy.get("interval")).toBe(100);

  hub.installation = undefined;
  poll();
  expect([location.hash, closed.mock.calls.length]).toEqual(["#dashboard", 1]);
  expect(pollingPolicy.get("interval")).toBe(3000);
  remove();
});

test("the tool doesn't open by itself over an alarm that has begun since it was asked for", async () => {
  const opened = vi.fn();
  tool.on("openInstallationToolDashboard", opened);
  const start = async (before: number, after: number) => {
    panelsSynchronizationService.set({ AlarmState: before });
    const started = tool.startInstallationMode();
    panelsSynchronizationService.set({ AlarmState: after });
    await started;
    await settle();
    return opened.mock.calls.length;
  };
  expect([await start(0, 4), await start(4, 4), await start(0, 0)]).toEqual([0, 1, 2]);
  panelsSynchronizationService.clear();
});

test.each([
  ["the hub's answer", "SetPanelInstallationMode", 0],
  ["the report", "GetInstallationReport", 1],
])("an installer who has gone on before %s stays there", async (_what, request, asked) => {
  const home = house.simulator.house();
  await tool.startInstallationMode();
  poll();
  await tool.completeDeviceInstallation(home.device("Siren"), true);
  await settle();
  visit("#dashboard");
  house.simulator.faults.add({ delay: 5000 }, { on: request });
  void tool.stopInstallationMode(true);
  await settle();
  visit("#zwaves");
  popups = [];
  await vi.advanceTimersByTimeAsync(9000);
  expect([location.hash, popups]).toEqual(["#zwaves", []]);
  expect(house.simulator.sent("GetInstallationReport")).toHaveLength(asked);
});

test("a hub that is left for another is told to guard the house again", async () => {
  hubsService.connect({ installation: tool });
  tool.leaveHub();
  expect(sentModes()).toEqual([]);
  await tool.startInstallationMode();
  poll();
  hubsService.changeHub(1002, "Cottage");
  expect(house.simulator.sent("Panels/SetPanelInstallationMode").at(-1)).toMatchObject({
    active: false,
    panelId: "1001",
  });
  expect(pollingPolicy.get("interval")).toBe(3000);
});

test("the mode is extended while the hub waits for a device, and not before", async () => {
  await tool.startInstallationMode();
  const extensions = () => house.simulator.sent("Panels/ExtendPanelInstallationMode").length;
  await vi.advanceTimersByTimeAsync(27 * 60_000 + 2000);
  poll();
  expect(extensions()).toBe(0);
  vi.spyOn(popupManager, "isPopupOpen").mockReturnValue(true);
  poll();
  await settle();
  poll();
  expect(extensions()).toBe(1);
  expect(tool.getPanelInstallationInfo().SecondsRemainingTillEndOfInstallation).toBeGreaterThan(
    1700,
  );
});

test("the level of the tested device is handed on, and of no other", async () => {
  const levels: unknown[] = [];
  const { remove } = PubSubService.subscribe("updatedDeviceOnRFTest", (level) =>
    levels.push(level),
  );
  const home = house.simulator.house();
  await house.takeDevices();
  await tool.startSignalStrength(home.device("Siren"));
  poll();
  home.change("Siren", { rfLevel: 3 });
  await house.takeDevices();
  remove();
  expect(levels).toHaveLength(1);
  await tool.completeDeviceInstallation(home.device("Siren"), false);
});
