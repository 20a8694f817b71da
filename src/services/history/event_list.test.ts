/*
 * Runs the history and the gallery against a simulated server and checks their rows, their `state`
 * and the requests that were sent. `fetch` is normally the simulator's, and `simulator.faults`
 * delays, drops, refuses or fails a request. The lists, the filter and the polling outlive a
 * single test, so each test starts from an empty history and a cleared filter. Time is faked, so a
 * test must move the clock on before a delayed answer arrives.
 */
import { beforeEach, expect, test, vi } from "vitest";
import { Vent } from "@/base/vent";
import { panelSettings } from "@/services/hub/panel_settings";
import { updateAgent } from "@/services/polling/update_agent";
import { errorManager } from "@/services/requests/error_manager";
import { dataModel } from "@/services/session/data_model";
import { endHub } from "@/services/session/lifetime";
import { eventsVideoManager } from "@/services/video/events_video_manager";
import { takePhoneTo } from "@/testing/phone_zone";
import { createSimulator, type Simulator } from "../../../simulator/simulator";
import { accounts, password } from "../../../simulator/world";
import { eventsManager } from "./events_manager";
import { filtersService } from "./filters_service";

/**
 * The filter that `eventsManager` uses too, so what a test sets here changes its requests.
 */
const filter = filtersService.get("history");
const titles = () =>
  eventsManager.filter((event) => event.get("visible") === true).map((event) => event.get("title"));

let simulator: Simulator;
/**
 * Goes up a minute before each test, so the first starts at 08:01 UTC and none starts at the same
 * moment as another.
 */
let now = Date.parse("2026-05-04T08:00:00Z");

beforeEach(() => {
  now += 60_000;
  vi.useFakeTimers({ now });
  vi.spyOn(console, "log").mockImplementation(() => {});
  simulator = createSimulator();
  // The simulated hub comes with sample events. Without them, the rows are only those that the
  // test causes.
  simulator.house().hub.events = [];
  vi.stubGlobal("fetch", simulator.fetch);
  dataModel.session.set({ username: accounts.demo.email, password, panelId: "1001" });
  const { settings } = simulator.house().hub;
  panelSettings.set({ Value: settings });
  filter.clearFilter();
  // Also raises the request number, so an answer that an earlier test left on its way can't fill
  // the list.
  eventsManager.reset();
  return () => {
    panelSettings.clear();
    vi.useRealTimers();
  };
});

test("the history requests the last hundred events and lists them, the newest first", async () => {
  simulator.house().open("Front door");
  simulator.house().alarm("fire", "Kitchen smoke detector");
  const fetching = eventsManager.recoverData();
  // `recoverData` sets this before its first await, so it can be checked at once.
  expect(eventsManager.state).toBe("loading");
  await fetching;
  expect(eventsManager.state).toBe("received");
  expect(titles()).toEqual(["Kitchen smoke detector", "Front door"]);
  const [body] = simulator.sent("GetEventsHistory");
  expect(body).toMatchObject({ email: accounts.demo.email, panelId: "1001", numberOfEvents: 100 });
  expect(body).not.toHaveProperty("toDate");
  expect(simulator.complaints).toEqual([]);
});

test("the history has the newest events, too, when the phone's date is a day behind the hub's", async () => {
  takePhoneTo("Pacific/Honolulu");
  // Shortly after 08:00 UTC on 4 May, the phone (UTC-10) has about 22:00 on 3 May, and the hub
  // (780 minutes, UTC+13) about 21:00 on 4 May. A range that ended with the phone's 3 May would
  // lack the event.
  simulator.house().hub.settings.OffsetFromUtcInMinutes = 780;
  simulator.house().open("Front door");
  filter.clearFilter();
  // Otherwise `recoverData` would clear the filter, and the request would carry no days to test.
  filter.setFilterEnabled();
  await eventsManager.recoverData();
  expect(titles()).toEqual(["Front door"]);
});

test("events of a device that the filter switches off aren't listed", async () => {
  const { PkId, serialNumber } = simulator.house().device("Front door");
  simulator.house().open("Front door");
  simulator.house().open("Back door");
  filter.toggleFilter({ serialNumber, pkId: PkId });
  // A toggle applies only once it is in the snapshot, and only while the filter is enabled.
  filter.takeSnapshot();
  filter.setFilterEnabled();
  await eventsManager.recoverData();
  expect(titles()).toEqual(["Back door"]);
});

test('after a refused or failed request, the state of the history is "failed"', async () => {
  simulator.house().open("Front door");
  await eventsManager.recoverData();
  // The clock moves on because the same request made again at the same moment counts as a repeat
  // and isn't sent, so it wouldn't meet the fault.
  vi.advanceTimersByTime(1000);
  simulator.faults.add({ status: 500 });
  await eventsManager.recoverData();
  // A failed request leaves the old row in place. A refusal, below, empties the list, so the
  // length goes from 1 to 0.
  expect([eventsManager.state, eventsManager.length]).toEqual(["failed", 1]);
  vi.advanceTimersByTime(1000);
  simulator.faults.add({ refuse: 22 });
  await eventsManager.recoverData();
  expect([eventsManager.state, eventsManager.length]).toEqual(["failed", 0]);
});

test("if the history is requested twice at once, one request is sent, and its answer is used for both", async () => {
  simulator.house().open("Front door");
  simulator.faults.add({ delay: 300 });
  // The second call raises the request number, so the first one leaves the list alone. The second
  // isn't sent, but takes over the promise of the first and fills the list from it.
  const both = [eventsManager.recoverData(), eventsManager.recoverData()];
  await vi.advanceTimersByTimeAsync(300);
  await Promise.all(both);
  expect(simulator.sent("GetEventsHistory")).toHaveLength(1);
  expect([eventsManager.state, eventsManager.length]).toEqual(["received", 1]);
});

