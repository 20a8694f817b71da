/*
 * Plays the installation mode and signal tests against a simulated hub, above all when requests
 * are refused, delayed or lost. Usually a test changes the hub or adds a fault, asks the tool for
 * something, and then lets fake time pass while `poll` hands the hub's state to the tool. The
 * results are read from the requests that the simulator received, from the hub's own state and
 * from the tool's events. Tool, polling and session are shared by all tests, so each must leave
 * them as it found them.
 */
import { afterEach, expect, test, vi } from "vitest";
import { PubSubService } from "@/base/bus";
import { codes } from "@/codes";
import type { OpenPopupMessage } from "@/lib/popups";
import { hubsService } from "@/services/hub/hubs_service";
import { panelCapabilitiesService } from "@/services/hub/panel_capabilities_service";
import { panelsSynchronizationService } from "@/services/hub/panels_synchronization_service";
import { pollingPolicy } from "@/services/polling/polling_policy";
import { updateAgent } from "@/services/polling/update_agent";
import { popupManager } from "@/services/popups/popup_manager";
import { dataModel } from "@/services/session/data_model";
import { endHub, endSession } from "@/services/session/lifetime";
import { useSimulatedHouse } from "@/testing/simulated_house";
import { visit } from "@/testing/visit";
import { installationInfo } from "../../../simulator/installer";
import { password } from "../../../simulator/world";
import { installationToolService as tool } from "./installation_tool_service";

const house = useSimulatedHouse();
panelCapabilitiesService.updateData([{ type: 1024, value: true }]);
tool.start();

/**
 * The popups asked for so far. Tests assign a new array to forget the earlier ones, and the
 * subscriber below then adds to that.
 */
let popups: OpenPopupMessage[] = [];
PubSubService.subscribe("openPopup", (popup) => {
  popups.push(popup);
  // Reports each popup as opened at once, with a handle that does nothing, since no real popup is
  // shown here.
  popup.opened?.({ close() {}, whenGone() {} });
});
/**
 * Takes the place of a poll: the tool gets what the hub would report at this moment.
 */
const poll = () => {
  const { hub } = house.simulator.house();
  tool.updateData(installationInfo(hub, hub.id));
};
/**
 * Lets a second of fake time pass, in which answers without a longer delay arrive.
 */
const settle = () => vi.advanceTimersByTimeAsync(1000);
const begin = () => tool.startSignalStrength(house.simulator.house().device("Siren"));
/**
 * The `false` keeps the device out of the installation report.
 */
const end = () => tool.completeDeviceInstallation(house.simulator.house().device("Siren"), false);
/**
 * The key of the device that the hub itself is testing or installing, whatever the app believes.
 * Null becomes undefined, so that tests have one value for "none".
 */
const testedKey = () => {
  const { radioTest, installation } = house.simulator.house().hub;
  return radioTest?.PkId ?? installation?.installedPkId ?? undefined;
};
/**
 * Counts the requests that reached the simulator. Those sent in `whileOffline` aren't among them.
 */
const sentEnds = () => house.simulator.sent("Panels/DeviceInstallationCompleted").length;
/** Starts a test from another phone. */
function beginElsewhere(name: string): void {
  const home = house.simulator.house();
  // The end lies far enough ahead that the test is still running after the polls of a case.
  const endsAt = home.hub.clock.now() + 300_000;
  home.hub.radioTest = { PkId: home.device(name).PkId, endsAt };
}
/** The hub gets the next request, but its answer gets lost. */
const loseAnswer = (request: string) =>
  house.simulator.faults.add({ status: 500 }, { on: request });
/** Requests that are sent by `ask` never reach the hub. */
async function whileOffline(ask: () => unknown): Promise<void> {
  vi.stubGlobal("fetch", () => Promise.reject(new Error("offline")));
  // Awaited, so that the connection comes back only after the request has failed.
  await ask();
  vi.stubGlobal("fetch", house.simulator.fetch);
}
/**
 * Polls ten times per second, the pace of the installation mode. So 20 seconds are 200 polls.
 */
