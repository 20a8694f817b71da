/*
 * Runs the app's services against a simulated cloud, in fake time and with seeded random numbers.
 * `send` stands in for `fetch` and spoils some requests while `isLineBad` is set. In each chapter
 * the test takes random steps, both in the houses and as the user, and checks after each that
 * nothing foreign is shown; then the line turns good, and the app's data has to equal the cloud's
 * again. The services start once and live on from seed to seed, so the hooks log out, reset the
 * flags and let old requests run out.
 */
import Backbone from "backbone";
import { afterEach, beforeAll, beforeEach, expect, test, vi } from "vitest";
import { PubSubService } from "@/base/bus";
import { codes } from "@/codes";
import { sameId } from "@/lib/ids";
import { devicesManager } from "@/services/devices/devices_manager";
import { hubsService } from "@/services/hub/hubs_service";
import { panelSettings } from "@/services/hub/panel_settings";
import { hubState } from "@/services/hub/panel_state";
import { appState } from "@/services/navigation/app_state";
import { navigationState } from "@/services/navigation/navigation_state";
import { errorManager } from "@/services/requests/error_manager";
import { post } from "@/services/requests/sync";
import { dataModel } from "@/services/session/data_model";
import { forHub } from "@/services/session/lifetime";
import { loginService } from "@/services/session/login_service";
import { sessionState } from "@/services/session/session_state";
import { startServices } from "@/services/start";
import { startHouseServices } from "@/services/start_house";
import { userManager } from "@/services/users/user_manager";
import type { DeviceRecord } from "@/wire/devices";
import type { RuleRecord } from "@/wire/rules";
import { createSimulator, type Simulator } from "../../../simulator/simulator";
import { accounts, password } from "../../../simulator/world";
import { dataHandler } from "./data_handler";
import { pollingPolicy } from "./polling_policy";
import { pollingRecord } from "./polling_record";
import { updateAgent } from "./update_agent";

/** `SEED=17 npx vitest run bad_line` repeats one run. */
const seeds = process.env.SEED ? [Number(process.env.SEED)] : [1, 2, 3, 4, 5];
const chapters = 6;
const stepsInChapter = 150;

/** The rules that polls have returned, kept as the app's collection of rules does. */
const rules = new Map<number, RuleRecord>();

let simulator: Simulator;
let random: () => number;
let isLineBad = false;
let polls = 0;
let openRequests = 0;
let subscriptions = 0;

const chance = (share: number) => random() < share;
/**
 * `high` is excluded: `between(0, 3)` gives 0, 1 or 2, since `random` stays below 1.
 */
const between = (low: number, high: number) => low + Math.floor(random() * (high - low));
/**
 * Gives undefined for an empty list, in spite of the cast. `liveInTheHouse` relies on that for a
 * hub without devices.
 */
const pick = <T>(items: readonly T[]) => items[between(0, items.length)] as T;
const wait = (milliseconds: number) => vi.advanceTimersByTimeAsync(milliseconds);

/**
 * Replaces the browser's `Response`, which reads its text in real time: fake timers don't control
 * it.
 */
class PlainResponse {
  readonly status: number;
  readonly ok: boolean;
  readonly text: () => Promise<string>;

  constructor(text: string, { status = 200 }: ResponseInit) {
    this.status = status;
    this.ok = status < 300;
    this.text = async () => text;
  }
}

/**
 * These are functions, so that each use draws new numbers. `pick` gives the seven rows equal
 * weight: at a share of 0.35, each one hits about 5% of the requests on a bad line.
 */
const troubles = [
  () => ({ delay: between(0, 25_000) }),
  () => ({ delay: between(0, 3000) }),
  () => ({ drop: true }),
  () => ({ garble: true }),
  () => ({ status: pick([500, 502]) }),
  () => ({ refuse: pick([1, 13]) }),
  () => ({ refuse: chance(0.1) ? 9 : 1, delay: between(0, 5000) }),
];

