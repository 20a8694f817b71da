import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { PubSubService } from "@/base/bus";
import { codes } from "@/codes";
import type { OpenPopupMessage } from "@/lib/popups";
import { readDevice } from "@/platform/device";
import { hubsService } from "@/services/hub/hubs_service";
import { navigationState } from "@/services/navigation/navigation_state";
import { dataModel } from "@/services/session/data_model";
import { endSession } from "@/services/session/lifetime";
import { pincodeService } from "@/services/session/pincode_service";
import { pretendPhone } from "@/testing/pretend_phone";
import { createSimulator, type Simulator } from "../../../simulator/simulator";
import { accounts, password } from "../../../simulator/world";
import { pushHandler } from "./push_handler";
import { pushToken } from "./push_token";

const phone = pretendPhone();
await readDevice();
pushHandler.start();

const { email } = accounts.demo;
const home = 1001;
const cottage = 1002;
const foreignHub = 4711;
const { NotificationAlarmEvent, ServiceModeExpired, ServiceModeReminder, ArmAway } = {
  ArmAway: 1,
  ...codes.historyEvents,
};

let simulator: Simulator;
let popups: OpenPopupMessage[] = [];
let toasts: unknown[] = [];
let isLocked = false;
let isCovered = false;
PubSubService.subscribe("openPopup", (popup) => {
  if (popup.popupName !== "spinner") {
    popups.push(popup);
    return;
  }
  isCovered = true;
  const close = () => {
    isCovered = false;
  };
  popup.opened?.({ close, whenGone() {} });
});
PubSubService.subscribe("openToast", (toast) => toasts.push(toast));
const switched = vi.fn();
PubSubService.subscribe("hubSwitched", switched);

const push = (panelId: number, eventCode: number = NotificationAlarmEvent, wasTapped = false) =>
  phone.push(
    {
      body: "<b>Smoke</b> in the kitchen",
      data: { panelId: `${panelId}`, eventCode: `${eventCode}` },
    },
    wasTapped,
  );
const messages = () => popups.map(({ options }) => options?.modelParams.message);

beforeEach(() => {
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout", "Date"] });
  vi.spyOn(console, "log").mockImplementation(() => {});
  vi.spyOn(pincodeService, "pincodePopupIsBeingShown").mockImplementation(() => isLocked);
  simulator = createSimulator();
  vi.stubGlobal("fetch", simulator.fetch);
  dataModel.session.set({ username: email, password, panelId: home, logged: true });
  dataModel.setGeneralData({ isBLReadyForPushNotificationFromAnotherHub: true });
  hubsService.reset([]);
  isLocked = false;
  popups = [];
  toasts = [];
  switched.mockClear();
});

afterEach(async () => {
  await vi.advanceTimersByTimeAsync(60_000);
  dataModel.session.setCurrentPanelId("");
  vi.useRealTimers();
});

test("a tap that launched the app leads to its hub once a session is there", async () => {
  push(cottage, NotificationAlarmEvent, true);
  await vi.advanceTimersByTimeAsync(20_000);
  expect(switched).not.toHaveBeenCalled();
  void pushHandler.prepare();
  await vi.advanceTimersByTimeAsync(0);
  expect(isCovered).toBe(true);
  await vi.advanceTimersByTimeAsync(2900);
  expect([isCovered, switched.mock.calls.length]).toEqual([true, 0]);
  await vi.advanceTimersByTimeAsync(100);
  expect(switched).toHaveBeenCalledTimes(1);
  expect(dataModel.session.get("panelId")).toBe(`${cottage}`);
  expect(popups).toEqual([]);

  // The message was handled, so the next session must not go to its hub again.
  dataModel.session.setCurrentPanelId(`${home}`);
  dataModel.setGeneralData({ isBLReadyForPushNotificationFromAnotherHub: true });
  void pushHandler.prepare();
  await vi.advanceTimersByTimeAsync(5000);
  expect(switched).toHaveBeenCalledTimes(1);
});

