/*
 * Tests how a login, and later the check of a stored session, ends: on which screen, with which
 * hub and with which messages. The services run against a simulated server, whose `faults` delay,
 * refuse or change replies, while a fake clock decides when these arrive. `tryLogin` begins a
 * login and `createFetchListener` a check, whose success is reported as
 * `validateCredentialsCompleted`. The services are started once and shared, so `beforeEach` logs
 * out and empties them before a test begins.
 */
import Backbone from "backbone";
import { afterEach, beforeEach, describe, expect, test, vi } from "vitest";
import { PubSubService } from "@/base/bus";
import { codes } from "@/codes";
import type { OpenPopupMessage } from "@/lib/popups";
import { untilLeft } from "@/platform/app_life";
import { hubsService } from "@/services/hub/hubs_service";
import { onlineService } from "@/services/hub/online_service";
import { panelSettings } from "@/services/hub/panel_settings";
import { appState } from "@/services/navigation/app_state";
import { dataHandler } from "@/services/polling/data_handler";
import { errorManager } from "@/services/requests/error_manager";
import { acceptEula, getEulaSection } from "@/services/settings/terms";
import type { Id } from "@/wire/reply";
import { createSimulator, type Simulator } from "../../../simulator/simulator";
import { accounts, password } from "../../../simulator/world";
import { currentHub, dataModel } from "./data_model";
import { endHub } from "./lifetime";
import { loginRecord } from "./login_record";
import { loginService } from "./login_service";
import { staffService } from "./serviceprovider_staff_service";
import { sessionState } from "./session_state";

let simulator: Simulator;
/**
 * The mocked `isOnline` reads this at each call, so a test can cut the network in the middle of an
 * attempt.
 */
let isOnline = true;
let hasPinPrompt = false;
let popups: OpenPopupMessage[] = [];
const setDashboardTutorialShown = vi.fn();
const completed = vi.fn();
const checkLogsStatusOnLogin = vi.fn();

// With `spy`, the module keeps its real functions, but a test can replace the result of a single
// call, as the one about leaving the app does with `untilLeft`.
vi.mock("@/platform/app_life", { spy: true });
vi.mock("@/platform/network", () => ({ isOnline: () => isOnline }));

// `start` subscribes to the session's messages only after the stored session is loaded. Without
// the `await`, credentials published early would be lost.
await dataModel.start();
dataHandler.start();
panelSettings.start();
sessionState.start();
onlineService.start();
loginService.connect({
  pincode: { pincodePopupIsBeingShown: () => hasPinPrompt },
  popupManager: { setDashboardTutorialShown },
  checkLogsStatusOnLogin,
});
loginService.on("validateCredentialsCompleted", completed);
// Keeps a list of the popups that are open. The `close` handed to `opened` takes a popup off the
// list again, so an empty list means that the spinner is gone too.
PubSubService.subscribe("openPopup", (popup) => {
  popups.push(popup);
  const close = () => {
    popups = popups.filter((other) => other !== popup);
  };
  popup.opened?.({ close, whenGone() {} });
});
Backbone.history.start();

/** Taps the only button of the message on show. */
async function closeMessage() {
  const message = popups.pop();
  message?.cancelCb?.();
  // Advancing by nothing still runs what is due and lets promises settle, so a check that the
  // button repeats can have its answer when this returns.
  await vi.advanceTimersByTimeAsync(0);
  return message?.options?.modelParams.message;
}

/** A reply that has this instead of the hub's id. */
const withoutHub = (PanelId: Id) => ({
  edit: (reply: object) => ({ ...reply, panelInfo: { PanelId, Name: "" } }),
});

/**
 * The simulated server answers at once unless a fault delays it, so `wait()` is enough for a whole
 * login with the requests that follow each other.
 */
const wait = (milliseconds = 0) => vi.advanceTimersByTimeAsync(milliseconds);

