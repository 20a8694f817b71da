/*
 * Runs the push handler against a pretended phone, a simulated server and a clock that the tests
 * advance by hand. A message goes in through `push`, and its effects are read from the popups,
 * toasts and hub switches that the handler causes, or from the requests and the token that the
 * simulator has recorded. The handler is started once and keeps its state from test to test, while
 * the session, the list of hubs and the simulator are set up anew before each. Most timings follow
 * from the handler's delays: two seconds before a tapped message opens something, and a check
 * every 100 ms while it waits.
 */
import { Capacitor } from "@capacitor/core";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { PubSubService } from "@/base/bus";
import { codes } from "@/codes";
import type { OpenPopupMessage } from "@/lib/popups";
import { readDevice } from "@/platform/device";
import { hubsService } from "@/services/hub/hubs_service";
import { navigationState } from "@/services/navigation/navigation_state";
import { pollingRecord } from "@/services/polling/polling_record";
import { dataModel } from "@/services/session/data_model";
import { endSession } from "@/services/session/lifetime";
import { pincodeService } from "@/services/session/pincode_service";
import { pretendPhone } from "@/testing/pretend_phone";
import type { PanelState, SystemState } from "@/wire/hubs";
import type { PollingReply } from "@/wire/polling";
import { createSimulator, type Simulator } from "../../../simulator/simulator";
import { accounts, password } from "../../../simulator/world";
import { pushHandler } from "./push_handler";
import { pushToken } from "./push_token";

const phone = pretendPhone();
await readDevice();
// The handler subscribes here for the whole file. The first test has to stay first: until
// `prepare` has run once, a tapped message is kept for the launch instead of being handled, and
// nothing sets the handler back to that state.
pushHandler.start();

const { email } = accounts.demo;
const home = 1001;
const cottage = 1002;
const foreignHub = 4711;
/**
 * The spread comes last, so an ArmAway in codes.historyEvents would win over the 1.
 */
const { NotificationAlarmEvent, ServiceModeExpired, ServiceModeReminder, ArmAway } = {
  ArmAway: 1,
  ...codes.historyEvents,
};

let simulator: Simulator;
let popups: OpenPopupMessage[] = [];
let toasts: unknown[] = [];
/**
 * The handler remembers the end of the last long absence beyond a test. If a later test began at
 * an earlier time, its messages would seem to have arrived long before that absence, and the app
 * would ask instead of opening their hub.
 */
let now = Date.now();
let isLocked = false;
let isCovered = false;
PubSubService.subscribe("openPopup", (popup) => {
  if (popup.popupName !== "spinner") {
    popups.push(popup);
    return;
  }
  // The spinner is tracked apart from the other popups. It gets a handle, since closing through
  // that handle is what uncovers the screen.
  isCovered = true;
  const close = () => {
    isCovered = false;
  };
  popup.opened?.({ close, whenGone() {} });
});
PubSubService.subscribe("openToast", (toast) => toasts.push(toast));
const switched = vi.fn();
PubSubService.subscribe("hubSwitched", switched);

/**
 * The ids travel as strings, so the handler has to compare them with numeric hub ids. By default
 * the event is one that opens a message if it concerns the current hub.
 */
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
  // The clock never goes back, not even from one test to the next.
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout", "Date"], now });
  vi.spyOn(console, "log").mockImplementation(() => {});
  // The mock reads the variable at each call, so a test can lock and unlock the app midway by
  // assigning `isLocked`.
  vi.spyOn(pincodeService, "pincodePopupIsBeingShown").mockImplementation(() => isLocked);
  simulator = createSimulator();
  vi.stubGlobal("fetch", simulator.fetch);
  dataModel.session.set({ username: email, password, panelId: home, logged: true });
  dataModel.setGeneralData({ isBLReadyForPushNotificationFromAnotherHub: true });
  // With an empty list, the handler has to request the hubs before it knows whether a message's
  // hub is the user's. Tests that need names or no request fill the list themselves.
  hubsService.reset([]);
  isLocked = false;
  popups = [];
  toasts = [];
  switched.mockClear();
});

afterEach(async () => {
  // Lets messages that still wait run out within their own test. A wait for readiness, for
  // example, ends after 150 checks of 100 ms, which is 15 seconds.
  await vi.advanceTimersByTimeAsync(60_000);
  // Has to be read before the real timers return, or the time that the test skipped would be lost.
  now = Date.now();
  dataModel.session.setCurrentPanelId("");
  vi.useRealTimers();
});