test("the token is registered with each session, and cleared at its end", async () => {
  simulator.faults.add({ delay: 600, status: 500 }, { on: "SetPushToken", times: 3 });
  void pushHandler.prepare();
  await vi.advanceTimersByTimeAsync(5000);
  expect(simulator.sent("SetPushToken")).toHaveLength(4);
  expect(simulator.account(email).pushToken).toBe("pretended-token");
  phone.renewPushToken("renewed-token");
  await vi.advanceTimersByTimeAsync(1000);
  expect(simulator.account(email).pushToken).toBe("renewed-token");
  await pushToken.clearPushToken();
  expect(simulator.account(email).pushToken).toBe("");
  expect(simulator.complaints).toEqual([]);
});

test("who stays after all is registered again, also when the server forgets the phone late", async () => {
  pushToken.token = "pretended-token";
  const { fetch } = simulator;
  const isClearing = (init?: RequestInit) => String(init?.body).includes('"pushToken":""');
  vi.stubGlobal("fetch", async (url: string, init?: RequestInit) => {
    if (isClearing(init)) await new Promise((resolve) => setTimeout(resolve, 3000));
    return fetch(url, init);
  });
  const token = () => simulator.account(email).pushToken;
  void pushToken.clearPushToken();
  void pushToken.takeBackClearing();
  await vi.advanceTimersByTimeAsync(3100);
  expect(token()).toBe("");
  await vi.advanceTimersByTimeAsync(2000);
  expect(token()).toBe("pretended-token");

  // The user logs out again at once, so the phone must not be registered.
  void pushToken.takeBackClearing();
  void pushToken.clearPushToken();
  await vi.advanceTimersByTimeAsync(10_000);
  expect(token()).toBe("");
});

test("a user who has refused isn't asked again, and the lock stays as it is", async () => {
  const isSkipped = vi.fn();
  const subscription = PubSubService.subscribe("pincodePopup:setSkipOnResume", isSkipped);
  phone.answer("PushNotifications.checkPermissions", { receive: "denied" });
  await pushHandler.prepare();
  expect(isSkipped).not.toHaveBeenCalled();
  phone.answer("PushNotifications.checkPermissions", { receive: "prompt" });
  void pushHandler.prepare();
  await vi.advanceTimersByTimeAsync(1000);
  expect(isSkipped).toHaveBeenCalledTimes(1);
  expect(simulator.sent("SetPushToken")).toHaveLength(1);
  phone.answer("PushNotifications.checkPermissions", { receive: "granted" });
  subscription.remove();
});

test.each([
  ["an alarm", NotificationAlarmEvent, ["<b>Smoke</b> in the kitchen"], 0],
  ["the end of the service mode", ServiceModeExpired, [], 1],
  ["what the next poll brings anyway", ArmAway, [], 0],
])("the hub on show tells of %s", (_what, event, texts, toastCount) => {
  push(home, event);
  expect(messages()).toEqual(texts);
  expect(toasts).toHaveLength(toastCount);
});

test.each([
  ["another hub", cottage, NotificationAlarmEvent],
  ["another hub, behind the PIN,", cottage, NotificationAlarmEvent, true],
  ["the service mode", home, ServiceModeReminder],
])(
  "a tapped message leads to %s no more once the user is needed here",
  async (_what, hub, event, isBehindPin = false) => {
    location.hash = "#dashboard";
    isLocked = isBehindPin;
    hubsService.reset([{ PanelId: cottage, Id: 2, Name: "Cottage" } as never]);
    push(hub, event, true);
    await vi.advanceTimersByTimeAsync(1000);
    pushHandler.callOffWay();
    isLocked = false;
    await vi.advanceTimersByTimeAsync(10_000);
    expect([switched.mock.calls.length, location.hash]).toEqual([0, "#dashboard"]);
  },
);