beforeEach(async () => {
  vi.useFakeTimers();
  vi.spyOn(console, "log").mockImplementation(() => {});
  simulator = createSimulator();
  vi.stubGlobal("fetch", simulator.fetch);
  isOnline = true;
  hasPinPrompt = false;
  sessionState.logout();
  // The browser reports a changed hash only later. Sending the event by hand lets Backbone's
  // router take in the present hash now, not in the middle of the test.
  window.dispatchEvent(new Event("hashchange"));
  panelSettings.resetData();
  // Empties what is kept for a hub, such as `loginRecord`, and raises the session number, so that
  // work left over from the last test is ignored. The popups and mocks are cleared last, after
  // `wait`, since this cleanup may itself cause some calls.
  endHub();
  await wait();
  popups = [];
  completed.mockClear();
  setDashboardTutorialShown.mockClear();
});
afterEach(() => {
  // Every test also fails if the simulated server had a complaint.
  expect(simulator.complaints).toEqual([]);
  vi.useRealTimers();
});

describe("logging in", () => {
  test("a login opens the user's own hub, not the one that another user has just tried to register", async () => {
    location.hash = "#ftrStepFour";
    panelSettings.setCurrentPanelId(1002);
    simulator.faults.add({ status: 503 });
    loginService.tryLogin(accounts.demo.email, password, true);
    await wait();
    location.hash = "#login";
    loginService.tryLogin(accounts.partner.email, password);
    await wait();
    // The failed registration left 1002 as the current hub. The partner's login must not ask for
    // it, so its request names no hub.
    expect(simulator.sent("getState").map(({ panelId }) => panelId)).toEqual(["1002", undefined]);
    expect(sessionState.alreadyLoggedIn()).toBe(true);
  });

  test.each([
    ["a login opens the home screen", { who: "demo", leadsTo: "#dashboard", isLogged: true }],
    [
      "a user who hasn't accepted the terms sees them after the login, and later the tutorial",
      { who: "terms", leadsTo: "#eulaAndPrivacyNoticeGeneric", showsTutorial: true },
    ],
    [
      "a user whose email address is unconfirmed has to confirm it after the login",
      { who: "unconfirmed", leadsTo: "#emailConfirmationGeneric" },
    ],
    [
      "an installer can log in with an unconfirmed email address",
      { who: "installer", leadsTo: "#dashboard", isLogged: true },
    ],
    [
      "if the account is locked, the login screen stays",
      { who: "locked", leadsTo: "#login", isRefused: true },
    ],
    [
      "if the account has no hub, the login screen stays",
      { who: "homeless", leadsTo: "#login", isRefused: true },
    ],
  ] as const)("%s", async (_title, { who, leadsTo, ...rest }) => {
    // The rows name only the flags that are true; a flag left out counts as false.
    const {
      isLogged = false,
      showsTutorial = false,
      isRefused = false,
    } = rest as Record<string, boolean>;
    simulator.account(accounts.installer.email).emailConfirmation = 1;
    // The address goes in as capitals, so the rows also check that its case doesn't matter, for
    // instance when `getUser` looks for it among the users in the reply.
    loginService.tryLogin(accounts[who].email.toUpperCase(), password);
    await wait();
    expect(location.hash).toBe(leadsTo);
    expect(sessionState.alreadyLoggedIn()).toBe(isLogged);
    expect(setDashboardTutorialShown).toHaveBeenCalledTimes(showsTutorial ? 1 : 0);
    if (isRefused) expect(popups).toEqual([]);
  });

  test("a login stores the account and its hub", async () => {
    dataModel.setGeneralData({ lastPageLogin: true });
    loginService.tryLogin(accounts.demo.email, password);
    await wait();
    // The attributes are read directly, since `get("panelId")` prefers a hub set by
    // `setCurrentPanelId`. The session holds the id as the number 1001, while `panelSettings`
    // returns it as text.
    expect(dataModel.session.attributes).toMatchObject({
      username: accounts.demo.email,
      password,
      panelId: 1001,
      panelName: "Home",
    });
    expect(panelSettings.getCurrentPanelId()).toBe("1001");
    expect(dataModel.general.get("lastPageLogin")).toBe(false);
    expect(loginRecord.getResponseData()?.stateDevices?.length).toBeGreaterThan(5);
  });

  test.each([
    [
      "a login to an offline hub opens the home screen",
      codes.errors.PanelNotConnected,
      "#dashboard",
    ],
    [
      "a login refused for an unconfirmed email address opens the screen that confirms the address",
      codes.errors.EmailNotConfirmed,
      "#emailConfirmationGeneric",
    ],
  ])("%s, without a message", async (_title, code, leadsTo) => {
    simulator.faults.add({ refuse: code }, { on: "getState" });
    loginService.tryLogin(accounts.demo.email, password);
    await wait();
    expect(location.hash).toBe(leadsTo);
    expect(popups.filter(({ popupName }) => popupName !== "spinner")).toEqual([]);
  });

  test("if the reply to a login doesn't name the hub, the account's default hub opens", async () => {
    simulator.account(accounts.demo.email).defaultHubId = 1002;
    // The refusal meets both logins, the failure of the hub list only the first. So the first
    // login can't learn the default hub and opens a message, and the second finds it in the list
    // and enters 1002.
    simulator.faults.add({ refuse: codes.errors.PanelNotConnected }, { on: "getState", times: 2 });
    simulator.faults.add({ status: 500 }, { on: "GetUserPanels" });
    loginService.tryLogin(accounts.demo.email, password);
    await wait();
    expect(popups.map(({ popupName }) => popupName)).toEqual(["message"]);
    expect(sessionState.alreadyLoggedIn()).toBe(false);

    await wait(1000);
    loginService.tryLogin(accounts.demo.email, password);
    await wait();
    expect(location.hash).toBe("#dashboard");
    expect(dataModel.session.attributes).toMatchObject({ panelId: 1002, panelName: "Cottage" });
    expect(panelSettings.getCurrentPanelId()).toBe("1002");
  });

  // The text "0" is truthy in JavaScript, so a simple test for a missing id would take it for a
  // hub. Both forms have to count as no hub.
  test.each([0, "0"])(
    "if the login's reply has the hub's id %j, the account's default hub opens",
    async (PanelId) => {
      simulator.account(accounts.demo.email).defaultHubId = 1002;
      simulator.faults.add(withoutHub(PanelId), { on: "getState" });
      loginService.tryLogin(accounts.demo.email, password);
      await wait();
      expect(location.hash).toBe("#dashboard");
      expect(dataModel.session.attributes).toMatchObject({ panelId: 1002, panelName: "Cottage" });
      expect([currentHub(), panelSettings.getCurrentPanelName()]).toEqual(["1002", "Cottage"]);
    },
  );

  test("the terms are accepted for the account's default hub if the login's reply doesn't name one", async () => {
    simulator.faults.add(withoutHub(0), { on: "getState" });
    loginService.tryLogin(accounts.terms.email, password);
    await wait();
    expect(location.hash).toBe("#eulaAndPrivacyNoticeGeneric");
    // Matching an array also compares its length, so this checks too that the terms were requested
    // just once.
    expect(simulator.sent("GetEula")).toMatchObject([{ userData: { panelId: 1003 } }]);
    await acceptEula();
    expect(simulator.sent("AcceptEula")).toMatchObject([{ panelId: 1003 }]);
  });

  test("a login succeeds even if there is a null record among the hub's users", async () => {
    vi.stubGlobal("fetch", async (url: string, init: RequestInit) => {
      const reply = await (await simulator.fetch(url, init)).json();
      // The null record comes first, so a search from the start of the list meets it before the
      // right user. `getUser` gets past it because it reads `user?.email`.
      return Response.json({ ...reply, users: [null, ...(reply.users ?? [])] });
    });
    loginService.tryLogin(accounts.demo.email, password);
    await wait();
    expect(location.hash).toBe("#dashboard");
  });

  test.each([
    ["empty", {}],
    ["null", { edit: (reply: object) => ({ ...reply, Panels: null }) }],
  ])(
    "a login triggers the error `NoAssociatedPanel` if the list of hubs is %s",
    async (_list, list) => {
      const heard = vi.fn();
      errorManager.once(`error:${codes.errors.NoAssociatedPanel}`, heard);
      simulator.faults.add({ refuse: codes.errors.PanelNotConnected }, { on: "getState" });
      // An empty fault leaves the reply as it is, and this account has no hubs anyway. The other
      // row replaces the list with null, which must lead to the same error.
      simulator.faults.add(list, { on: "GetUserPanels" });
      loginService.tryLogin(accounts.homeless.email, password);
      await wait();
      expect(heard).toHaveBeenCalled();
      expect(popups).toEqual([]);
      expect(sessionState.alreadyLoggedIn()).toBe(false);
    },
  );

  test.each([
    ["before the server answers", { who: "demo", late: "getState" }],
    ["while the terms load", { who: "terms", late: "GetEula" }],
    ["on the screen of the terms", { who: "partner" }],
    ["on the screen that confirms the email address", { who: "unconfirmed" }],
  ] as const)(
    "a user who gives up a login %s is logged out completely",
    async (_when, { who, ...rest }) => {
      const ended = vi.fn();
      const subscription = PubSubService.subscribe("session:logout", ended);
      loginService.giveUp();
      // No login is under way yet, so there is nothing to give up and no logout may be announced.
      expect(ended).not.toHaveBeenCalled();

      simulator.account(accounts.partner.email).readTerms = false;
      if ("late" in rest) simulator.faults.add({ delay: 500 }, { on: rest.late });
      loginService.tryLogin(accounts[who].email, password);
      // A late reply takes 500 ms, so after 100 ms the login is still waiting for it. In the rows
      // without a delay, the user has reached the screen by then.
      await wait(100);
      const { hash } = location;
      loginService.giveUp();
      loginService.giveUp();
      // The late reply arrives within this second. It must neither open a screen nor fill the
      // emptied records again.
      await wait(1000);
      expect(ended).toHaveBeenCalledTimes(1);
      expect(location.hash).toBe(hash);
      expect(loginRecord.attributes).toEqual({});
      expect(getEulaSection()).toBeUndefined();
      expect(sessionState.alreadyLoggedIn()).toBe(false);
      subscription.remove();
    },
  );

  test("the login right after a registration keeps the new hub's name, or opens the login screen if refused", async () => {
    location.hash = "#ftrStepFour";
    simulator.faults.add({ refuse: codes.errors.FailedToUpdateDatabase });
    loginService.tryLogin(accounts.demo.email, password, true);
    await wait();
    expect(await closeMessage()).toContain("4001");
    expect(location.hash).toBe("#login");

    location.hash = "#ftrStepFour";
    loginService.tryLogin(accounts.demo.email, password, true);
    // The name is set while the login is under way, so the reply comes later and must not replace
    // it with the name that it carries.
    panelSettings.setCurrentPanelName("New hub");
    await wait();
    expect(panelSettings.getCurrentPanelName()).toBe("New hub");
    expect(dataModel.general.get("check3rdPartyBillingParamsAfterFTR")).toBe(true);
    expect(sessionState.alreadyLoggedIn()).toBe(true);
  });

  test("the login right after a registration enters the new hub even if the reply doesn't name it", async () => {
    location.hash = "#ftrStepFour";
    panelSettings.setCurrentPanelName("New hub");
    panelSettings.setCurrentPanelId(1002);
    simulator.faults.add(withoutHub(0), { on: "getState" });
    loginService.tryLogin(accounts.demo.email, password, true);
    await wait();
    expect(location.hash).toBe("#dashboard");
    expect([currentHub(), panelSettings.getCurrentPanelName()]).toEqual(["1002", "New hub"]);
    // The id is text here, because it comes from `panelSettings`. Where the list of hubs supplies
    // it, as in the tests of the default hub, it is a number.
    expect(dataModel.session.attributes).toMatchObject({ panelId: "1002", panelName: "New hub" });
  });

  test("a failed login closes its spinner", async () => {
    loginService.tryLogin(accounts.demo.email, "wrong");
    await wait();
    expect(popups).toEqual([]);
    simulator.faults.add({ status: 500 });
    loginService.tryLogin(accounts.demo.email, password);
    await wait();
    expect(popups.map(({ popupName }) => popupName)).toEqual(["message"]);
    expect(sessionState.alreadyLoggedIn()).toBe(false);
  });

  test("a login with an expired password opens a question, which leads to the screen for a new password", async () => {
    loginService.tryLogin(accounts.expired.email, password);
    await wait();
    expect(popups).toMatchObject([{ popupName: "dialog" }]);
    popups[0]?.acceptCb?.();
    expect(location.hash).toBe("#changePasswordExpired");
    expect(dataModel.session.get("old_username")).toBe(accounts.expired.email);
  });

  test.each([
    [
      "a login needs an email address and a password",
      "",
      "",
      false,
      ["emailEmpty", "passwordEmpty"],
    ],
    ["a login needs a complete email address", "ann@home", "x", false, ["email"]],
    [
      'an email address can end in a long word, such as "museum"',
      "ann@home.museum",
      "x",
      false,
      null,
    ],
    [
      "a login of the provider's staff also needs the id of an account",
      "ann@home.example",
      "x",
      true,
      ["accountIdEmpty"],
    ],
  ])("%s", (_title, email, typedPassword, isStaff, problems) => {
    staffService.setIfStaffMode(isStaff);
    expect(loginRecord.validateCredentials(email, typedPassword)).toBe(!problems);
    expect(loginRecord.validationError).toEqual(problems);
    // The service is shared, and in staff mode `validate` would ask for an account id in later
    // tests too.
    staffService.clearData();
  });
});