const pollFor = async (seconds: number) => {
  for (let polls = 0; polls < seconds * 10; polls += 1) {
    await vi.advanceTimersByTimeAsync(100);
    poll();
  }
};
/**
 * The order of starts and ends: true and then false is a mode that was started and ended once.
 */
const sentModes = () =>
  house.simulator.sent("Panels/SetPanelInstallationMode").map(({ active }) => active);

// Without this, fast polling, a request still to be repeated or an old popup would reach the next
// test.
afterEach(() => {
  updateAgent.resetPolling();
  tool.clearData();
  dataModel.session.setCurrentPanelId("");
  popups = [];
});

test("if a signal test keeps the installation mode from starting, the user can end the test first", async () => {
  const device = house.simulator.house().device("Siren");
  beginElsewhere("Siren");
  poll();
  // Not awaited, so that the test can go on and answer the question that opens meanwhile.
  void tool.startInstallationMode();
  await settle();
  const question = popups.find(({ popupName }) => popupName === "dialog");
  // The end of a test with another key is not what the start is waiting for, so no second start
  // may be sent.
  await tool.completeDeviceInstallation({ PkId: 1 }, false);
  expect(sentModes()).toEqual([true]);

  // Accepting first ends the siren's test and then requests the mode again, hence the second true.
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

test("the home screen opens when the installation mode of the hub ends, but not when that of an extender ends", async () => {
  await tool.startInstallationMode();
  const closed = vi.fn();
  const { remove } = PubSubService.subscribe("closeCurrentPopup", closed);
  const { hub } = house.simulator.house();
  // A report about an extender, whose id is 77, and not about the hub. It is sent once with the
  // mode on and once without.
  const repeater = installationInfo(hub, 77);
  poll();
  tool.updateData({ ...repeater, IsInInstallationMode: true });
  location.hash = "#controls/add";
  // Now the extender's mode is over while the hub's goes on, so the screen, the popup and the fast
  // polling must stay.
  tool.updateData(repeater);
  expect([location.hash, closed.mock.calls.length]).toEqual(["#controls/add", 0]);
  expect(pollingPolicy.get("interval")).toBe(100);

  // The hub ends its mode by itself, which the next poll shows.
  hub.installation = undefined;
  poll();
  expect([location.hash, closed.mock.calls.length]).toEqual(["#dashboard", 1]);
  expect(pollingPolicy.get("interval")).toBe(3000);
  remove();
});

test("the installation mode isn't taken for over because polls are refused for a while", async () => {
  // This test needs real polls that can be refused, so the tool is connected to the update agent
  // instead of being fed by `poll`.
  updateAgent.connect({ installation: tool });
  const account = { userName: "demo@example.com", password };
  updateAgent.initPolling(house.simulator.handle("systemstatus/getState", account));
  // At one poll every 100 milliseconds, 160 refusals take 16 seconds and fit into the 20 that pass
  // below.
  house.simulator.faults.add({ refuse: 22 }, { on: "getState", times: 160 });
  await tool.startInstallationMode();
  await vi.advanceTimersByTimeAsync(20_000);
  expect(tool.isInInstallationMode()).toBe(true);
});

test("the app polls more often only until the hub has agreed to end the installation mode", async () => {
  await tool.startInstallationMode();
  expect(pollingPolicy.get("interval")).toBe(100);
  // Polling slows down with the hub's answer, before any poll has shown the end.
  await tool.stopInstallationMode(false);
  expect(pollingPolicy.get("interval")).toBe(3000);
});

test("the user can end a signal test that keeps the installation mode from starting, even of an extender's device", async () => {
  const home = house.simulator.house();
  const PanelId = Number(home.device("Garage").panelState?.PanelId);
  // Moves the siren to the extender, whose id is in the garage device's `panelState`.
  home.change("Siren", { PanelId });
  beginElsewhere("Siren");
  poll();
  tool.updateData(installationInfo(home.hub, PanelId));
  void tool.startInstallationMode();
  await settle();
  popups.find(({ popupName }) => popupName === "dialog")?.acceptCb?.();
  await settle();
  // The request must name the extender that the siren belongs to, not the hub.
  expect(house.simulator.sent("DeviceInstallationCompleted")).toMatchObject([{ panelId: PanelId }]);
  expect(sentModes()).toEqual([true, true]);
});

test("if the user leaves the home screen before the installation tool opens, the tool opens once the user is back there", async () => {
  const opened = vi.fn();
  tool.on("openInstallationToolDashboard", opened);
  visit("#dashboard");
  // The answer takes three seconds and the user leaves after one, so it arrives while another
  // screen is open.
  house.simulator.faults.add({ delay: 3000 }, { on: "SetPanelInstallationMode" });
  void tool.startInstallationMode();
  await settle();
  visit("#rules/create");
  await pollFor(5);
  expect(opened).not.toHaveBeenCalled();
  // The opening was only put off: back on the home screen, it happens once.
  visit("#dashboard");
  await pollFor(1);
  expect(opened).toHaveBeenCalledOnce();
  tool.off("openInstallationToolDashboard", opened);
});

test("the installation tool doesn't open if an alarm begins while the installation mode is starting", async () => {
  const opened = vi.fn();
  tool.on("openInstallationToolDashboard", opened);
  // Starts the mode with one alarm state and changes to another while the request is under way.
  // Returns how often the tool has opened in the whole test so far.
  const start = async (before: number, after: number) => {
    panelsSynchronizationService.set({ AlarmState: before });
    const started = tool.startInstallationMode();
    panelsSynchronizationService.set({ AlarmState: after });
    await started;
    await settle();
    return opened.mock.calls.length;
  };
  // From 0 to 4 an alarm begins and the count stays 0. An alarm that was there before doesn't
  // matter, so the second start raises it to 1 and the third to 2.
  expect([await start(0, 4), await start(4, 4), await start(0, 0)]).toEqual([0, 1, 2]);
  panelsSynchronizationService.clear();
});

test.each([
  ["the hub has ended the installation mode", "SetPanelInstallationMode", 0],
  ["the installation report has arrived", "GetInstallationReport", 1],
])("a user who opens another screen before %s stays there", async (_what, request, asked) => {
  const home = house.simulator.house();
  await tool.startInstallationMode();
  poll();
  // Gives the installation a device, so that there is something to report.
  await tool.completeDeviceInstallation(home.device("Siren"), true);
  await settle();
  visit("#dashboard");
  house.simulator.faults.add({ delay: 5000 }, { on: request });
  // The `true` asks for the report after the end. The call isn't awaited because the user leaves
  // before it is done.
  void tool.stopInstallationMode(true);
  await settle();
  visit("#zwaves");
  popups = [];
  // Longer than the delay of five seconds, so the late answer has arrived by now. If the user left
  // before the mode ended, no report is even requested.
  await vi.advanceTimersByTimeAsync(9000);
  expect([location.hash, popups]).toEqual(["#zwaves", []]);
  expect(house.simulator.sent("GetInstallationReport")).toHaveLength(asked);
});

test("when a poll shows the end that the user has asked for, only the installation tool closes", async () => {
  await tool.startInstallationMode();
  poll();
  // Taken while the hub is still in the mode, and delivered after the end as an outdated poll.
  const late = installationInfo(house.simulator.house().hub, 1001);
  await tool.stopInstallationMode(false);
  const closePopup = vi.spyOn(popupManager, "closePopup");
  location.hash = "#settings/installationReport";
  tool.updateData(late);
  expect(closePopup).not.toHaveBeenCalled();
  // The first poll that shows the end closes the tool's own popup, but doesn't move the user away
  // from the report.
  poll();
  expect(closePopup.mock.calls).toEqual([["installationToolDashboard", true]]);
  expect(location.hash).toBe("#settings/installationReport");
});

test.each<[string, () => Promise<unknown>]>([
  [
    "the hub has agreed to end the next installation, even if the new report gets lost",
    async () => {
      // The hub ends the mode and only the new report fails to arrive. The old one must not be
      // shown in its place.
      loseAnswer("GetInstallationReport");
      await tool.stopInstallationMode(true);
    },
  ],
  [
    "a poll shows that the next installation has ended by itself",
    async () => {
      house.simulator.house().hub.installation = undefined;
      poll();
    },
  ],
  [
    "the next installation has ended before the report arrives",
    async () => {
      // The report arrives after five seconds, but the installation ends after one. The late
      // answer must not bring the old devices back.
      house.simulator.faults.add({ delay: 5000 }, { on: "GetInstallationReport" });
      void tool.getInstallationReport(false);
      await settle();
      await tool.stopInstallationMode(false);
      await vi.advanceTimersByTimeAsync(5000);
    },
  ],
])("an installation report is dropped once %s", async (_when, endNext) => {
  await tool.startInstallationMode();
  poll();
  await tool.completeDeviceInstallation(house.simulator.house().device("Siren"), true);
  await tool.getInstallationReport(false);
  // Shows that there is a report to drop. Otherwise the empty list at the end would prove nothing.
  expect(tool.getInstalledDevices()).toHaveLength(1);
  await settle();
  await endNext();
  expect(tool.getInstalledDevices()).toEqual([]);
});

test("a hub switch ends the installation mode of the hub that the user leaves", async () => {
  await tool.startInstallationMode();
  poll();
  hubsService.changeHub(1002, "Cottage");
  // The request must still go to the hub that is being left, although the app is changing to 1002.
  expect(house.simulator.sent("Panels/SetPanelInstallationMode").at(-1)).toMatchObject({
    active: false,
    panelId: "1001",
  });
  expect(pollingPolicy.get("interval")).toBe(3000);
  // The end of the hub's lifetime follows the switch, but must not send a second request to end
  // the mode.
  endHub();
  expect(sentModes()).toEqual([true, false]);
});

test("a logout doesn't end the installation mode if another phone has taken over the installation", async () => {
  panelCapabilitiesService.updateData([{ type: 1024, value: true }]);
  await tool.startInstallationMode();
  poll();
  // Tells the tool that another phone is installing now. From then on the mode isn't this phone's
  // to end.
  PubSubService.publish("handleInInstallationMode");
  endSession();
  await settle();
  expect(sentModes()).toEqual([true]);
});

test("a logout ends the installation mode that was started after the installer with the other phone had left", async () => {
  panelCapabilitiesService.updateData([{ type: 1024, value: true }]);
  PubSubService.publish("handleInInstallationMode");
  // This poll comes after the other installer has left, so the start below belongs to this phone
  // again.
  updateAgent.trigger("polling:received", { hasUpdate: false });
  await tool.startInstallationMode();
  poll();
  endSession();
  await settle();
  expect(sentModes()).toEqual([true, false]);
});

test("the installation mode is extended before it ends, but only while a device is being added or tested", async () => {
  await tool.startInstallationMode();
  const extensions = () => house.simulator.sent("Panels/ExtendPanelInstallationMode").length;
  // Late enough for an extension, as the requests further down show. None is sent yet, because no
  // device is being added or tested.
  await vi.advanceTimersByTimeAsync(27 * 60_000 + 2000);
  poll();
  expect(extensions()).toBe(0);
  // An open popup stands for a device that is being added or tested.
  vi.spyOn(popupManager, "isPopupOpen").mockReturnValue(true);
  const { PanelNotConnected: refuse } = codes.errors;
  house.simulator.faults.add({ refuse }, { on: "ExtendPanelInstallationMode" });
  popups = [];
  poll();
  await settle();
  // The refusal is kept from the user, since the next poll simply leads to another try.
  expect([extensions(), popups]).toEqual([1, []]);
  poll();
  await settle();
  // After the successful extension there is time again, so this poll causes no third request.
  poll();
  expect(extensions()).toBe(2);
  expect(tool.getPanelInstallationInfo().SecondsRemainingTillEndOfInstallation).toBeGreaterThan(
    1700,
  );
});

test("a signal test takes the signal level from the tested device only", async () => {
  const levels: unknown[] = [];
  const { remove } = PubSubService.subscribe("updatedDeviceOnRFTest", (level) =>
    levels.push(level),
  );
  const home = house.simulator.house();
  // These devices arrive before the test starts and must not count as a signal level.
  await house.takeDevices();
  await tool.startSignalStrength(home.device("Siren"));
  poll();
  home.change("Siren", { rfLevel: 3 });
  await house.takeDevices();
  remove();
  // Only the list that came during the test has led to a level.
  expect(levels).toHaveLength(1);
  await tool.completeDeviceInstallation(home.device("Siren"), false);
});

test("if starting or ending a signal test fails, but polls still show the test, the app ends it", async () => {
  // The hub starts the test, but the app gets an error. Only polls can show that the test is
  // running.
  loseAnswer("SignalStrengthTest");
  await begin();
  expect([testedKey(), sentEnds()]).toEqual([expect.any(Number), 0]);
  await pollFor(20);
  expect([testedKey(), sentEnds()]).toEqual([undefined, 1]);

  await begin();
  await pollFor(1);
  // The hub never hears of this request, so the test goes on.
  await whileOffline(end);
  // These polls may be older than the request, so they don't show its result.
  await pollFor(14);
  expect([testedKey(), sentEnds()]).toEqual([expect.any(Number), 1]);
  // This time the hub does end the test and only the answer is lost. The count stops at 2, because
  // polls no longer show a test.
  house.simulator.faults.add({ status: 500 }, { on: "DeviceInstallationCompleted" });
  await pollFor(60);
  expect([testedKey(), sentEnds()]).toEqual([undefined, 2]);
});

// The number is how many requests to end a test reach the hub, including a refused one.
test.each<[string, number, () => Promise<unknown>]>([
  [
    "the hub refuses to end a signal test",
    2,
    async () => {
      await begin();
      await pollFor(1);
      // The refused request is the first and the app's later try the second.
      house.simulator.faults.add({ refuse: 101 }, { on: "DeviceInstallationCompleted" });
      await end();
    },
  ],
  [
    "the answer to the start of a signal test got lost and the hub refuses a second start",
    1,
    async () => {
      loseAnswer("SignalStrengthTest");
      await begin();
      await settle();
      // The hub refuses this start because its test is already running. That must not make the app
      // forget that the running test is its own.
      await begin();
    },
  ],
  [
    "the request to end a signal test gets lost while the test is starting",
    1,
    async () => {
      // The start is answered after two seconds, but the user asks for the end after one.
      house.simulator.faults.add({ delay: 2000 }, { on: "SignalStrengthTest" });
      void begin();
      await settle();
      await whileOffline(end);
    },
  ],
  [
    "the request to end a signal test gets lost before polls show the test",
    1,
    async () => {
      const home = house.simulator.house();
      const beforeTest = installationInfo(home.hub, home.hub.id);
      await begin();
      await whileOffline(end);
      // A poll from before the test, delivered late, shows no test. The app must not conclude that
      // the test has ended.
      tool.updateData(beforeTest);
    },
  ],
])("if %s, the app ends the test later", async (_what, ends, play) => {
  await play();
  await pollFor(20);
  expect([testedKey(), sentEnds()]).toEqual([undefined, ends]);
});

test("if the answer to the start of a signal test gets lost, the app ends the test, even right after another test", async () => {
  await begin();
  poll();
  await end();
  loseAnswer("SignalStrengthTest");
  await begin();
  await pollFor(1);
  // One end was the user's, for the first test. The app sent the other by itself within a second,
  // so the first test's end isn't mistaken for the second's.
  expect([testedKey(), sentEnds()]).toEqual([undefined, 2]);
});

test("a late poll about the end of a signal test doesn't end the next test", async () => {
  const ended = vi.fn();
  tool.on("endSignalStrengthTest", ended);
  await begin();
  poll();
  await end();
  const { hub } = house.simulator.house();
  // Taken between the two tests, so it shows none. It is delivered when the second has begun.
  const late = installationInfo(hub, hub.id);
  await begin();
  tool.updateData(late);
  expect(ended).not.toHaveBeenCalled();
  // These polls show the second test, so that its absence afterwards is news.
  await pollFor(1);
  hub.radioTest = undefined;
  poll();
  expect(ended).toHaveBeenCalledOnce();
  tool.off("endSignalStrengthTest", ended);
});

test("the app polls at once when the hub has ended a signal test, but not when the hub has refused to end it", async () => {
  const polls = vi.spyOn(updateAgent, "requestUpdate");
  await begin();
  house.simulator.faults.add({ refuse: 101 }, { on: "DeviceInstallationCompleted" });
  await end();
  // After a refusal the hub's state hasn't changed, so there is nothing to fetch early.
  expect(polls).not.toHaveBeenCalled();
  await settle();
  // The fault was used up by the first try, so this request succeeds and causes the one poll.
  await end();
  expect([testedKey(), polls.mock.calls.length]).toEqual([undefined, 1]);
});

// `ends` counts the requests that the user's own actions send. Any more would mean that the app
// has ended a test that it should leave alone.
test.each<[string, () => Promise<unknown>, ends?: number]>([
  [
    "of another phone, even if this phone has tried to test the same device",
    async () => {
      beginElsewhere("Siren");
      poll();
      // The request never reached the hub, so the test that polls show is still the other phone's.
      await whileOffline(begin);
    },
  ],
  [
    "of another phone, even if this phone has tested the same device before",
    async () => {
      await begin();
      await end();
      // Enough polls without a test for the app to be done with its own, before the other phone
      // starts one.
      await pollFor(20);
      beginElsewhere("Siren");
      poll();
      await whileOffline(begin);
    },
    1,
  ],
  [
    "that the user starts after the request to end the previous test got lost",
    async () => {
      await begin();
      poll();
      await whileOffline(end);
      // No poll arrives in this time, so the lost request is still outstanding when the next test
      // begins.
      await vi.advanceTimersByTimeAsync(20_000);
      house.simulator.house().hub.radioTest = undefined;
      await begin();
    },
  ],
  [
    "of another phone, even if this phone has tried to test another device",
    async () => {
      await whileOffline(begin);
      // The device differs from the one that this phone asked for, so the test can't be its own.
      beginElsewhere("Front door");
    },
  ],
  [
    "that starts at the second try, after the first request got lost",
    async () => {
      await whileOffline(begin);
      // For two seconds polls show the test before its start is answered. It must not be taken for
      // a leftover of the first try.
      house.simulator.faults.add({ delay: 2000 }, { on: "SignalStrengthTest" });
      const begun = begin();
      await pollFor(3);
      await begun;
    },
  ],
  [
    "that an installer starts again after the request to end it got lost",
    async () => {
      const siren = house.simulator.house().device("Siren");
      await tool.startInstallationMode();
      await tool.setDeviceCurrentlyInInstallationProcess(siren);
      await settle();
      await whileOffline(end);
      // Starting the same device again cancels the wish to end its test.
      await tool.setDeviceCurrentlyInInstallationProcess(siren);
    },
  ],
])("the app doesn't end a signal test %s", async (_what, play, ends = 0) => {
  await play();
  await pollFor(20);
  expect([testedKey(), sentEnds()]).toEqual([expect.any(Number), ends]);
});

test("if the answer to the start of the installation mode gets lost, the installation tool opens once polls show the mode", async () => {
  // Notes what the tool says about the mode at the moment of the event.
  const opened = vi.fn(() => tool.isInInstallationMode());
  tool.on("openInstallationToolDashboard", opened);
  visit("#dashboard");
  // The hub enters the mode, but the app sees a failure and must wait for a poll.
  loseAnswer("SetPanelInstallationMode");
  await tool.startInstallationMode();
  expect(opened).not.toHaveBeenCalled();
  await pollFor(1);
  // The menu explains the tool first, since it doesn't see the hub in the mode yet.
  expect(opened.mock.results).toMatchObject([{ value: false }]);

  await whileOffline(() => tool.stopInstallationMode(true));
  // For 14 seconds the polls may still be older than the lost request, so the tool doesn't open
  // again yet.
  await pollFor(14);
  expect(opened).toHaveBeenCalledOnce();
  // By now the polls do show that the mode goes on, but the tool opens only on the home screen.
  visit("#controls");
  await pollFor(5);
  expect(opened).toHaveBeenCalledOnce();
  visit("#dashboard");
  await pollFor(5);
  expect(opened).toHaveBeenCalledTimes(2);

  await whileOffline(() => tool.stopInstallationMode(true));
  // The user has opened the dashboard from the menu.
  vi.spyOn(popupManager, "isPopupOpen").mockReturnValue(true);
  await pollFor(20);
  expect(opened).toHaveBeenCalledTimes(2);

  // Here the hub has carried out the end and only the answer is lost, so there is no mode to
  // return to.
  loseAnswer("SetPanelInstallationMode");
  await tool.stopInstallationMode(true);
  await pollFor(20);
  expect([opened.mock.calls.length, tool.isInInstallationMode()]).toEqual([2, false]);
  tool.off("openInstallationToolDashboard", opened);
});

test.each([
  ["a hub switch", endHub],
  ["a logout", endSession],
])(
  "%s ends the installation mode and a signal test, even if the hub hasn't confirmed their start",
  async (_way, leave) => {
    // The request must name the account and the hub that the user is leaving.
    const account = { userName: "demo@example.com", panelId: "1001" };
    loseAnswer("SetPanelInstallationMode");
    await tool.startInstallationMode();
    leave();
    await settle();
    expect(house.simulator.sent("SetPanelInstallationMode").at(-1)).toMatchObject({
      ...account,
      active: false,
    });
    // Sets up the session again, since leaving may have ended it.
    dataModel.session.set({ username: "demo@example.com", password, panelId: "1001" });
    // The start is still unanswered when the user leaves after a second, yet its end must be sent.
    house.simulator.faults.add({ delay: 5000 }, { on: "SignalStrengthTest" });
    void begin();
    await settle();
    leave();
    await settle();
    expect([testedKey(), sentEnds(), sentModes()]).toEqual([undefined, 1, [true, false]]);
  },
);

test("if the request to end a signal test of an extender's device gets lost, the app ends the test later", async () => {
  const home = house.simulator.house();
  const PanelId = Number(home.device("Garage").panelState?.PanelId);
  home.change("Siren", { PanelId });
  await begin();
  // The only poll about the extender. Those in `pollFor` are about the hub, and the app must still
  // send the end to the extender.
  tool.updateData(installationInfo(home.hub, PanelId));
  await whileOffline(end);
  await pollFor(20);
  expect([testedKey(), sentEnds()]).toEqual([undefined, 1]);
  expect(house.simulator.sent("DeviceInstallationCompleted")).toMatchObject([{ panelId: PanelId }]);
});
