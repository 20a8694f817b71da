import Backbone from "backbone";
import { afterEach, beforeEach, describe, expect, test, vi } from "vitest";
import { PubSubService } from "@/base/bus";
import { codes } from "@/codes";
import type { OpenPopupMessage } from "@/lib/popups";
import { onlineService } from "@/services/hub/online_service";
import { panelSettings } from "@/services/hub/panel_settings";
import { appState } from "@/services/navigation/app_state";
import { dataHandler } from "@/services/polling/data_handler";
import { errorManager } from "@/services/requests/error_manager";
import { getEulaSection } from "@/services/settings/terms";
import { createSimulator, type Simulator } from "../../../simulator/simulator";
import { accounts, password } from "../../../simulator/world";
import { dataModel } from "./data_model";
import { endHub } from "./lifetime";
import { loginRecord } from "./login_record";
import { loginService } from "./login_service";
import { staffService } from "./serviceprovider_staff_service";
import { sessionState } from "./session_state";

let simulator: Simulator;
let isOnline = true;
let hasPinPrompt = false;
let popups: OpenPopupMessage[] = [];
const setDashboardTutorialShown = vi.fn();
const completed = vi.fn();

vi.mock("@/platform/network", () => ({ isOnline: () => isOnline }));

await dataModel.start();
dataHandler.start();
panelSettings.start();
sessionState.start();
onlineService.start();
loginService.connect({
  pincode: { pincodePopupIsBeingShown: () => hasPinPrompt },
  popupManager: { setDashboardTutorialShown },
});
loginService.on("validateCredentialsCompleted", completed);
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
  await vi.advanceTimersByTimeAsync(0);
  return message?.options?.modelParams.message;
}

const wait = (milliseconds = 0) => vi.advanceTimersByTimeAsync(milliseconds);

beforeEach(async () => {
  vi.useFakeTimers();
  vi.spyOn(console, "log").mockImplementation(() => {});
  simulator = createSimulator();
  vi.stubGlobal("fetch", simulator.fetch);
  isOnline = true;
  hasPinPrompt = false;
  sessionState.logout();
  window.dispatchEvent(new Event("hashchange"));
  panelSettings.resetData();
  endHub();
  await wait();
  popups = [];
  completed.mockClear();
  setDashboardTutorialShown.mockClear();
});
afterEach(() => {
  expect(simulator.complaints).toEqual([]);
  vi.useRealTimers();
});