describe("checking a stored session with the server", () => {
  const polls = () => simulator.requests.filter(({ path }) => path.endsWith("getState")).length;
  const lost = { status: 503 };

  beforeEach(async () => {
    loginService.tryLogin(accounts.demo.email, password);
    await wait();
    // From here on, `polls` counts only the requests of the check. `completed` needs no clearing,
    // since a login through `tryLogin` doesn't trigger `validateCredentialsCompleted`.
    simulator.requests.length = 0;
    popups = [];
  });

  test("a successful check also returns the current state of the house", async () => {
    // The door opens after the login, so only the reply to the check can show it as open.
    simulator.house().open("Back door");
    // `beforeEach` doesn't clear this mock, so it may still hold calls from earlier logins.
    checkLogsStatusOnLogin.mockClear();
    loginService.createFetchListener();
    await wait();
    expect(completed).toHaveBeenCalledTimes(1);
    expect(checkLogsStatusOnLogin).toHaveBeenCalledOnce();
    const door = loginRecord
      .getResponseData()
      ?.stateDevices?.find(({ Name }) => Name === "Back door");
    expect(door).toMatchObject({ isOpen: true });
  });

  test("a quiet check tries only once and opens no message", async () => {
    // Three lost replies make an ordinary check open its message. The quiet one has to stop after
    // the first, which leaves two faults unused.
    simulator.faults.add(lost, { times: 3 });
    void loginService.createFetchListener(true);
    await wait();
    expect([polls(), popups, completed.mock.calls.length]).toEqual([1, [], 0]);
  });

  test.each([
    ["a quiet check", 100, 1000],
    ["the check that follows it", 1000, 100],
  ])("the answer to %s counts if it comes first, and only that", async (_which, first, second) => {
    // The quiet check asks first and so gets the first delay. In the first row its answer comes
    // after 100 ms and the other after 1000 ms; in the second row it is the other way round.
    for (const delay of [first, second]) simulator.faults.add({ delay });
    void loginService.createFetchListener(true);
    void loginService.createFetchListener();
    await wait(200);
    expect(completed).toHaveBeenCalledTimes(1);
    // The slower answer now meets an app that is marked as polling, and must not complete the
    // check a second time. The flag is taken back below because other tests share `appState`.
    appState.set({ polling: true });
    await wait(1000);
    expect(completed).toHaveBeenCalledTimes(1);
    appState.set({ polling: false });
  });

  test("a message opens after three failed attempts, and the check goes on once the message is closed", async () => {
    simulator.faults.add(lost, { times: 3 });
    loginService.createFetchListener();
    await wait();
    // The three attempts follow each other without a pause. They use up the faults, so the attempt
    // that begins when the message is closed succeeds.
    expect(polls()).toBe(3);
    expect(await closeMessage()).toBe("Connection timeout. Try again later.");
    expect(completed).toHaveBeenCalledTimes(1);
  });

  test("the message about failed attempts closes once the check after the next return succeeds", async () => {
    simulator.faults.add(lost, { times: 3 });
    loginService.createFetchListener();
    await wait();
    expect(popups).toHaveLength(1);
    loginService.createFetchListener();
    await wait();
    // Nobody taps the message here. It can only have left the list through its own `close`, once
    // the second check had succeeded.
    expect([completed.mock.calls.length, popups]).toEqual([1, []]);
  });

  test("the message about failed attempts opens again only after half a minute, however fast they fail", async () => {
    for (const fault of [lost, { refuse: codes.errors.UnkownError }]) {
      simulator.faults.add(fault, { times: 100 });
      void loginService.createFetchListener();
      await wait();
      expect(await closeMessage()).toBeDefined();
      popups = [];
      // Each time that the user comes home, a new check begins.
      void loginService.createFetchListener();
      // The round's first message opened before this wait, so 25 seconds still lie within the half
      // minute. The next 10 make 35, and the message may open again.
      await wait(25_000);
      expect(popups).toEqual([]);
      await wait(10_000);
      expect(popups).toHaveLength(1);
      simulator.faults.clear();
      await closeMessage();
      // The next hub's silence is told at once.
      endHub();
    }
    // One for each kind of fault: closing the last message of a round repeats the check, which
    // succeeds because the faults are cleared by then.
    expect(completed).toHaveBeenCalledTimes(2);
  });

  test("the loading screen closes as soon as an attempt has failed", async () => {
    const closed = vi.fn();
    // The subscription begins after the login in `beforeEach`, so popups closed by that login
    // aren't counted.
    const subscription = PubSubService.subscribe("closePopup", closed);
    simulator.faults.add({ ...lost, delay: 100 });
    loginService.createFetchListener();
    await wait(50);
    expect(closed).not.toHaveBeenCalled();
    await wait(50);
    expect(closed).toHaveBeenCalledExactlyOnceWith({ popupName: "loading" });
    subscription.remove();
  });

  test("after an unknown error, the check is repeated once the message about the error is closed", async () => {
    // A single refusal is enough to open a message, whereas lost replies need three in a row.
    simulator.faults.add({ refuse: codes.errors.UnkownError });
    loginService.createFetchListener();
    await wait();
    expect(completed).not.toHaveBeenCalled();
    expect(await closeMessage()).toContain("4001");
    expect(completed).toHaveBeenCalledTimes(1);
  });

  test.each([
    ["first", 50],
    ["second", 150],
  ])(
    "if the network is lost during the %s attempt, the app tries again each second",
    async (_nth, lostAfter) => {
      // Each lost attempt takes 100 ms, so 50 ms falls into the first and 150 ms into the second.
      // With about a second between attempts offline, four seconds hold at least four. The sixth
      // request is the first that can succeed.
      simulator.faults.add({ ...lost, delay: 100 }, { times: 5 });
      loginService.createFetchListener();
      await wait(lostAfter);
      isOnline = false;
      await wait(4000);
      expect(polls()).toBeGreaterThanOrEqual(4);
      expect(onlineService.isOffline()).toBe(true);
      isOnline = true;
      await wait(2000);
      expect(completed).toHaveBeenCalledTimes(1);
      expect(onlineService.isOffline()).toBe(false);
      expect(popups).toEqual([]);
    },
  );

  test("below the offline notice, the check goes on without a message until the server answers", async () => {
    onlineService.setOffline();
    // Four lost replies are one more than would open the message without the notice. The fifth
    // attempt succeeds and also ends the offline state.
    simulator.faults.add(lost, { times: 4 });
    void loginService.createFetchListener();
    await wait(5000);
    expect([popups, onlineService.isOffline()]).toEqual([[], false]);
    expect(completed).toHaveBeenCalledTimes(1);
  });

  test.each([
    ["that get no answer", lost],
    ["that the server refuses", { refuse: codes.errors.UnkownError }],
  ])(
    "while a PIN prompt is open, attempts %s open no message, and the check goes on",
    async (_which, fault) => {
      hasPinPrompt = true;
      // Without the prompt, three lost replies or one refusal would open a message. Four faults go
      // past both limits, and the check still has to reach the fifth attempt by itself.
      simulator.faults.add(fault, { times: 4 });
      loginService.createFetchListener();
      await wait(13_000);
      expect(popups).toEqual([]);
      expect(completed).toHaveBeenCalledTimes(1);
    },
  );

  test("if a second check begins before the first is answered, the app starts only once", async () => {
    // Only the first request is delayed. The second check gets its answer at once, and the first
    // one's answer, four seconds later, must not start the app again.
    simulator.faults.add({ delay: 5000 });
    loginService.createFetchListener();
    await wait(1000);
    loginService.createFetchListener();
    await wait(10_000);
    expect(completed).toHaveBeenCalledTimes(1);
  });

  test.each([
    ["the answer", { delay: 5000 }, true],
    ["the next attempt", lost, false],
  ])("a logout before %s ends the check", async (_what, fault, hasNetwork) => {
    // Without a network, the app pauses for about a second before it tries again, so the logout at
    // 500 ms falls into that pause. With a network, the next attempt would follow at once.
    isOnline = hasNetwork;
    simulator.faults.add(fault);
    loginService.createFetchListener();
    await wait(500);
    sessionState.logout();
    await wait(10_000);
    expect(polls()).toBe(1);
    expect(completed).not.toHaveBeenCalled();
    expect(sessionState.alreadyLoggedIn()).toBe(false);
  });

  test("the check ends when the user leaves the app, since the next return begins another", async () => {
    const left = new AbortController();
    // Only the next call of `untilLeft` returns this signal, so the test can end the check at a
    // moment of its choice, here before the answer is due.
    vi.mocked(untilLeft).mockReturnValueOnce(left.signal);
    simulator.faults.add({ delay: 5000 });
    loginService.createFetchListener();
    await wait(1000);
    left.abort();
    await wait(10_000);
    expect([polls(), completed.mock.calls]).toEqual([1, []]);
  });

  test("if the replies don't name a hub, the session keeps its own, also after a restart", async () => {
    // The default hub differs from the hub of the login, 1001. If the check fell back on the
    // default after the restart, the second round would end in 1002 and fail.
    simulator.account(accounts.demo.email).defaultHubId = 1002;
    hubsService.changeHub(1002, "Cottage");
    simulator.faults.add(withoutHub("0"), { on: "getState", times: 9 });
    for (const [asked, hub] of [
      [["1002"], ["1002", "Cottage"]],
      [
        [undefined, "1001"],
        ["1001", "Home"],
      ],
    ]) {
      simulator.requests.length = 0;
      void loginService.createFetchListener();
      await wait();
      // In the first round the request names the hub in use, 1002. After the restart no hub is
      // set, so the first request names none. Its reply doesn't either, and the check asks again
      // for the session's own hub, 1001.
      expect(simulator.sent("getState").map(({ panelId }) => panelId)).toEqual(asked);
      expect([currentHub(), panelSettings.getCurrentPanelName()]).toEqual(hub);
      // A restart only keeps what is stored.
      panelSettings.resetData();
      // This also drops the hub that `changeHub` chose, so `get("panelId")` returns the session's
      // own attribute again.
      dataModel.session.setCurrentPanelId("");
    }
    expect(completed).toHaveBeenCalledTimes(2);
  });

  test("a check that follows a hub switch doesn't bring back the old hub", async () => {
    panelSettings.setCurrentPanelId("1002");
    appState.set({ navigatedFromSwitchHub: true });
    loginService.createFetchListener();
    // The flag is up only until `createFetchListener` returns, so it is gone by the time the reply
    // arrives.
    appState.unset("navigatedFromSwitchHub");
    await wait();
    expect(loginRecord.get("panelName")).toBe("Cottage");
    expect(panelSettings.getCurrentPanelId()).toBe("1002");
  });

  test("if the session has ended, a message opens, and its button logs the user out", async () => {
    // The password changes only on the server, so the stored one is refused at the next check.
    simulator.account(accounts.demo.email).password = "changed";
    loginService.createFetchListener();
    await wait();
    expect(completed).not.toHaveBeenCalled();
    expect(popups).toMatchObject([{ popupName: "message", options: { preventClose: true } }]);
    await closeMessage();
    expect(location.hash).toBe("#login");
    // The logout clears the whole session, so the field is missing rather than an empty text.
    expect(dataModel.session.get("password")).toBeUndefined();
  });
});