function send(url: string, init: RequestInit) {
  let body = JSON.parse(String(init.body));
  const isPoll = url.endsWith("getState") && body.phoneType;
  if (isPoll) polls += 1;
  // A fault is meant for one request, so what an earlier request has left is removed first. This
  // also ends the last fault once the line is good.
  simulator.faults.clear();
  if (isLineBad && chance(0.35)) simulator.faults.add(pick(troubles)());
  // `JSON.stringify` drops the undefined `lastUpdateTime`, so this asks for all data of the other
  // hub, not just for changes. `expectNothingForeign` would notice if the app showed it.
  if (isLineBad && isPoll && body.username === accounts.demo.email && chance(0.05)) {
    // The cloud answers for the account's other hub.
    body = {
      ...body,
      panelId: sameId(body.panelId, 1001) ? 1002 : 1001,
      lastUpdateTime: undefined,
    };
  }
  return simulator.fetch(url, { ...init, body: JSON.stringify(body) });
}

const hubOf = (id: unknown) => simulator.cloud.hubs.find((hub) => sameId(hub.id, String(id)));
const currentHub = () => hubOf(panelSettings.getCurrentPanelId());

/** The user reads a message for a while before it is closed. */
PubSubService.subscribe("openPopup", ({ popupName, cancelCb }) => {
  if (popupName === "message") setTimeout(() => cancelCb?.(), between(0, 5000));
});

beforeAll(async () => {
  vi.spyOn(console, "log").mockImplementation(() => {});
  await dataModel.start();
  startServices();
  startHouseServices();
  forHub(rules);
  // `connect` merges its argument into the receivers, so this sets only `rules` and leaves the
  // others as they are.
  dataHandler.connect({
    rules: {
      updateRules(changed, { overwrite }) {
        if (overwrite) rules.clear();
        for (const rule of changed) rules.set(rule.Id, rule);
      },
      removeRules: (deleted) => deleted.forEach(({ Id }) => void rules.delete(Id)),
    },
  });

  const router = new Backbone.Router();
  // Coming back to the dashboard while polled data is there must not start the app a second time.
  router.route("dashboard", "dashboard", () => {
    if (!updateAgent.firstPollingReceived()) appState.startApp();
  });
  // Backbone triggers "route" after the route's own handler, so `startApp` has been called by
  // then.
  router.on("route", () => navigationState.routeChanged());
  Backbone.history.start();
  // Here "hashchange" comes outside the fake time. `beforeEach` checks the address instead.
  removeEventListener("hashchange", Backbone.history.checkUrl);

  // Only subscriptions made from here on are counted, not those of the services started above.
  // That is enough, since the test compares two counts and needs no total.
  const subscribe = PubSubService.subscribe.bind(PubSubService);
  PubSubService.subscribe = (...args) => {
    subscriptions += 1;
    const { remove } = subscribe(...args);
    return {
      remove() {
        subscriptions -= 1;
        remove();
      },
    };
  };
});

beforeEach(() => {
  isLineBad = false;
  openRequests = 0;
  vi.useFakeTimers({ now: new Date("2026-05-04T08:00:00Z") });
  vi.spyOn(console, "log").mockImplementation(() => {});
  // Has to follow `useFakeTimers`, or it would run in real time. It notices a new address within
  // 100 ms of fake time.
  setInterval(() => Backbone.history.checkUrl(), 100);
  vi.stubGlobal("fetch", send);
  vi.stubGlobal("Response", PlainResponse);
  vi.stubGlobal("appProperties", {
    ...globalThis.appProperties,
    domain: "https://cloud.home.example/",
    api: "ORX.API/API/",
  });
});
afterEach(async () => {
  sessionState.logout();
  Backbone.history.checkUrl();
  // Requests and timers that a failed run has left over end here, so that they don't disturb the
  // next run.
  isLineBad = false;
  // Must come before `useRealTimers`, as it moves the fake clock. Two minutes are well above the
  // longest delay in `troubles`, which is just under 25 seconds.
  await wait(120_000);
  vi.useRealTimers();
});

/**
 * The account is random, so after a logout another user may follow while answers for the former
 * one are still under way. `checkUrl` is called by hand so that the login route is active before
 * `tryLogin`, not up to 100 ms later.
 */
