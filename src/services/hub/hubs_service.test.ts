/*
 * Runs the shared `hubsService` against a simulated server that takes the place of `fetch`. A test
 * adds a fault before a request to have it refused, delayed, dropped or answered with an error
 * status, then moves the fake clock until the answer or a retry is due. Results are read from the
 * list, from the callbacks and events, and from the requests that the simulator has recorded.
 */
import { beforeEach, expect, test, vi } from "vitest";
import { PubSubService } from "@/base/bus";
import { updateAgent } from "@/services/polling/update_agent";
import { currentHub, dataModel } from "@/services/session/data_model";
import { beforeHubEnds, whenHubEnds } from "@/services/session/lifetime";
import { createSimulator, type Simulator } from "../../../simulator/simulator";
import { password } from "../../../simulator/world";
import { hubsService } from "./hubs_service";
import { panelSettings } from "./panel_settings";

let simulator: Simulator;
const changed = vi.fn();
// Called once for all tests: each call subscribes to the bus again, so a call in `beforeEach`
// would make one published topic load the list several times.
hubsService.start();
hubsService.on("defaultHubChanged", changed);

beforeEach(() => {
  vi.useFakeTimers();
  vi.spyOn(console, "log").mockImplementation(() => {});
  simulator = createSimulator();
  vi.stubGlobal("fetch", simulator.fetch);
  dataModel.session.set({ username: "demo@example.com", password, panelId: 1001 });
  // Whether a failed load is repeated depends on the list being empty, so hubs left from another
  // test would change the result.
  hubsService.reset();
  changed.mockClear();
  // Vitest calls the returned function after each test.
  return () => vi.useRealTimers();
});

test("the name of a hub is found by the hub's id, whether that is a number or a text", async () => {
  expect(hubsService.getDefaultPanelId()).toBe("");
  PubSubService.publish("hubsServiceRecoverData");
  // Moving the clock by 0 ms still lets pending promises run, which is enough for an answer
  // without a delay.
  await vi.advanceTimersByTimeAsync(0);
  expect(changed).toHaveBeenCalledTimes(1);
  expect(hubsService.getCollectionData()).toEqual([
    { PanelId: 1001, HubName: "Home" },
    { PanelId: 1002, HubName: "Cottage" },
  ]);
  expect([1002, "1002", 7].map((id) => hubsService.getHubNameById(id))).toEqual([
    "Cottage",
    "Cottage",
    "",
  ]);
});

test("a caller gets the list of hubs even if another caller has requested the same list a moment before", async () => {
  const told = vi.fn();
  hubsService.recoverData();
  // If `post` reports this request as a duplicate, `recoverData` tries again after 500 ms with the
  // same callback. The 1000 ms below leave time for that.
  hubsService.recoverData(told);
  await vi.advanceTimersByTimeAsync(1000);
  expect(told).toHaveBeenCalledWith(hubsService, expect.objectContaining({ Response: 0 }));
});

test("if a new request for the list of hubs is refused, the old list is kept", async () => {
  await hubsService.recoverData();
  // A refusal is a reply without `Panels`, and `recoverData` only replaces the list if the reply
  // has them.
  simulator.faults.add({ refuse: 3 });
  vi.advanceTimersByTime(1000);
  await hubsService.recoverData();
  expect(hubsService).toHaveLength(2);
});

test("if the first request for the list of hubs fails, it is repeated after the first poll", async () => {
  simulator.faults.add({ status: 500 });
  await hubsService.recoverData();
  const opened = vi.fn();
  // Subscribed after the first failure, so only the repeated requests have to stay without a
  // popup.
  const { remove } = PubSubService.subscribe("openPopup", opened);
  // Plays one poll, 3 seconds after the last step, and returns how many requests for the list have
  // been sent so far.
  const requestsAfterPoll = async () => {
    await vi.advanceTimersByTimeAsync(3000);
    updateAgent.trigger("polling:received");
    await vi.advanceTimersByTimeAsync(0);
    return simulator.sent("GetUserPanels").length;
  };
  // A refusal and an error both leave the list empty, so each makes the service listen for one
  // more poll: the count goes from 1 to 2, then to 3.
  simulator.faults.add({ refuse: 3 });
  expect(await requestsAfterPoll()).toBe(2);
  simulator.faults.add({ status: 500 });
  expect(await requestsAfterPoll()).toBe(3);
  // The fourth request stays open for 5 seconds. The poll after 3 seconds sends nothing, since the
  // listener was used up by the poll before. At 6 seconds the answer is in, and with 2 hubs in the
  // list no further poll asks again.
  simulator.faults.add({ delay: 5000 });
  expect(await requestsAfterPoll()).toBe(4);
  expect(await requestsAfterPoll()).toBe(4);
  expect(hubsService).toHaveLength(0);
  expect(await requestsAfterPoll()).toBe(4);
  expect(hubsService).toHaveLength(2);
  expect(opened).not.toHaveBeenCalled();
  remove();
});

test("the home screen's request for the list of hubs is only reported as lost if the phone has a network", async () => {
  const opened = vi.fn();
  const { remove } = PubSubService.subscribe("openPopup", opened);
  const online = vi.spyOn(navigator, "onLine", "get");
  for (const [hasNetwork, messages] of [
    [false, 0],
    [true, 1],
  ] as const) {
    // `refresh` reads the network state when it builds the options of the request, so the value
    // has to be set before the topic is published.
    online.mockReturnValue(hasNetwork);
    simulator.faults.add({ drop: true });
    PubSubService.publish("hubsServiceRecoverData");
    await vi.advanceTimersByTimeAsync(60_000);
    expect(opened).toHaveBeenCalledTimes(messages);
  }
  remove();
});

test("in a hub switch, the old hub's screens close and its data is emptied before the next hub is set", () => {
  panelSettings.setCurrentPanelId(1001);
  const heard: [string, unknown][] = [];
  // Notes the current hub at the moment of the call, which shows whether the id was replaced
  // before or after that step.
  const note = (who: string) => () => void heard.push([who, currentHub()]);
  const subscriptions = [
    beforeHubEnds(note("screen")),
    whenHubEnds(note("data")),
    PubSubService.subscribe("hubSwitched", note("next")),
  ];
  hubsService.changeHub(1002, "Cottage");
  expect(heard).toEqual([
    ["screen", "1001"],
    ["data", "1001"],
    ["next", "1002"],
  ]);
  for (const { remove } of subscriptions) remove();
});

test("the answer to a request for the list of hubs is dropped if it comes after a hub switch", async () => {
  const late = vi.fn();
  simulator.faults.add({ delay: 100 });
  hubsService.recoverData(late);
  const heard: string[] = [];
  PubSubService.subscribe("hubSwitched", ({ showSpinner }) =>
    heard.push(`with a spinner: ${showSpinner}`),
  );
  // Without a `next` hub, `switchHub` only ends the current one and publishes the topic. The
  // answer, due after 100 ms, arrives within the second that follows.
  hubsService.switchHub(true);
  await vi.advanceTimersByTimeAsync(1000);
  expect(heard).toEqual(["with a spinner: true"]);
  expect(late).not.toHaveBeenCalled();
});