test("a tapped reminder of the hub on show starts the service mode", () => {
  push(home, ServiceModeReminder, true);
  vi.advanceTimersByTime(2000);
  expect(location.hash).toBe("#startServiceMode");
});

test("another hub of the account is offered, behind no PIN prompt", async () => {
  isLocked = true;
  push(cottage);
  await vi.advanceTimersByTimeAsync(10_000);
  expect(popups).toEqual([]);
  isLocked = false;
  await vi.advanceTimersByTimeAsync(1000);
  expect(popups[0]?.options?.modelParams.title).toBe("Notification from 'Cottage'");
  navigationState.blockNavigation({ key: "form" });
  popups[0]?.acceptCb?.();
  expect(popups[1]?.popupName).toBe("exitConfiguration");
  expect(switched).not.toHaveBeenCalled();
  popups[1]?.acceptCb?.();
  expect(dataModel.session.get("panelId")).toBe(`${cottage}`);
  expect(switched).toHaveBeenCalledTimes(1);
});

test("messages of several houses outlast the way to one of them, and each leads to its own", async () => {
  const cabin = 1003;
  const hubs = [cottage, cabin].map((PanelId) => ({
    PanelId,
    Id: PanelId,
    Name: `Hub ${PanelId}`,
  }));
  hubsService.reset(hubs as never);
  const closed: unknown[] = [];
  const opening = PubSubService.subscribe("openPopup", ({ options, opened }) =>
    opened?.({ close: () => closed.push(options?.modelParams.title), whenGone() {} }),
  );
  push(cottage);
  push(cabin);
  await vi.advanceTimersByTimeAsync(0);
  hubsService.changeHub(cottage, "Cottage");
  expect(closed).toEqual(["Notification from 'Hub 1002'"]);
  expect(popups.map(({ options }) => options?.outlivesHub)).toEqual([true, true]);
  popups[1]?.acceptCb?.();
  expect(dataModel.session.get("panelId")).toBe(`${cabin}`);
  opening.remove();
});

test("a message that waits for the list of hubs outlasts a switch if it is only shown, but no logout", async () => {
  for (const [end, count] of [
    [() => hubsService.switchHub(), 1],
    [endSession, 0],
  ] as const) {
    popups = [];
    hubsService.reset([]);
    dataModel.session.set({ username: email, password, panelId: home, logged: true });
    dataModel.setGeneralData({ isBLReadyForPushNotificationFromAnotherHub: true });
    simulator.faults.add({ drop: true }, { on: "GetUserPanels", times: 2 });
    for (const wasTapped of [true, false]) push(cottage, NotificationAlarmEvent, wasTapped);
    await vi.advanceTimersByTimeAsync(1000);
    end();
    const asked = simulator.sent("GetUserPanels").length;
    await vi.advanceTimersByTimeAsync(60_000);
    expect(popups.filter(({ popupName }) => popupName === "dialog")).toHaveLength(count);
    expect(simulator.sent("GetUserPanels").length > asked).toBe(count > 0);
    expect(dataModel.session.get("panelId")).not.toBe(`${cottage}`);
  }
});

test("the message tapped last leads to its hub, however long the PIN takes", async () => {
  hubsService.reset(
    [cottage, 1003].map((PanelId) => ({ PanelId, Id: PanelId, Name: "" })) as never,
  );
  isLocked = true;
  push(cottage, NotificationAlarmEvent, true);
  await vi.advanceTimersByTimeAsync(4900);
  push(1003, NotificationAlarmEvent, true);
  // The PIN is entered at a moment when the next check for the second message comes before that for
  // the first.
  await vi.advanceTimersByTimeAsync(60_300);
  isLocked = false;
  await vi.advanceTimersByTimeAsync(10_000);
  expect(switched).toHaveBeenCalledTimes(1);
  expect(dataModel.session.get("panelId")).toBe("1003");
});