function logIn() {
  const { email } = accounts[pick(["demo", "partner", "neighbour"] as const)];
  location.hash = "#login";
  Backbone.history.checkUrl();
  loginService.tryLogin(email, password);
}

function switchHub() {
  const others = hubsService
    .getCollectionData()
    .filter(({ PanelId }) => !sameId(PanelId, panelSettings.getCurrentPanelId()));
  const other = others[0];
  if (other) hubsService.changeHub(other.PanelId, other.HubName);
}

/**
 * The account and hub are read when the command is sent, and `takeStep` doesn't wait for the
 * answer, so a logout or a change of hub may come in between. A request that never settles keeps
 * `openRequests` above 0, which `expectRecovery` reports.
 */
async function sendCommand() {
  openRequests += 1;
  const { username = "", password = "" } = dataModel.session.attributes;
  const panelId = String(dataModel.session.get("panelId") ?? "");
  const account = { email: username, password, panelId, phoneType: "0" };
  await post(
    "Commands/invokeAPI",
    chance(0.5)
      ? { methodToInvoke: "Arm", ...account, partition: pick([0, 1, 2]), isForced: 1 }
      : { methodToInvoke: "Disarm", ...account },
  );
  openRequests -= 1;
}

let named = 0;

/**
 * Changes any of the three houses, not just the one that the app shows. `named` makes new names
 * distinct, such as "New 7" and then "New 8".
 */
function liveInTheHouse() {
  const house = simulator.house(pick(["Home", "Cottage", "Flat"]));
  named += 1;
  const { Name, Type } = pick(house.hub.devices) ?? house.add("motion", `New ${named}`);
  // Only the picked function is called, so the other rows neither change the house nor draw random
  // numbers.
  pick([
    () => house.open(Name),
    () => house.close(Name),
    () => house.change(Name, { Name: `Renamed ${named}` }),
    () => house.add("contact", `New ${named}`),
    () => Type !== codes.deviceTypes.SmartRepeater && house.remove(Name),
    () => house.arm(pick([0, 1, 2]), true),
    () => house.disarm(),
    () => house.setMainsPower(chance(0.5)),
    () => house.setOnline(chance(0.7)),
    () => house.addUser(`guest${named}@example.com`, "Guest"),
  ])();
}

/**
 * The chances apply one after the other. For a logged-in user they come to 40% for a command, 0.6
 * × 0.15 = 9% for another hub, 0.6 × 0.85 × 0.12 = about 6% for a logout, and about 45% for no
 * action.
 */
function takeStep() {
  liveInTheHouse();
  if (!sessionState.alreadyLoggedIn()) {
    if (chance(0.3)) logIn();
  } else if (chance(0.4)) {
    void sendCommand();
  } else if (chance(0.15)) {
    switchHub();
  } else if (chance(0.12)) {
    sessionState.logout();
  }
}

/**
 * Checks that only data of the current hub is shown, and that only the user's own hubs are known.
 */
function expectNothingForeign() {
  const { hubs } = simulator.cloud;
  const user = sessionState.alreadyLoggedIn() && dataModel.session.get("username");
  // No hub has the id "none", so after a logout each device or hub that is still shown counts as
  // foreign.
  const allowed = user ? panelSettings.getCurrentPanelId() : "none";
  // A device that was just removed from its house has no owner here. It is left out below, since
  // the app can't know of the removal before the next poll.
  const owners = devicesManager.map(
    ({ id }) => hubs.find(({ devices }) => devices.some(({ PkId }) => PkId === id))?.id,
  );
  const shown = [...owners, pollingRecord.getPanelInfo()?.PanelId].filter((id) => id !== undefined);
  expect(shown.filter((id) => !sameId(id, allowed))).toEqual([]);

  const own = user ? simulator.cloud.hubsOf(simulator.account(user)).map(({ id }) => id) : [];
  const known = hubsService.getCollectionData().map(({ PanelId }) => Number(PanelId));
  expect(known.filter((id) => !own.includes(id))).toEqual([]);
}