describe("a login", () => {
  test("asks for no hub that a registration without an answer has left", async () => {
    location.hash = "#ftrStepFour";
    panelSettings.setCurrentPanelId(1002);
    simulator.faults.add({ status: 503 });
    loginService.tryLogin(accounts.demo.email, password, true);
    await wait();
    location.hash = "#login";
    loginService.tryLogin(accounts.partner.email, password);
    await wait();
    expect(simulator.sent("getState").map(({ panelId }) => panelId)).toEqual(["1002", undefined]);
    expect(sessionState.alreadyLoggedIn()).toBe(true);
  });

  test.each([
    { who: "demo", leadsTo: "#dashboard", isLogged: true },
    { who: "terms", leadsTo: "#eulaAndPrivacyNoticeGeneric", showsTutorial: true },
    { who: "unconfirmed", leadsTo: "#emailConfirmationGeneric" },
    { who: "installer", leadsTo: "#dashboard", isLogged: true },
    { who: "locked", leadsTo: "#login", code: 11 },
    { who: "homeless", leadsTo: "#login", code: 9 },
  ] as const)("of $who leads to $leadsTo", async ({ who, leadsTo, ...rest }) => {
    const { isLogged = false, showsTutorial = false } = rest as Record<string, boolean>;
    // An installer's email address needs no confirmation.
    simulator.account(accounts.installer.email).emailConfirmation = 1;
    loginService.tryLogin(accounts[who].email.toUpperCase(), password);
    await wait();
    expect(location.hash).toBe(leadsTo);
    expect(sessionState.alreadyLoggedIn()).toBe(isLogged);
    expect(setDashboardTutorialShown).toHaveBeenCalledTimes(showsTutorial ? 1 : 0);
    if ("code" in rest) expect(popups).toEqual([]);
  });

  test("stores the account and its hub, and ends what an earlier login left open", async () => {
    dataModel.setGeneralData({ lastPageLogin: true });
    loginService.tryLogin(accounts.demo.email, password);
    await wait();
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
    { code: codes.errors.PanelNotConnected, leadsTo: "#dashboard" },
    { code: codes.errors.EmailNotConfirmed, leadsTo: "#emailConfirmationGeneric" },
  ])("answered with $code goes on to $leadsTo without a message", async ({ code, leadsTo }) => {
    simulator.faults.add({ refuse: code }, { on: "getState" });
    loginService.tryLogin(accounts.demo.email, password);
    await wait();
    expect(location.hash).toBe(leadsTo);
    expect(popups.filter(({ popupName }) => popupName !== "spinner")).toEqual([]);
  });

  test("whose hub doesn't say which one it is enters the account's default hub", async () => {
    // The previous test may have requested the list of hubs just before. The same request would be
    // dropped as a duplicate.
    await wait(1000);
    simulator.account(accounts.demo.email).defaultHubId = 1002;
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

  test("isn't kept out by an empty entry among the hub's users", async () => {
    vi.stubGlobal("fetch", async (url: string, init: RequestInit) => {
      const reply = await (await simulator.fetch(url, init)).json();
      return Response.json({ ...reply, users: [null, ...(reply.users ?? [])] });
    });
    loginService.tryLogin(accounts.demo.email, password);
    await wait();
    expect(location.hash).toBe("#dashboard");
  });

  test("that finds no hub at all says so", async () => {
    const heard = vi.fn();
    errorManager.once(`error:${codes.errors.NoAssociatedPanel}`, heard);
    simulator.faults.add({ refuse: codes.errors.PanelNotConnected }, { on: "getState" });
    loginService.tryLogin(accounts.homeless.email, password);
    await wait();
    expect(heard).toHaveBeenCalled();
    expect(popups).toEqual([]);
    expect(sessionState.alreadyLoggedIn()).toBe(false);
  });

  test.each([
    { left: "on its way", who: "demo", late: "getState" },
    { left: "while the terms load", who: "terms", late: "GetEula" },
    { left: "at the terms", who: "partner" },
    { left: "at the address", who: "unconfirmed" },
  ] as const)("left $left ends as by a logout", async ({ who, ...rest }) => {
    const ended = vi.fn();
    const subscription = PubSubService.subscribe("session:logout", ended);
    loginService.giveUp();
    expect(ended).not.toHaveBeenCalled();

    simulator.account(accounts.partner.email).readTerms = false;
    if ("late" in rest) simulator.faults.add({ delay: 500 }, { on: rest.late });
    loginService.tryLogin(accounts[who].email, password);
    await wait(100);
    const { hash } = location;
    loginService.giveUp();
    loginService.giveUp();
    await wait(1000);
    expect(ended).toHaveBeenCalledTimes(1);
    expect(location.hash).toBe(hash);
    expect(loginRecord.attributes).toEqual({});
    expect(getEulaSection()).toBeUndefined();
    expect(sessionState.alreadyLoggedIn()).toBe(false);
    subscription.remove();
  });

  test("at the end of a registration keeps the chosen hub, or starts again", async () => {
    location.hash = "#ftrStepFour";
    simulator.faults.add({ refuse: codes.errors.FailedToUpdateDatabase });
    loginService.tryLogin(accounts.demo.email, password, true);
    await wait();
    expect(await closeMessage()).toContain("4001");
    expect(location.hash).toBe("#login");

    location.hash = "#ftrStepFour";
    loginService.tryLogin(accounts.demo.email, password, true);
    panelSettings.setCurrentPanelName("New hub");
    await wait();
    expect(panelSettings.getCurrentPanelName()).toBe("New hub");
    expect(dataModel.general.get("check3rdPartyBillingParamsAfterFTR")).toBe(true);
    expect(sessionState.alreadyLoggedIn()).toBe(true);
  });

  test("with a wrong password or a lost connection leaves the login screen free", async () => {
    loginService.tryLogin(accounts.demo.email, "wrong");
    await wait();
    expect(popups).toEqual([]);
    simulator.faults.add({ status: 500 });
    loginService.tryLogin(accounts.demo.email, password);
    await wait();
    expect(popups.map(({ popupName }) => popupName)).toEqual(["message"]);
    expect(sessionState.alreadyLoggedIn()).toBe(false);
  });

  test("with an expired password leads to a new one, or back", async () => {
    loginService.tryLogin(accounts.expired.email, password);
    await wait();
    expect(popups).toMatchObject([{ popupName: "dialog" }]);
    popups[0]?.acceptCb?.();
    expect(location.hash).toBe("#changePasswordExpired");
    expect(dataModel.session.get("old_username")).toBe(accounts.expired.email);
  });

  test.each([
    { email: "", typed: "", problems: ["emailEmpty", "passwordEmpty"] },
    { email: "ann@home", typed: "x", problems: ["email"] },
    { email: "ann@home.museum", typed: "x", problems: null },
    { email: "ann@home.example", typed: "x", staff: true, problems: ["accountIdEmpty"] },
  ])("of $email with $typed is checked first", ({ email, typed, staff = false, problems }) => {
    staffService.setIfStaffMode(staff);
    expect(loginRecord.validateCredentials(email, typed)).toBe(!problems);
    expect(loginRecord.validationError).toEqual(problems);
    staffService.clearData();
  });
});

describe("the check of a stored session", () => {
  const polls = () => simulator.requests.filter(({ path }) => path.endsWith("getState")).length;
  const lost = { status: 503 };

  beforeEach(async () => {
    loginService.tryLogin(accounts.demo.email, password);
    await wait();
    simulator.requests.length = 0;
    popups = [];
  });

  test("starts the app's work again with the fresh state", async () => {
    simulator.house().open("Back door");
    loginService.createFetchListener();
    await wait();
    expect(completed).toHaveBeenCalledTimes(1);
    const door = loginRecord
      .getResponseData()
      ?.stateDevices?.find(({ Name }) => Name === "Back door");
    expect(door).toMatchObject({ isOpen: true });
  });

  test("gives up after three attempts, until the message is closed", async () => {
    simulator.faults.add(lost, { times: 3 });
    loginService.createFetchListener();
    await wait();
    expect(polls()).toBe(3);
    expect(await closeMessage()).toBe("Connection timeout. Try again later.");
    expect(completed).toHaveBeenCalledTimes(1);
  });

  test("leaves the user time before it tells again of a server that fails at once", async () => {
    for (const fault of [lost, { refuse: codes.errors.UnkownError }]) {
      simulator.faults.add(fault, { times: 100 });
      void loginService.createFetchListener();
      await wait();
      expect(await closeMessage()).toBeDefined();
      popups = [];
      // Each time that the user comes home, a new check begins.
      void loginService.createFetchListener();
      await wait(25_000);
      expect(popups).toEqual([]);
      await wait(10_000);
      expect(popups).toHaveLength(1);
      simulator.faults.clear();
      await closeMessage();
      // The next hub's silence is told at once.
      endHub();
    }
    expect(completed).toHaveBeenCalledTimes(2);
  });

  test("holds nobody under the loading screen once an attempt has failed", async () => {
    const closed = vi.fn();
    const subscription = PubSubService.subscribe("closePopup", closed);
    simulator.faults.add({ ...lost, delay: 100 });
    loginService.createFetchListener();
    await wait(50);
    expect(closed).not.toHaveBeenCalled();
    await wait(50);
    expect(closed).toHaveBeenCalledExactlyOnceWith({ popupName: "loading" });
    subscription.remove();
  });

  test("repeats a check that the server couldn't answer", async () => {
    simulator.faults.add({ refuse: codes.errors.UnkownError });
    loginService.createFetchListener();
    await wait();
    expect(completed).not.toHaveBeenCalled();
    expect(await closeMessage()).toContain("4001");
    expect(completed).toHaveBeenCalledTimes(1);
  });

  test.each([
    { what: "from the start", lostAfter: 50 },
    { what: "after another failure", lostAfter: 150 },
  ])("goes on each second while there is no network, $what", async ({ lostAfter }) => {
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
  });

  test("waits behind a PIN prompt without a message", async () => {
    hasPinPrompt = true;
    simulator.faults.add(lost, { times: 4 });
    loginService.createFetchListener();
    await wait(2000);
    expect(popups).toEqual([]);
    expect(completed).toHaveBeenCalledTimes(1);
  });

  test("runs once, however often the app comes back", async () => {
    simulator.faults.add({ delay: 5000 });
    loginService.createFetchListener();
    await wait(1000);
    loginService.createFetchListener();
    await wait(10_000);
    expect(completed).toHaveBeenCalledTimes(1);
  });

  test.each([
    { what: "an answer", fault: { delay: 5000 } },
    { what: "the next attempt", fault: lost, online: false },
  ])("ends with a logout that comes before $what", async ({ fault, online = true }) => {
    isOnline = online;
    simulator.faults.add(fault);
    loginService.createFetchListener();
    await wait(500);
    sessionState.logout();
    await wait(10_000);
    expect(polls()).toBe(1);
    expect(completed).not.toHaveBeenCalled();
    expect(sessionState.alreadyLoggedIn()).toBe(false);
  });

  test("keeps the hub that was switched to", async () => {
    panelSettings.setCurrentPanelId("1002");
    appState.set({ navigatedFromSwitchHub: true });
    loginService.createFetchListener();
    appState.unset("navigatedFromSwitchHub");
    await wait();
    expect(loginRecord.get("panelName")).toBe("Cottage");
    expect(panelSettings.getCurrentPanelId()).toBe("1002");
  });

  test("shows why the session has ended, and ends it with the message", async () => {
    simulator.account(accounts.demo.email).password = "changed";
    loginService.createFetchListener();
    await wait();
    expect(completed).not.toHaveBeenCalled();
    expect(popups).toMatchObject([{ popupName: "message", options: { preventClose: true } }]);
    await closeMessage();
    expect(location.hash).toBe("#login");
    expect(dataModel.session.get("password")).toBeUndefined();
  });
});