test.each<[what: string, act: () => void, hub: number]>([
  ["the switch", () => {}, cottage],
  ["a tap on a message of the hub on show", () => push(home, ArmAway, true), home],
  ["an alarm needs the user here", () => pushHandler.callOffWay(), home],
  ["a switch by hand", () => hubsService.changeHub(1003, "Cabin"), 1003],
])(
  "on the way to another house, a spinner covers this one until %s, but not before the list of hubs is there",
  async (_what, act, hub) => {
    const answer = simulator.faults.hold("GetUserPanels");
    isLocked = true;
    push(cottage, NotificationAlarmEvent, true);
    await vi.advanceTimersByTimeAsync(5000);
    isLocked = false;
    await vi.advanceTimersByTimeAsync(3000);
    expect(isCovered).toBe(false);
    answer();
    await vi.advanceTimersByTimeAsync(100);
    expect(isCovered).toBe(true);
    await vi.advanceTimersByTimeAsync(1800);
    expect([isCovered, switched.mock.calls.length]).toEqual([true, 0]);
    act();
    await vi.advanceTimersByTimeAsync(200);
    expect([isCovered, dataModel.session.get("panelId")].map(String)).toEqual(["false", `${hub}`]);
  },
);

test("a tapped message leads on as soon as any request brings the list of hubs", async () => {
  simulator.faults.add({ drop: true }, { on: "GetUserPanels" });
  push(cottage, NotificationAlarmEvent, true);
  await vi.advanceTimersByTimeAsync(1000);
  void hubsService.recoverData();
  await vi.advanceTimersByTimeAsync(100);
  expect(isCovered).toBe(true);
});

test("another house's message is told while the app waits for a hub's answer, but not after a logout", async () => {
  hubsService.changeHub(1003, "Cabin");
  push(cottage);
  await vi.advanceTimersByTimeAsync(0);
  expect(messages()).toEqual([expect.stringContaining("Cottage")]);
  endSession();
  push(cottage);
  await vi.advanceTimersByTimeAsync(20_000);
  expect(popups).toHaveLength(1);
});

test("after the PIN, several houses' messages are told in the order in which they came", async () => {
  isLocked = true;
  for (const hub of [cottage, 1003]) {
    hubsService.add({ PanelId: hub, Id: hub, Name: `Hub ${hub}` } as never);
    push(hub);
    await vi.advanceTimersByTimeAsync(130);
  }
  // Without a common rhythm, the second message would be checked before the first.
  await vi.advanceTimersByTimeAsync(55);
  isLocked = false;
  await vi.advanceTimersByTimeAsync(100);
  const titles = popups.map(({ options }) => options?.modelParams.title);
  expect(titles).toEqual(["Notification from 'Hub 1002'", "Notification from 'Hub 1003'"]);
});

test("a foreign hub is never switched to", async () => {
  push(foreignHub);
  push(foreignHub, NotificationAlarmEvent, true);
  await vi.advanceTimersByTimeAsync(20_000);
  expect(popups).toEqual([]);
  expect(switched).not.toHaveBeenCalled();
});

test("a message waits for the list of hubs, however often the server fails to answer", async () => {
  simulator.faults.add({ drop: true }, { on: "GetUserPanels", times: 2 });
  push(cottage, NotificationAlarmEvent, true);
  await vi.advanceTimersByTimeAsync(100_000);
  expect(switched).not.toHaveBeenCalled();
  expect(popups).toEqual([]);
  await vi.advanceTimersByTimeAsync(20_000);
  expect(switched).toHaveBeenCalledTimes(1);
});

test("what comes while the app is away counts only once it is tapped", async () => {
  phone.pause();
  push(cottage);
  phone.resume();
  await vi.advanceTimersByTimeAsync(20_000);
  expect(popups).toEqual([]);
  expect(switched).not.toHaveBeenCalled();
  push(home);
  expect(popups).toHaveLength(1);
});