/**
 * Adds up the handlers in `_events`, where Backbone keeps a list for each event name, and starts
 * from the number of subscriptions. Listeners on other sources aren't counted.
 */
const listeners = () =>
  [updateAgent, appState, errorManager, hubsService, loginService, hubState, pollingPolicy]
    .flatMap((source) => Object.values((source as { _events?: object })._events ?? {}))
    .reduce((count: number, handlers: unknown[]) => count + handlers.length, subscriptions);

/**
 * Sorted, so that the order of the devices doesn't matter. Only these three fields are compared.
 */
const facts = (devices: Partial<DeviceRecord>[]) =>
  devices.map(({ PkId, Name, isOpen }) => `${PkId} ${Name} ${isOpen}`).sort();

/**
 * Checks that all is well again on a good line: there is a single chain of polls, and the app shows
 * the hub's real state.
 */
async function expectRecovery() {
  isLineBad = false;
  // `liveInTheHouse` may have left hubs offline, and the checks below expect the current one to be
  // online.
  for (const hub of simulator.cloud.hubs) hub.state.IsPanelOffline = false;
  await wait(120_000);
  // The chapter may have ended logged out, or a late answer may have ended the session. 20 logins
  // are tried, 10 seconds apart; then `expect` fails.
  for (let tries = 0; !sessionState.alreadyLoggedIn(); tries++) {
    expect(tries, "logins in vain").toBeLessThan(20);
    logIn();
    await wait(10_000);
  }
  await wait(60_000);
  // Counts afresh once the polls run steadily. Ten polls in 30 seconds mean one every 3 seconds; a
  // second chain of polls would show up as about 20.
  polls = 0;
  await wait(30_000);
  expect(polls).toBe(10);
  expect(openRequests).toBe(0);

  const hub = currentHub();
  expect(pollingRecord.getPanelState().IsPanelOffline).toBe(false);
  expect(hubState.attributes).toEqual(hub?.state);
  // `toMatchObject` accepts an empty object, so a missing state is replaced by one that can't
  // match.
  expect(hub?.state).toMatchObject(pollingRecord.getSystemState() ?? { no: "state" });
  expect(panelSettings.get("Name")).toBe(hub?.name);
  expect(facts(devicesManager.toJSON())).toEqual(facts(hub?.devices ?? []));
  expect(userManager.getUsers()?.map(({ id }) => id)).toEqual(hub?.members.map(({ id }) => id));
  expect(rules.size).toBe(hub?.rules.length);
}

// There is no time limit: the test runs in fake time, and its real duration depends on the machine.
test.each(seeds)(
  "after random lost and late answers, the app shows the true state of the house again (seed %i)",
  { timeout: 0 },
  async (seed) => {
    // A small generator that makes a run repeatable. Seed 1 starts at 7919, and its first value is
    // 7919 × 48,271 / 2,147,483,647, about 0.178. The products stay below 2^53 and are thus exact.
    // The state must not be 0, or all values would be 0.
    let state = seed * 7919;
    random = () => {
      state = (state * 48_271) % 2_147_483_647;
      return state / 2_147_483_647;
    };
    simulator = createSimulator({ seed });
    logIn();
    await expectRecovery();
    const counts = () => ({ listeners: listeners(), timers: vi.getTimerCount() });
    // Taken after a first login and recovery, so that what a running session needs is included. A
    // higher count after a chapter means that a logout, login or change of hub has left something
    // behind.
    const before = counts();

    for (let chapter = 0; chapter < chapters; chapter++) {
      isLineBad = true;
      for (let step = 0; step < stepsInChapter; step++) {
        takeStep();
        // Half of the steps last less than 0.5 seconds, so that actions overtake answers; the
        // others may last up to 8 seconds, so that polls get through.
        await wait(between(0, pick([500, 8000])));
        expectNothingForeign();
      }
      await expectRecovery();
      expect(counts()).toEqual(before);
    }
    expect(simulator.complaints).toEqual([]);
  },
);