test.each<[string, () => void, string]>([
  [
    "a change of the filter",
    () => {
      // Changes the request, so that the next load isn't taken for a repeat of the one under way.
      // The new one gets no answer, which is why the state stays "loading" and the call isn't
      // awaited.
      filter.toggleFilter({ serialNumber: "1", pkId: 1 });
      filter.takeSnapshot();
      simulator.faults.add({ drop: true });
      void eventsManager.recoverData();
    },
    "loading",
  ],
  ["the list was emptied", () => void eventsManager.reset(), "unknown"],
  ["a hub switch", endHub, "unknown"],
])("events that the server returns only after %s are dropped", async (_name, change, state) => {
  simulator.house().open("Front door");
  filter.setFilterEnabled();
  simulator.faults.add({ delay: 300 });
  const late = eventsManager.recoverData();
  // Must happen while the first request is still waiting for its answer, which does contain an
  // event.
  change();
  await vi.advanceTimersByTimeAsync(300);
  await late;
  expect([eventsManager.state, eventsManager.length]).toEqual([state, 0]);
});

test("the gallery requests only one camera's clips, and removes them when the user chooses another camera", async () => {
  const camera = simulator.house().device("Hall camera");
  simulator.house().hub.note(411, { device: camera });
  eventsVideoManager.setPkId(String(camera.PkId));
  await eventsVideoManager.recoverData();
  expect(eventsVideoManager.length).toBe(1);
  expect(simulator.sent("GetEventsHistory")).toMatchObject([
    { eventTypeList: "411,418,412", deviceNameList: camera.PkId },
  ]);
  // The same camera, though its id was given as text before: the rows stay.
  eventsVideoManager.setPkId(camera.PkId);
  expect(eventsVideoManager.length).toBe(1);
  eventsVideoManager.setPkId(0);
  expect(eventsVideoManager.length).toBe(0);
});

test("events that can be read stay in the history, even if others or the whole next answer can't be read", async () => {
  const answer = (Events?: string) =>
    vi.stubGlobal("fetch", async () => Response.json({ Response: 0, Events }));
  simulator.house().open("Front door");
  const [event] = simulator.house().hub.events;
  // The first three groups turn into empty records, which give invisible rows. The last can be
  // read even though its user is null.
  answer(
    JSON.stringify([null, {}, { Events: [null] }, { Events: [{ ...event, UserName: null }] }]),
  );
  await eventsManager.recoverData();
  expect([eventsManager.state, titles()]).toEqual(["received", ["Front door"]]);
  vi.advanceTimersByTime(1000);
  // Without `Events` there is nothing to parse. That counts as a lost answer, not as an empty one,
  // so the old row stays.
  answer();
  await eventsManager.recoverData();
  expect([eventsManager.state, titles()]).toEqual(["failed", ["Front door"]]);
});

test("after a pause, an open list quietly loads again with the first poll, and again until that succeeds", async () => {
  const poll = () => vi.advanceTimersByTimeAsync(3000);
  const comeBack = () => {
    updateAgent.agentModel.set({ polling: true });
    return updateAgent.requestUpdate();
  };
  const loads = () => simulator.sent("GetEventsHistory").length;
  const reports = [
    vi.spyOn(errorManager, "triggerGeneralError"),
    vi.spyOn(errorManager, "triggerError"),
  ];
  const states: string[] = [];
  const screen = new Vent();
  eventsManager.keepCurrent(screen);
  await comeBack();
  updateAgent.stopPolling();
  await comeBack();
  // The list had never been loaded, so the end of the pause doesn't make it due.
  expect([eventsManager.state, loads()]).toEqual(["unknown", 0]);

  simulator.house().open("Front door");
  await eventsManager.recoverData();
  eventsManager.on("sync", () => states.push(eventsManager.state));
  await poll();
  updateAgent.stopPolling();
  simulator.house().open("Back door");
  await poll();
  expect(loads()).toBe(1);
  // The faults apply only to the history's requests, so the polls that set off each new try still
  // succeed.
  for (const fault of [{ status: 500 }, { refuse: 1 }]) {
    simulator.faults.add(fault, { on: "GetEventsHistory" });
  }
  await comeBack();
  await vi.advanceTimersByTimeAsync(0);
  expect([titles(), loads()]).toEqual([["Front door"], 2]);
  await poll();
  // The second try was refused. A quiet load keeps the rows even then, and stays due for the next
  // poll.
  expect([titles(), loads()]).toEqual([["Front door"], 3]);
  await poll();
  expect([titles(), loads()]).toEqual([["Back door", "Front door"], 4]);
  await poll();
  expect(loads()).toBe(4);
  // The quiet loads showed neither "loading" nor "failed" on the way.
  expect(new Set(states)).toEqual(new Set(["received"]));
  for (const report of reports) expect(report).not.toHaveBeenCalled();

  // An answer that was requested before the end of a pause may lack what happened meanwhile.
  simulator.faults.add({ delay: 100 }, { on: "GetEventsHistory" });
  void eventsManager.recoverData();
  screen.stopListening();
  updateAgent.stopPolling();
  // The end of the pause makes the list due although a load is under way. The answer to that load
  // doesn't change this, because `recoverData` clears the mark when it starts, not when it ends.
  await comeBack();
  await poll();
  expect(loads()).toBe(5);
  // No screen was listening during the poll, so the load that is due starts here, without waiting
  // for another poll.
  eventsManager.keepCurrent(screen);
  expect(loads()).toBe(6);
  // The list and the polling are shared, so handlers left on them would run in later tests.
  screen.stopListening();
  eventsManager.off("sync");
  updateAgent.resetPolling();
});