test("if a tap on a push message starts the app, the hub of the message opens after the login", async () => {
  push(cottage, NotificationAlarmEvent, true);
  await vi.advanceTimersByTimeAsync(20_000);
  expect(switched).not.toHaveBeenCalled();
  void pushHandler.prepare();
  await vi.advanceTimersByTimeAsync(0);
  expect(isCovered).toBe(true);
  // The launch adds one second to the usual two, so the hub opens 3000 ms after `prepare`: not yet
  // at 2900, but 100 ms later.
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

test("the phone's push token is registered in each session, and removed when the session ends", async () => {
  simulator.faults.add({ delay: 600, status: 500 }, { on: "SetPushToken", times: 3 });
  void pushHandler.prepare();
  await vi.advanceTimersByTimeAsync(5000);
  // Three attempts fail and the fourth succeeds.
  expect(simulator.sent("SetPushToken")).toHaveLength(4);
  expect(simulator.account(email).pushToken).toBe("pretended-token");
  // A token that differs from the stored one is registered at once, without another `prepare`.
  phone.renewPushToken("renewed-token");
  await vi.advanceTimersByTimeAsync(1000);
  expect(simulator.account(email).pushToken).toBe("renewed-token");
  await pushToken.clearPushToken();
  expect(simulator.account(email).pushToken).toBe("");
  expect(simulator.complaints).toEqual([]);
});

test("if the user cancels a logout, the phone is registered for push messages again", async () => {
  pushToken.token = "pretended-token";
  const { fetch } = simulator;
  // A request to remove the phone is recognized by its empty token.
  const isClearing = (init?: RequestInit) => String(init?.body).includes('"pushToken":""');
  vi.stubGlobal("fetch", async (url: string, init?: RequestInit) => {
    if (isClearing(init)) await new Promise((resolve) => setTimeout(resolve, 3000));
    return fetch(url, init);
  });
  const token = () => simulator.account(email).pushToken;
  void pushToken.clearPushToken();
  void pushToken.takeBackClearing();
  await vi.advanceTimersByTimeAsync(3100);
  // The removal reaches the simulator after three seconds. Taking it back doesn't stop it, so the
  // token is gone at first and registered again afterwards.
  expect(token()).toBe("");
  await vi.advanceTimersByTimeAsync(2000);
  expect(token()).toBe("pretended-token");

  // The user logs out again at once, so the phone must not be registered.
  void pushToken.takeBackClearing();
  void pushToken.clearPushToken();
  await vi.advanceTimersByTimeAsync(10_000);
  expect(token()).toBe("");
});

test("if the server removes the phone only after the next login, the phone is registered again", async () => {
  pushToken.token = "pretended-token";
  // The server carries out the request only just before its late answer.
  const { fetch } = simulator;
  vi.stubGlobal("fetch", async (url: string, init?: RequestInit) => {
    if (String(init?.body).includes('"pushToken":""')) {
      await new Promise((resolve) => setTimeout(resolve, 8000));
    }
    return fetch(url, init);
  });
  // Copied before the session ends, so that the same user can log in again below.
  const session = { ...dataModel.session.attributes };
  void pushToken.clearPushToken();
  await vi.advanceTimersByTimeAsync(5000);
  endSession();
  dataModel.session.set(session);
  void pushToken.setPushToken();
  await vi.advanceTimersByTimeAsync(3500);
  // The removal is sent at 0 and carried out at 8 seconds, after the login at 5. At 8.5 seconds it
  // has therefore left no token, and by 10 seconds the phone is registered again.
  expect(simulator.account(email).pushToken).toBe("");
  await vi.advanceTimersByTimeAsync(1500);
  expect(simulator.account(email).pushToken).toBe("pretended-token");
});

// The number is how often the question has been asked after a login, a return to the app and a
// second login.
test.each([
  ["refuses push messages is asked again after the next login", "android", "refuse", 2],
  // Android reports this as a refusal, too.
  ["closes the question about them is asked again after the next login", "android", "close", 2],
  ["allows them is never asked again", "android", "allow", 1],
  // An iPhone wouldn't show the question.
  ["refuses them on an iPhone is never asked again", "ios", "refuse", 1],
] as const)(
  "a user who %s, and nobody is when the app returns",
  async (_what, platform, answer, times) => {
    vi.spyOn(Capacitor, "getPlatform").mockReturnValue(platform);
    const asked = vi.fn();
    // The handler publishes this just before it asks for the permission, so the calls count the
    // questions.
    const subscription = PubSubService.subscribe("pincodePopup:setSkipOnResume", asked);
    phone.answerPushQuestion(answer);
    const begin = async (hasLoggedIn: boolean) => {
      void pushHandler.prepare(hasLoggedIn);
      await vi.advanceTimersByTimeAsync(5000);
      return asked.mock.calls.length;
    };
    expect([await begin(true), await begin(false), await begin(true)]).toEqual([1, 1, times]);
    // With the permission, all three sessions register the phone, even though the token stays the
    // same. Without it, no token is fetched.
    expect(simulator.sent("SetPushToken")).toHaveLength(answer === "allow" ? 3 : 0);
    // Restores the permission, so that later tests aren't asked for it.
    phone.answer("PushNotifications.checkPermissions", { receive: "granted" });
    subscription.remove();
  },
);

test("in an alarm, the phone's question about push messages waits for the next return to the app, also after a second login", async () => {
  const asked = vi.fn();
  const subscription = PubSubService.subscribe("pincodePopup:setSkipOnResume", asked);
  phone.answerPushQuestion("close");
  for (const login of [1, 2]) {
    const systemState = { AlarmState: codes.alarms.AlarmOn } as SystemState;
    pollingRecord.pollingModel.set({ systemState });
    await pushHandler.prepare(true);
    await pushHandler.prepare();
    // The alarm puts the question off, at the login as well as at the return. In the first round
    // the count is still 0, in the second still 1.
    expect(asked).toHaveBeenCalledTimes(login - 1);
    pollingRecord.pollingModel.clear();
    await pushHandler.prepare();
    // The question is no longer due once it has been asked, so this second return doesn't ask
    // again.
    await pushHandler.prepare();
    expect(asked).toHaveBeenCalledTimes(login);
  }
  phone.answer("PushNotifications.checkPermissions", { receive: "granted" });
  subscription.remove();
});

test.each([
  ["about an alarm opens a message", NotificationAlarmEvent, ["<b>Smoke</b> in the kitchen"], 0],
  ["about the end of the service mode is shown in a toast", ServiceModeExpired, [], 1],
  ["about arming shows nothing, since the next poll shows the new state", ArmAway, [], 0],
])("a push message from the current hub %s", (_what, event, texts, toastCount) => {
  // No timer has to run: for the hub on show, the handler reaches the popup or the toast without
  // waiting for anything.
  push(home, event);
  expect(messages()).toEqual(texts);
  expect(toasts).toHaveLength(toastCount);
});

test.each([
  ["another hub", cottage, NotificationAlarmEvent],
  ["another hub once the PIN is entered", cottage, NotificationAlarmEvent, true],
  ["the screen of the service mode", home, ServiceModeReminder],
])(
  'after "View" on an alarm, a push message tapped earlier no longer opens %s',
  async (_what, hub, event, isBehindPin = false) => {
    location.hash = "#dashboard";
    isLocked = isBehindPin;
    hubsService.reset([{ PanelId: cottage, Id: 2, Name: "Cottage" } as never]);
    push(hub, event, true);
    // One second is less than the two before opening, so an unlocked message still has its timer
    // pending, and `cancelOpening` clears it. Behind the PIN there is no timer yet, and the
    // aborted signal stops the message after the prompt.
    await vi.advanceTimersByTimeAsync(1000);
    pushHandler.cancelOpening();
    isLocked = false;
    await vi.advanceTimersByTimeAsync(10_000);
    expect(switched).not.toHaveBeenCalled();
    expect(location.hash).toBe("#dashboard");
  },
);

// The alarm is set one second after the tap and the timer fires at two, so these cases show that
// the alarm is looked up when the screen would open, not when the message is tapped.
test.each<[what: string, address: string, sections: Partial<PollingReply>]>([
  ["opens the screen to start that mode", "#startServiceMode", {}],
  [
    "opens nothing if an alarm has begun meanwhile",
    "#dashboard",
    { systemState: { AlarmState: codes.alarms.AlarmOn } as SystemState },
  ],
  [
    "opens nothing if only the hub's own state reports the alarm",
    "#dashboard",
    { panelState: { AlarmState: codes.alarms.FireAlarmOn } as PanelState },
  ],
])("a tap on a push message that reminds of the service mode %s", (_what, address, sections) => {
  location.hash = "#dashboard";
  push(home, ServiceModeReminder, true);
  vi.advanceTimersByTime(1000);
  pollingRecord.pollingModel.set(sections);
  vi.advanceTimersByTime(1000);
  expect(location.hash).toBe(address);
  pollingRecord.pollingModel.clear();
});

test("a tap on a push message that reminds of the service mode asks before unsaved work is lost", () => {
  location.hash = "#users/create/new";
  navigationState.blockNavigation({ key: "form" });
  push(home, ServiceModeReminder, true);
  vi.advanceTimersByTime(2000);
  expect(location.hash).toBe("#users/create/new");
  expect(popups[0]?.popupName).toBe("exitConfiguration");
  // Accepting carries on to the screen that the block held back.
  popups[0]?.acceptCb?.();
  expect(location.hash).toBe("#startServiceMode");
});

test("a push message from another hub asks whether to go to that hub, but not during a PIN prompt", async () => {
  isLocked = true;
  push(cottage);
  // Checks during a PIN prompt don't count towards the limit, so the message can wait as long as
  // the prompt is open.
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

test("after a hub switch, the question about a push message from a third hub is still open", async () => {
  const cabin = 1003;
  const hubs = [cottage, cabin].map((PanelId) => ({
    PanelId,
    Id: PanelId,
    Name: `Hub ${PanelId}`,
  }));
  hubsService.reset(hubs as never);
  const closed: unknown[] = [];
  // The shared subscriber gives these popups no handle. This one does, so that the hub switch can
  // close the question about Cottage, and notes the title of what was closed.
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

test("a push message that waits for the list of hubs is still shown after a hub switch, but not after a logout", async () => {
  for (const [end, count] of [
    [() => hubsService.switchHub(), 1],
    [endSession, 0],
  ] as const) {
    popups = [];
    hubsService.reset([]);
    dataModel.session.set({ username: email, password, panelId: home, logged: true });
    dataModel.setGeneralData({ isBLReadyForPushNotificationFromAnotherHub: true });
    // Keeps both messages waiting for the list until the session ends.
    simulator.faults.add({ drop: true }, { on: "GetUserPanels", times: 2 });
    for (const wasTapped of [true, false]) push(cottage, NotificationAlarmEvent, wasTapped);
    await vi.advanceTimersByTimeAsync(1000);
    end();
    const asked = simulator.sent("GetUserPanels").length;
    await vi.advanceTimersByTimeAsync(60_000);
    // After the switch, the one question comes from the message that wasn't tapped. The tapped one
    // is dropped, because it would move the user in a session other than the one it was tapped in.
    // After a logout the user name differs, so both give up and the list isn't requested again.
    expect(popups.filter(({ popupName }) => popupName === "dialog")).toHaveLength(count);
    expect(simulator.sent("GetUserPanels").length > asked).toBe(count > 0);
    expect(dataModel.session.get("panelId")).not.toBe(`${cottage}`);
  }
});

test("if the user taps two push messages, only the second opens its hub, however late the PIN is entered", async () => {
  hubsService.reset(
    [cottage, 1003].map((PanelId) => ({ PanelId, Id: PanelId, Name: "" })) as never,
  );
  isLocked = true;
  push(cottage, NotificationAlarmEvent, true);
  await vi.advanceTimersByTimeAsync(4900);
  // The second tap aborts the first one's signal. Both then wait out the prompt, but the first
  // finds its signal aborted and stops.
  push(1003, NotificationAlarmEvent, true);
  await vi.advanceTimersByTimeAsync(60_000);
  isLocked = false;
  await vi.advanceTimersByTimeAsync(10_000);
  expect(switched).toHaveBeenCalledTimes(1);
  expect(dataModel.session.get("panelId")).toBe("1003");
});

// The actions run 1.9 seconds after the list has loaded, just before the hub opens. A message that
// merely arrives cancels nothing, while a tap does so even if its own event opens nothing.
test.each<[what: string, act: () => void, hub: number]>([
  ["the app has gone to that hub", () => {}, cottage],
  [
    "the app has gone to that hub, even if another message arrives meanwhile",
    () => push(home, ArmAway),
    cottage,
  ],
  ["a tap on a message of the current hub cancels that", () => push(home, ArmAway, true), home],
  ['"View" on an alarm cancels that', () => pushHandler.cancelOpening(), home],
  ["the app goes to a third hub instead", () => hubsService.changeHub(1003, "Cabin"), 1003],
])(
  "while the app opens the hub of a tapped push message, a spinner covers the screen until %s",
  async (_what, act, hub) => {
    // Holds back the list of hubs. The spinner appears only once the message's hub is known to be
    // the user's, so until `answer` is called the screen stays uncovered.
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
    // Compared as texts, since the id may be a number or a string.
    expect([isCovered, dataModel.session.get("panelId")].map(String)).toEqual(["false", `${hub}`]);
  },
);

/** Leaves the app for a time, in which the page sleeps. */
function leave(milliseconds: number, whenBack = () => {}) {
  phone.pause();
  // Moves the clock without firing timers, as if the page had slept. `whenBack` runs before the
  // return is reported, so the handler still takes the app to be in the background.
  vi.setSystemTime(Date.now() + milliseconds);
  whenBack();
  phone.resume();
}

// The limit is 30 seconds, both for the absence and for the time from the tap to the return. Left
// for 31 seconds, one second after the tap, gives 31 and 32, so the app asks. With 29 seconds the
// absence doesn't count as long, and a minute at the PIN isn't an absence at all.
test.each<[what: string, until: () => unknown, asks: boolean]>([
  [
    "is asked about if the app was left for more than half a minute since",
    () => leave(31_000),
    true,
  ],
  ["opens its hub after a shorter absence", () => leave(29_000), false],
  [
    "opens its hub if the user needs a minute for the PIN, but stays in the app",
    () => vi.advanceTimersByTimeAsync(60_000),
    false,
  ],
])("a tapped push message that waits for the PIN %s", async (_what, until, asks) => {
  isLocked = true;
  push(cottage, NotificationAlarmEvent, true);
  await vi.advanceTimersByTimeAsync(1000);
  await until();
  isLocked = false;
  await vi.advanceTimersByTimeAsync(5000);
  expect([popups.length, switched.mock.calls.length]).toEqual(asks ? [1, 0] : [0, 1]);
  // If the app has asked, accepting leads to the hub. Otherwise there is no popup and the hub is
  // already open.
  popups[0]?.acceptCb?.();
  expect(dataModel.session.get("panelId")).toBe(`${cottage}`);
});

test("after a long absence, a push message opens its hub if its tap leads back to the app", async () => {
  // The tap arrives at the end of the hour, so no long absence follows it and there is no need to
  // ask.
  leave(3_600_000, () => push(cottage, NotificationAlarmEvent, true));
  await vi.advanceTimersByTimeAsync(3000);
  expect(switched).toHaveBeenCalledTimes(1);
  expect(popups).toEqual([]);
});

test('a push message without a text is asked about as "Notification" if it was tapped, and shown to nobody otherwise', async () => {
  phone.push({ data: { panelId: `${cottage}` } });
  await vi.advanceTimersByTimeAsync(1000);
  expect(popups).toEqual([]);
  phone.push({ data: { panelId: `${cottage}` } }, true);
  leave(3_600_000);
  await vi.advanceTimersByTimeAsync(3000);
  // The hour away after the tap makes the app ask, and the question needs some text, so the title
  // for messages of the current hub takes its place.
  expect(messages()).toEqual(["'Notification'. Would you like to switch to 'Cottage'?"]);
  expect(switched).not.toHaveBeenCalled();
});

test.each<[what: string, sections: Partial<PollingReply>, opens: boolean]>([
  ["its hub opens as soon as the PIN is entered", {}, true],
  [
    "the app asks first if an alarm has begun in the house on show, which a switch would hide",
    { systemState: { AlarmState: codes.alarms.AlarmOn } as SystemState },
    false,
  ],
])(
  "if the tap on a push message leads back to a locked app, %s",
  async (_what, sections, opens) => {
    // Android reports the tap first.
    leave(60_000, () => push(cottage, NotificationAlarmEvent, true));
    // The prompt appears after the message has already passed the check for readiness. What holds
    // it back is the timer before opening, which starts again every 100 ms while the prompt is
    // open, so 100 ms after the PIN are enough.
    isLocked = true;
    await vi.advanceTimersByTimeAsync(20_000);
    pollingRecord.pollingModel.set(sections);
    expect([popups.length, switched.mock.calls.length]).toEqual([0, 0]);
    isLocked = false;
    await vi.advanceTimersByTimeAsync(100);
    expect([popups.length, switched.mock.calls.length]).toEqual(opens ? [0, 1] : [1, 0]);
    pollingRecord.pollingModel.clear();
  },
);

test("if the app is left just before it opens the hub of a tapped push message, it asks after a long absence", async () => {
  push(cottage, NotificationAlarmEvent, true);
  await vi.advanceTimersByTimeAsync(1000);
  expect(isCovered).toBe(true);
  phone.pause();
  // In the background, timers may go on for a while.
  await vi.advanceTimersByTimeAsync(10_000);
  vi.setSystemTime(Date.now() + 3_600_000);
  phone.resume();
  await vi.advanceTimersByTimeAsync(100);
  expect([isCovered, popups.length, switched.mock.calls.length]).toEqual([false, 1, 0]);
});

test("a tapped push message opens its hub as soon as the list of hubs has loaded, whoever requested the list", async () => {
  simulator.faults.add({ drop: true }, { on: "GetUserPanels" });
  push(cottage, NotificationAlarmEvent, true);
  await vi.advanceTimersByTimeAsync(1000);
  // The message's own request stays unanswered. It also watches the list itself, so it goes on as
  // soon as this other request has filled it.
  void hubsService.recoverData();
  await vi.advanceTimersByTimeAsync(100);
  expect(isCovered).toBe(true);
});

test("another hub's push message is shown if it arrives right after a hub switch, but not after a logout", async () => {
  hubsService.changeHub(1003, "Cabin");
  push(cottage);
  await vi.advanceTimersByTimeAsync(0);
  expect(messages()).toEqual([expect.stringContaining("Cottage")]);
  endSession();
  push(cottage);
  // Longer than the 15 seconds for which the message waits for a session, so it has given up by
  // now.
  await vi.advanceTimersByTimeAsync(20_000);
  expect(popups).toHaveLength(1);
});

test("push messages that arrive during a PIN prompt are shown all at once after the prompt, in the order of their arrival", async () => {
  isLocked = true;
  for (const hub of [cottage, 1003]) {
    hubsService.add({ PanelId: hub, Id: hub, Name: `Hub ${hub}` } as never);
    push(hub);
    await vi.advanceTimersByTimeAsync(130);
  }
  isLocked = false;
  // Both messages wait for the same timer.
  await vi.advanceTimersToNextTimerAsync();
  const titles = popups.map(({ options }) => options?.modelParams.title);
  expect(titles).toEqual(["Notification from 'Hub 1002'", "Notification from 'Hub 1003'"]);
});

test("a push message from a hub that isn't the user's is ignored", async () => {
  push(foreignHub);
  push(foreignHub, NotificationAlarmEvent, true);
  // The list loads without this hub, which settles the matter: it is requested again only after a
  // failure.
  await vi.advanceTimersByTimeAsync(20_000);
  expect(popups).toEqual([]);
  expect(switched).not.toHaveBeenCalled();
});

test("a tapped push message opens its hub even if the list of hubs loads only at the third attempt", async () => {
  simulator.faults.add({ drop: true }, { on: "GetUserPanels", times: 2 });
  push(cottage, NotificationAlarmEvent, true);
  await vi.advanceTimersByTimeAsync(100_000);
  expect(switched).not.toHaveBeenCalled();
  expect(popups).toEqual([]);
  // Leaves time for the third request, which succeeds, and for the two seconds before the hub
  // opens.
  await vi.advanceTimersByTimeAsync(20_000);
  expect(switched).toHaveBeenCalledTimes(1);
});

test("a push message that arrives in the background is ignored unless it is tapped", async () => {
  phone.pause();
  push(cottage);
  phone.resume();
  await vi.advanceTimersByTimeAsync(20_000);
  expect(popups).toEqual([]);
  expect(switched).not.toHaveBeenCalled();
  // A message in the foreground shows that the handler listens again after the return.
  push(home);
  expect(popups).toHaveLength(1);
});
