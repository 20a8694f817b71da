/*
 * Drives the home screen of the started app against a simulated server and house, and checks what
 * the user sees: the state word, the countdown, the buttons and the open popups. Before each test,
 * `fetch` is replaced by a new simulator, a session is set directly, and a first poll finishes
 * before the screen is rendered. A test then changes the house, plans faults or taps buttons, and
 * moves a faked clock on so that polls carry the result to the screen. The app's services are
 * shared by all tests, so the cleanup logs out and closes what is still open.
 */
import { afterEach, beforeAll, beforeEach, describe, expect, test, vi } from "vitest";
import { codes } from "@/codes";
import { showMessage } from "@/lib/messages";
import { untilLeft } from "@/platform/app_life";
import { armingService } from "@/services/arming/arming_service";
import { hubsService } from "@/services/hub/hubs_service";
import { hubState } from "@/services/hub/panel_state";
import { appState } from "@/services/navigation/app_state";
import { runtimeService } from "@/services/phone/runtime_service";
import { updateAgent } from "@/services/polling/update_agent";
import { blockingLayerPopupManager } from "@/services/popups/blocking_layer_popup_manager";
import { popupManager } from "@/services/popups/popup_manager";
import { pushHandler } from "@/services/push/push_handler";
import { dataModel } from "@/services/session/data_model";
import { idleTime } from "@/services/session/idle_watch";
import { endHub, endSession } from "@/services/session/lifetime";
import { loginRecord } from "@/services/session/login_record";
import { loginService } from "@/services/session/login_service";
import { pincodeService } from "@/services/session/pincode_service";
import { sessionState } from "@/services/session/session_state";
import { userStorage } from "@/services/session/storageserver_savedata";
import {
  isSettingsDashboardTutorialShown,
  setSettingsDashboardTutorialShown,
} from "@/services/settings/dashboard_tutorial";
import { userManager } from "@/services/users/user_manager";
import { startWholeApp } from "@/testing/whole_app";
import type { SystemState } from "@/wire/hubs";
import type { PollingReply } from "@/wire/polling";
import type { AlarmKind } from "../../../../simulator/codes";
import type { Fault } from "../../../../simulator/faults";
import { createSimulator, type Simulator } from "../../../../simulator/simulator";
import { accounts, password } from "../../../../simulator/world";
import ApplicationDashboard from "./application_dashboard";

// With `spy: true` the module keeps its real behaviour, but its exports become mock functions.
// Tests that need a user who has left the app can then replace the result of a single `untilLeft`
// call.
vi.mock("@/platform/app_life", { spy: true });

/**
 * Made anew before each test, so that faults and changes in the house don't reach the next one.
 * The helpers below read the variable when they are called, which is why they can be defined
 * before it has a value.
 */
let simulator: Simulator;
let screen: ApplicationDashboard;
/**
 * Each test starts at this moment. The alarm times written out in tests below depend on it: they
 * lie nine seconds later.
 */
const now = Date.parse("2026-05-04T08:00:00Z");

/**
 * The asynchronous variant also lets promises settle between the timers that it fires. Without
 * that, a reply from the simulator wouldn't be processed before the next timer is due.
 */
const wait = (milliseconds: number) => vi.advanceTimersByTimeAsync(milliseconds);
const home = () => simulator.house("Home");
/**
 * Undefined while the screen shows no state word, as between a return to the app and the first
 * poll.
 */
const word = () => screen.find(".arm-word")?.textContent;
/**
 * Reads the second child node of the timer. The result is a string, or undefined if there is no
 * countdown, so one comparison checks both the number and whether a countdown is shown at all.
 */
const count = () => screen.find("[role=timer]")?.firstChild?.nextSibling?.textContent;
/** The buttons that were tapped, and those that take no tap meanwhile. */
const busy = () => labels("[aria-busy]");
const blocked = () => labels("button:disabled");
/**
 * Looks only inside the screen, so buttons of popups elsewhere in the document don't count. The
 * texts come in document order, and the expectations rely on that order.
 */
const labels = (selector: string) =>
  Array.from(screen.el.querySelectorAll(selector), (el) => el.textContent?.trim());
/**
 * Gives one text per open popup, from the bottom of the stack to the top. Title, message and
 * button labels run together with single spaces, as in "Arming Failed Try again OK". Popups that
 * still wait for their turn aren't in the stack and don't appear here.
 */
const dialogs = () =>
  popupManager.popupStack.map(({ name, view }) =>
    name === "spinner" ? name : view?.el.textContent?.replace(/\s+/g, " ").trim(),
  );

/** Returns to the app after a pause. */
async function comeBack() {
  // Polling stops first, so that what follows is a new beginning with a first poll of its own, not
  // just the next poll of a running series.
  updateAgent.stopPolling();
  // Not awaited: whatever in it waits for a timer can only go on when the next line moves the
  // clock.
  void loginService.createFetchListener();
  await wait(3000);
  return dialogs();
}

/**
 * Searches the whole document, so that it reaches popups too, and takes the last button with
 * exactly this label. The 400 milliseconds at the end count in every calculation of time: a
 * `wait(49_000)` after a tap ends 49.4 seconds after the click.
 */
async function tap(label: string) {
  const buttons = [...document.querySelectorAll<HTMLElement>("button")];
  const button = buttons.findLast((each) => each.textContent?.trim() === label);
  // The label is passed as the message, so a failure names the button that was missing.
  expect(button, label).toBeDefined();
  // A click on a disabled button has no effect, and the tap then passes without an error. Tests
  // that depend on it have to check `blocked` or the requests sent.
  button?.click();
  await wait(400);
}

/**
 * Replaces the browser's `Response`, which reads its text in real time: fake timers don't control
 * it.
 */
class PlainResponse {
  readonly ok: boolean;
  readonly status: number;
  constructor(
    readonly body: string,
    { status = 200 }: ResponseInit = {},
  ) {
    this.status = status;
    // Simpler than the browser's rule, which also excludes statuses below 200. For the statuses
    // used here the result is the same: 200 is fine, 502 and 503 aren't.
    this.ok = status < 300;
  }
  /**
   * Settles without a timer or real input and output, so a `wait` is enough for the reader of a
   * reply to go on.
   */
  text = async () => this.body;
}

// The app starts once for the whole file, while the timers are still real. Its services therefore
// live through all the tests, and a setting that no cleanup resets is still there in the next
// test.
beforeAll(async () => {
  vi.spyOn(console, "log").mockImplementation(() => {});
  await startWholeApp();
});

beforeEach(async () => {
  vi.spyOn(console, "log").mockImplementation(() => {});
  // The clock is faked before the simulator is created and before the first poll, so any time read
  // from here on is the faked one.
  vi.useFakeTimers({ now });
  simulator = createSimulator();
  vi.stubGlobal("fetch", simulator.fetch);
  vi.stubGlobal("Response", PlainResponse);
  // Some tests end on another screen, so the address has to be set back before the home screen is
  // drawn.
  location.hash = "#dashboard";
  // Sets the session directly, without a login request. The expected requests below repeat these
  // values: the same account, and 1001 as the number of the hub.
  dataModel.session.set({ username: accounts.demo.email, password, panelId: 1001, logged: true });
  // Setting `polling` and then requesting an update starts the series of polls. `sleep` and the
  // tests that stop polling begin it again with the same two steps.
  updateAgent.agentModel.set({ polling: true });
  void updateAgent.requestUpdate();
  // Enough for the reply to the first poll. The screen is rendered only after it, so a test can
  // expect "Disarmed" without waiting.
  await wait(10);
  screen = new ApplicationDashboard().render();
  // `tap` looks for buttons in the document, so a screen that is only rendered but not attached
  // couldn't be tapped.
  document.querySelector(".views-container")?.append(screen.el);
});

afterEach(() => {
  screen.remove();
  sessionState.logout();
  // Checked after the logout but before the loop, which closes whatever is open and would hide a
  // spinner that was left behind.
  expect(popupManager.isPopupOpen("spinner")).toBe(false);
  for (const popup of popupManager.popupStack) popup.close();
  // The simulator collects its objections to requests while a test runs. Checking them here makes
  // a test fail even if the screen looked right.
  expect(simulator.complaints).toEqual([]);
  vi.useRealTimers();
});

test('"Arm Away" counts down until the hub is armed, and "Disarm" disarms it', async () => {
  expect(word()).toBe("Disarmed");
  // The second tap comes before the button is drawn as blocked.
  screen.find(".arm-control.is-main")?.click();
  await tap("Arm Away");
  // Two taps, but one request: the second tap must be dropped although the button isn't drawn as
  // blocked yet. Comparing the complete request also shows that "Arm Away" is partition 0.
  expect(simulator.sent("Arm")).toEqual([
    {
      methodToInvoke: "Arm",
      partition: 0,
      isForced: 0,
      email: accounts.demo.email,
      password,
      panelId: 1001,
      phoneType: "0",
    },
  ]);
  expect([word(), count(), dialogs()]).toEqual(["Arming...", "30", []]);
  await wait(10_000);
  expect(count()).toBe("20");
  // 33.4 seconds after the tap, the exit delay of 30 seconds is over and a further poll has had
  // time to report the armed house.
  await wait(23_000);
  expect([word(), count()]).toEqual(["Armed Away", undefined]);
  await tap("Disarm");
  expect([word(), simulator.sent("Disarm")]).toMatchObject(["Disarming...", [{ panelId: 1001 }]]);
  await wait(3000);
  expect([word(), busy(), blocked()]).toEqual(["Disarmed", [], []]);
});

test("the tutorial and the password reminder wait until an alarm is over", async () => {
  // Compares names because the tutorial can be in the stack before its view exists, and `dialogs`
  // would then give undefined for it.
  const names = () => popupManager.popupStack.map(({ name }) => name);
  vi.spyOn(userManager, "getPasswordExpirationDays").mockReturnValue(3);
  popupManager.setDashboardTutorialShown(true, false);
  home().alarm("intrusion", "Kitchen window");
  await wait(4000);
  // These two calls are the occasions on which the tutorial and the reminder would open. Both come
  // during the alarm, so the popups have to be remembered until it ends and not dropped.
  screen.onShow();
  loginService.trigger("validateCredentialsCompleted");
  await wait(4000);
  expect([word(), names()]).toEqual(["Intrusion", []]);
  await tap("Disarm");
  await wait(4000);
  expect(names()).toEqual(["dashboardTutorial", "changePassword"]);
});

/**
 * A row without a fault uses an open window as the cause. `force` is the label of the button that
 * arms anyway; where it is missing, the message may have just one button.
 */
const failures: [why: string, fault: Fault | undefined, message: RegExp, force?: string][] = [
  ["open windows", undefined, /^Arm Arming prevented by: Open Zones: Kitchen window/, "Force Arm"],
  [
    'another arm mode ("Different partition")',
    { refuse: 18 },
    /^No Response .+ Different partition/,
    "Continue",
  ],
  ["missing devices", { refuse: 23 }, /^No Response No device was associated/],
  ["a time-out", { refuse: 3 }, /^No Response Connection timeout/],
  ["an unknown error", { refuse: 999 }, /^No Response .+/],
  ["a broken server", { status: 502 }, /\(502\)/],
];

test.each(failures)(
  "a message says that the hub didn't arm because of %s",
  async (_why, fault, message, force) => {
    // A fault without `times` is used up by one request. The second, forced attempt is therefore
    // answered normally and can arm the house.
    if (fault) simulator.faults.add(fault, { on: "Arm" });
    else home().open("Kitchen window");
    await tap("Night Arm");
    // The message needs code that is loaded by a dynamic import. The faked clock doesn't control
    // such loading, so it has to be awaited separately.
    await vi.dynamicImportSettled();
    expect(dialogs()).toEqual([expect.stringMatching(message)]);
    expect(word()).toBe("Disarmed");
    if (force) {
      await tap(force);
      // The forced attempt has to keep the mode of the first: partition 2 is "Night Arm".
      // `toMatchObject` also compares the length of the arrays, so a third request would fail the
      // test.
      expect(simulator.sent("Arm")).toMatchObject([{ isForced: 0 }, { isForced: 1, partition: 2 }]);
      await wait(5000);
      expect([word(), dialogs()]).toEqual(["Night Arm", []]);
    } else expect(document.querySelectorAll(".dialog button")).toHaveLength(1);
  },
);

const armDay = () => home().arm(1, true);
/**
 * Writes the state directly, so the house counts down without an "Arm" command from the app.
 */
const countDown = () => Object.assign(home().hub.state, { ArmType: 0, ArmDelayedState: 1 });
const byWindow = () => home().open("Kitchen window");
const byHub = () => simulator.faults.add({ refuse: codes.errors.Timeout }, { on: "Arm" });
/**
 * `refuse: 0` answers that the command was accepted, but the house doesn't change. The 77 put into
 * the reply is the command's number, which lets a later message from the hub refer to it.
 */
const acceptFirst = () =>
  simulator.faults.add({ refuse: 0, edit: (reply) => ({ ...reply, Value: 77 }) }, { on: "Arm" });
/**
 * Reports in the next poll that command 77 has failed. It only has a meaning together with
 * `acceptFirst`, which gives the command that number.
 */
const refuseLate = () => home().hub.messages.push({ commandId: 77, commandCode: "4" });

test.each<[string, refuse: () => unknown, steps: (number | (() => unknown))[], open: number[]]>([
  [
    "closes once somebody has armed the house, but only after a minute",
    byWindow,
    [27_000, armDay, 30_000, 6000],
    [1, 1, 0],
  ],
  [
    "closes at the first poll after a night in which somebody has armed the house",
    byHub,
    [armDay, () => sleep(28_800_000), 0],
    [0],
  ],
  [
    "closes then even if the hub had accepted the command at first",
    acceptFirst,
    [refuseLate, 3000, armDay, () => sleep(28_800_000), 0],
    [1, 0],
  ],
  [
    "waits for the end of an alarm, and stays for a minute then",
    () => {
      // The minute begins when the message opens, not when the hub refuses. The 90 seconds of
      // alarm therefore don't count: 53 seconds after the alarm was ended the message is still
      // there, after 63 seconds it has gone.
      byHub();
      home().alarm("fire");
      return wait(3000);
    },
    [90_000, () => home().disarm(), 3000, armDay, 50_000, 10_000],
    [0, 1, 1, 0],
  ],
  [
    "stays if a late hub only reports for a while that it counts down",
    byHub,
    [6000, countDown, 60_000, () => home().disarm(), 60_000],
    [1, 1, 1],
  ],
  [
    "stays if the house was armed in another mode, until it has been disarmed and armed again",
    () => {
      // The six seconds let polls show the day mode before "Night Arm" is refused. That the house
      // is armed is then no news and doesn't close the message; only arming it again after a
      // disarming does.
      byHub();
      armDay();
      return wait(6000);
    },
    [90_000, () => home().disarm(), 3000, armDay, 3000],
    [1, 1, 0],
  ],
  [
    "stays if the house was armed in another mode just before the tap",
    () => {
      // No wait follows, so the app still takes the house for disarmed when it sends the command.
      // The next poll shows it armed, but that mustn't be taken for an answer to the refusal.
      armDay();
      simulator.faults.add({ refuse: 18 }, { on: "Arm" });
    },
    [90_000],
    [1],
  ],
  [
    "closes after a night even if the user hasn't seen it behind another message",
    () => {
      // The other message opens first, so the refusal waits behind it and the count is 1, not 2.
      // After "OK" the count is 0, because the refusal is out of date by then and no longer opens.
      byHub();
      showMessage({ title: "", message: "Another" });
    },
    [armDay, 6000, () => sleep(28_800_000), () => tap("OK"), 0],
    [1, 0],
  ],
  [
    "stays for a minute after the user has read another message",
    () => {
      // Here the minute starts only once the other message is closed. Counted from the tap on
      // "OK", the refusal is still open after 50.4 seconds and gone after 65.4.
      byHub();
      showMessage({ title: "", message: "Another" });
    },
    [armDay, 90_000, () => tap("OK"), 50_000, 15_000],
    [1, 1, 0],
  ],
])('what a refused "Night Arm" has opened %s', async (_when, refuse, steps, open) => {
  await refuse();
  // Calls the service directly because some rows begin in an armed house or in an alarm, where the
  // screen has no "Night Arm" button.
  armingService.nightArm();
  await wait(400);
  await vi.dynamicImportSettled();
  const seen: number[] = [];
  for (const step of steps) {
    // Functions are awaited, since some of them sleep or tap and have to finish before the next
    // step.
    if (typeof step === "function") await step();
    else {
      await wait(step);
      seen.push(dialogs().length);
    }
  }
  expect(seen).toEqual(open);
});

test('in an alarm, no message covers the buttons because the hub refuses an earlier "Arm" late, even after a tap', async () => {
  acceptFirst();
  await tap("Night Arm");
  home().alarm("fire");
  await wait(3000);
  // A tap shows that the user is busy with the alarm. It mustn't release the message that belongs
  // to the earlier "Night Arm".
  await tap("Call");
  refuseLate();
  await wait(3000);
  expect(dialogs()).toEqual([]);
  home().disarm();
  await wait(3000);
  // The refusal was held back, not lost: it is told once a poll has shown that the alarm is over.
  expect(dialogs()).toEqual([expect.stringMatching(/^No Response/)]);
});

test("the message that the server refuses polls closes when polling begins anew after a pause", async () => {
  // With `times: 50` every poll within the first `comeBack` is refused. The faults that are left
  // over have to be cleared before the second one, or it would be refused as well.
  simulator.faults.add({ refuse: codes.errors.Timeout }, { on: "getState", times: 50 });
  expect(await comeBack()).toEqual([expect.stringMatching(/Connection timeout/)]);
  simulator.faults.clear();
  expect(await comeBack()).toEqual([]);
});

// Showing this message doesn't use it up. It disappears when the house is armed, opens on the
// settings screen although the house is still armed, and returns to the home screen once the house
// is disarmed.
test('the message that the plan has changed doesn\'t cover "Disarm": it waits until the house is disarmed or another screen opens', async () => {
  const told = [expect.stringMatching(/^Service level update/)];
  await comeBack();
  home().arm(1, true);
  home().changePlan("restricted");
  expect(await comeBack()).toEqual([]);
  home().disarm();
  await wait(6000);
  expect(dialogs()).toEqual(told);
  home().arm(1, true);
  await wait(3000);
  expect(dialogs()).toEqual([]);
  location.hash = "#settings";
  await wait(3000);
  expect(dialogs()).toEqual(told);
  location.hash = "#dashboard";
  home().disarm();
  await wait(6000);
  expect(dialogs()).toEqual(told);
  // Before the first poll, the house may be armed again.
  updateAgent.stopPolling();
  expect(dialogs()).toEqual([]);
});

test('the message that the plan has changed opens with the first poll after a pause, so that it can\'t come after "Arm Away", and never in another house', async () => {
  updateAgent.stopPolling();
  home().changePlan("restricted");
  void loginService.createFetchListener();
  // Ten milliseconds only leave time for the first poll. If the message needed a second one, three
  // seconds later, it could open just after a tap on "Arm Away".
  await wait(10);
  expect(dialogs()).toEqual([expect.stringMatching(/^Service level update/)]);
  home().arm(1, true);
  await wait(3000);
  expect(dialogs()).toEqual([]);
  vi.spyOn(appState, "switchHub").mockReturnValueOnce();
  // The message belongs to house 1001. After the change the state word comes from the other house,
  // and the message mustn't follow there.
  hubsService.changeHub(1002, "Cottage");
  await wait(6000);
  expect([word(), dialogs()]).toEqual(["Disarmed", []]);
});

test("the message that the plan has changed waits until the question about an open window is answered", async () => {
  home().open("Kitchen window");
  await wait(3000);
  await tap("Arm Away");
  await vi.dynamicImportSettled();
  home().changePlan("restricted");
  // A poll brings the new plan while the question is open. The list must still hold the question
  // alone, because a message on top of it would cover the buttons that answer it.
  await wait(3000);
  expect(dialogs()).toEqual([expect.stringMatching(/^Arm Arming prevented by: Open Zones/)]);
  await tap("Cancel");
  await wait(3000);
  expect(dialogs()).toEqual([expect.stringMatching(/^Service level update/)]);
});

const reminder = [expect.stringMatching(/^Password reminder/)];
// The last column is what is expected while the house is armed. In a disarmed house both rows
// expect the reminder.
test.each([
  ["three days before the end only comes in a disarmed house", 3, []],
  ["two days before the end comes in an armed house, too", 2, reminder],
])("a password reminder %s", async (_when, days, whileArmed) => {
  vi.spyOn(userManager, "getPasswordExpirationDays").mockReturnValue(days);
  home().arm(1, true);
  expect(await comeBack()).toEqual(whileArmed);
  home().disarm();
  expect(await comeBack()).toEqual(reminder);
  home().arm(1, true);
  await wait(3000);
  // Arming the house closes an open reminder if three days are left, but leaves it open with two
  // days.
  expect(dialogs()).toEqual(whileArmed);
  expect(await comeBack()).toEqual(whileArmed);
  home().disarm();
  await wait(3000);
  // Showing the screen again brings back a reminder that arming had closed. If it is open already,
  // a second one mustn't be added: the comparison allows exactly one popup.
  screen.triggerMethod("show");
  expect(dialogs()).toEqual(reminder);
  // Only the extender is armed, and the hub is lost.
  home().hub.cancel("repeaters");
  // Gives the extender an armed state of its own, while the hub stays disarmed. The house has to
  // count as armed for the reminder even so, and even when the hub itself can't be reached.
  Object.assign(home().device("Garage").panelState ?? {}, { ArmType: 0, Partition: 1 });
  home().setOnline(false);
  expect(await comeBack()).toEqual(whileArmed);
});

test("the message that an installer has ended the session closes when polling stops, and once the installer has left", async () => {
  const told = [expect.stringMatching(/^Session Ended Your .* due to Installation Mode/)];
  const { hub } = home();
  // Can be called twice, because the test lets the installer leave in between. `as never` gets
  // round the type, as only one field of the installation is filled in.
  const takeOver = () => {
    hub.installation = { installer: "installer@example.com" } as never;
  };
  takeOver();
  await wait(6000);
  expect(dialogs()).toEqual(told);
  updateAgent.stopPolling();
  expect(dialogs()).toEqual([]);
  expect(await comeBack()).toEqual(told);
  hub.installation = undefined;
  await wait(3100);
  // The state word is back without a new login, so the message closing by itself has left the
  // session alone.
  expect([dialogs(), word()]).toEqual([[], "Disarmed"]);
  takeOver();
  await wait(3000);
  expect(dialogs()).toEqual(told);
  await tap("OK");
  // "OK" is different from the message closing by itself: it ends the session.
  expect(sessionState.alreadyLoggedIn()).toBe(false);
});

test('if the session ends while the message about open windows is shown, "Force Arm" does nothing', async () => {
  home().open("Kitchen window");
  await tap("Arm Away");
  await vi.dynamicImportSettled();
  endSession();
  // The tap would fail if the button were gone, so the message is still open after the end of the
  // session. Its button must then send nothing: the one request is the first, unforced one.
  await tap("Force Arm");
  expect(simulator.sent("Arm")).toMatchObject([{ isForced: 0 }]);
});

test("a hub switch ends the countdown", async () => {
  await tap("Arm Away");
  expect(armingService.getCountdown()).toMatchObject({ seconds: 30 });
  // The countdown is kept in the service and not just in the drawn screen, so ending the hub has
  // to clear it there. Otherwise the next house could show it.
  endHub();
  expect(armingService.getCountdown()).toBeUndefined();
});

test.each([
  ["an open window", codes.errors.ArmFailedOpenZone],
  ["a countdown", codes.errors.PanelInCountDownProgress],
])('if "Disarm" is refused because of %s, the message only has "Close"', async (_why, refuse) => {
  home().arm(1, true);
  await wait(6000);
  simulator.faults.add({ refuse }, { on: "Disarm" });
  await tap("Disarm");
  expect(dialogs()).toEqual([expect.stringMatching(/^No Response .+ Close$/)]);
  expect(word()).toBe("Day Arm");
});

test.each([
  ["Arm Away", "Disarmed"],
  ["Disarm", "Day Arm"],
])(
  'if "%s" can\'t reach the server, a message says so, and the state stays "%s"',
  async (label, state) => {
    // A disarmed house has no "Disarm" button, so it has to be armed first for that row.
    if (label === "Disarm") home().arm(1, true);
    await wait(4000);
    vi.stubGlobal("fetch", async (url: string, init: RequestInit) => {
      // The body of a command contains "methodToInvoke", that of a poll doesn't. Commands
      // therefore fail as they do without a network, while polls go on and keep the state word up
      // to date.
      if (String(init.body).includes("methodToInvoke")) throw new TypeError("Failed to fetch");
      return simulator.fetch(url, init);
    });
    await tap(label);
    expect([word(), dialogs()]).toEqual([state, [expect.stringMatching(/^No Connection/)]]);
  },
);

test.each([
  [
    "an installer has taken over the hub",
    codes.errors.InPanelInstallationMode,
    /^Session Ended .+ Installation Mode/,
  ],
  [
    "this version of the app is too old",
    codes.errors.AppIsOutdated,
    /^Attention Your version is out of date/,
  ],
])("if the server refuses a poll because %s, a message says so", async (_why, refuse, message) => {
  // The fault hits one poll only: a single refusal for these reasons is enough for the message.
  simulator.faults.add({ refuse }, { on: "getState" });
  await wait(3000);
  expect(dialogs()).toEqual([expect.stringMatching(message)]);
});

test("in an alarm, the message that polls are refused without a reason waits until the user leaves the home screen, or polls work again", async () => {
  updateAgent.initPolling({ Response: 0 });
  home().alarm("intrusion");
  await wait(4000);
  await tap("Call");
  const refuse = codes.errors.FailedToUpdateDatabase;
  // About twenty polls fit into the following minute, and 99 refusals cover them all. The message
  // becomes due during the alarm but has to wait.
  simulator.faults.add({ refuse }, { on: "getState", times: 99 });
  await wait(60_000);
  expect([word(), dialogs()]).toEqual(["Intrusion", []]);
  location.hash = "#zwaves";
  // Ten milliseconds are too short for another poll, so it is the change of screen that releases
  // the message.
  await wait(10);
  expect(dialogs()).toEqual([expect.stringMatching(/^No Response Unknown error/)]);
  simulator.faults.clear();
  await wait(3000);
  expect(dialogs()).toEqual([]);
});

test("after the PIN has unlocked an idle browser, the home screen shows an alarm that began meanwhile", async () => {
  pincodeService.setProtectionLevel("application");
  pincodeService.restartDesktopShowTimer();
  // Goes beyond the idle time, after which the PIN prompt covers the app. The alarm starts only
  // then, so the screen behind the prompt can't have shown it before.
  await wait(idleTime() + 10_000);
  expect(pincodeService.pincodePopupIsBeingShown()).toBe(true);
  home().alarm("intrusion");
  for (const digit of "1234") await tap(digit);
  // The digest of the PIN is calculated in real time.
  await vi.waitFor(() => expect(pincodeService.pincodePopupIsBeingShown()).toBe(false));
  await wait(3000);
  expect(word()).toBe("Intrusion");
});

test('if the reply to "Arm Away" is lost, the next poll still starts the countdown', async () => {
  // `drop` loses the reply, not the command: the hub does start to arm. That is the difference
  // from `lose`, with which the simulator never receives the request.
  simulator.faults.add({ drop: true }, { on: "Arm" });
  await tap("Arm Away");
  expect([word(), busy(), dialogs()]).toEqual(["Disarmed", ["Arm Away"], []]);
  await wait(3000);
  // The countdown shows the time that the hub has left, not a fresh 30 seconds. 3.4 seconds after
  // the tap 26.6 remain, which is shown as 27.
  expect([word(), count(), dialogs()]).toEqual(["Arming...", "27", []]);
  await wait(60_000);
  expect([word(), dialogs()]).toEqual(["Armed Away", []]);
});

/** Loses all requests of one method. */
function lose(method: string) {
  vi.stubGlobal("fetch", (url: string, init: RequestInit) => {
    // The quotation marks belong to the search, so only the complete method name matches. Requests
    // of other methods, polls among them, still reach the simulator.
    if (!String(init.body).includes(`"${method}"`)) return simulator.fetch(url, init);
    // The promise stays open until the app aborts the request, so the app gets neither a reply nor
    // an error. As the simulator doesn't see the request, `simulator.sent` doesn't list it either.
    return new Promise((_resolve, reject) => init.signal?.addEventListener("abort", reject));
  });
}

// `arms` decides whether the hub received the command before its answer was lost. The app sees the
// same error in both rows and can only tell them apart by its polls.
test.each([
  ["if polls show that the house is armed, no message comes", true, "Day Arm", []],
  [
    "a message comes if it still isn't armed after 50 seconds",
    false,
    "Disarmed",
    [/^Arming Failed/],
  ],
])(
  'if the answer to "Day Arm" gets lost while the user is away, %s',
  async (_what, arms, state, told) => {
    // The signal is already aborted, so for this one call the app takes the user to have left when
    // the request is on its way.
    vi.mocked(untilLeft).mockReturnValueOnce(AbortSignal.abort());
    vi.stubGlobal("fetch", async (url: string, init: RequestInit) => {
      const isArm = String(init.body).includes('"Arm"');
      if (!isArm || arms) await simulator.fetch(url, init);
      if (isArm) throw new TypeError("Failed to fetch");
      return simulator.fetch(url, init);
    });
    await tap("Day Arm");
    // The buttons are free again at once. The question whether the house was armed goes on being
    // watched without them.
    expect([busy(), blocked()]).toEqual([[], []]);
    await wait(49_000);
    // 49.4 seconds after the tap the limit of 50 seconds isn't reached; the next second passes it.
    expect(dialogs()).toEqual([]);
    await wait(1000);
    expect([word(), dialogs()]).toEqual([state, told.map((text) => expect.stringMatching(text))]);
  },
);

/**
 * The phone sleeps: its clock goes on, but its timers stand still. `wake` runs before the first poll
 * after that.
 */
async function sleep(milliseconds: number, wake = () => {}) {
  updateAgent.stopPolling();
  // Changing the system time fires no timer, and pending timers keep the time they had left. A
  // limit that passed during the sleep is noticed only by comparing clock times.
  vi.setSystemTime(Date.now() + milliseconds);
  wake();
  // Lets everything that `wake` has set off run to its end before polling begins, so that the app
  // deals with a late answer while it still knows the old state.
  await wait(0);
  updateAgent.agentModel.set({ polling: true });
  await updateAgent.requestUpdate();
  await wait(20);
}

// The limit of 50 seconds includes the sleep. With 47 seconds of it, 51.4 have passed since the
// tap, so the message is there at once. With 20 seconds it is only 24.4, and the message comes
// during the 30 seconds that follow.
test.each([
  ["ten minutes", "at once", 600_000, 0, /^No Connection/],
  ["47 seconds", "at once", 47_000, 0, /^No Connection/],
  ["20 seconds", "after 50 seconds", 20_000, 30_000, /^Arming Failed/],
])(
  'if "Arm Away" gets lost and the phone then sleeps for %s, a message says so %s, and the house can be armed',
  async (_duration, _when, slept, rest, told) => {
    lose("Arm");
    await tap("Arm Away");
    await wait(4000);
    await sleep(slept);
    await wait(rest);
    expect([word(), busy(), blocked()]).toEqual(["Disarmed", [], []]);
    expect(dialogs()).toEqual([expect.stringMatching(told)]);
  },
);

// In the first row the signal says that the user has left, and the sleep is short. In the second
// it is never aborted, so only the jump of the clock can tell the app that its answer is old.
test.each([
  ["the user has left the app", 20_000, AbortSignal.abort()],
  ["the phone has slept for ten minutes", 600_000, new AbortController().signal],
])(
  'if the answer to "Arm Away" is read only after %s, and somebody has disarmed the house since, no message comes',
  async (_what, slept, left) => {
    vi.mocked(untilLeft).mockReturnValueOnce(left);
    let answer = () => {};
    vi.stubGlobal("fetch", async (url: string, init: RequestInit) => {
      // The command reaches the hub at once; only its reply is held back. That is how the house
      // can be armed and disarmed again before the app reads that its command was accepted.
      const reply = simulator.fetch(url, init);
      if (String(init.body).includes('"Arm"')) {
        await new Promise<void>((resolve) => {
          // Hands the release of the reply to the test. Until the request has been sent, `answer`
          // does nothing.
          answer = resolve;
        });
      }
      return reply;
    });
    await tap("Arm Away");
    home().disarm();
    // Releases the reply after the jump of the clock but before the first poll. The app then holds
    // an accepted command and doesn't know yet that the house has been disarmed.
    await sleep(slept, answer);
    // Longer than the limit of 50 seconds, so a message that is only late would be noticed too.
    await wait(60_000);
    expect([word(), busy(), dialogs()]).toEqual(["Disarmed", [], []]);
  },
);

test('if the connection breaks in an alarm once "Disarm" has been accepted, a message says so until the house is disarmed', async () => {
  home().alarm("intrusion");
  await wait(3000);
  // A poll returns the alarm once more before the server answers.
  simulator.faults.add({ refuse: 0, delay: 4000 }, { on: "Disarm" });
  await tap("Disarm");
  // 3.9 seconds after the tap, just before the reply that is due after 4. That request is already
  // with the simulator and still gets its answer; only requests made from the next line on fail.
  await wait(3500);
  vi.stubGlobal("fetch", () => Promise.reject(new TypeError("Failed to fetch")));
  // Whoever comes back to the alarm sees no earlier messages, but still has to be told of this one.
  for (const address of ["#zwaves", "#dashboard"]) location.hash = address;
  // 52.9 seconds after the tap the button is still busy, because the limit runs from the answer:
  // 48.9 seconds have passed since then. Two seconds later it is over.
  await wait(49_000);
  expect([word(), busy(), dialogs()]).toEqual(["Intrusion", ["Disarm"], []]);
  await wait(2000);
  expect([busy(), dialogs()]).toEqual([[], [expect.stringMatching(/^No Connection/)]]);
  vi.stubGlobal("fetch", simulator.fetch);
  // Polls work again, but the alarm goes on, so the message has to stay: the house still isn't
  // disarmed.
  await wait(20_000);
  expect([word(), dialogs().length]).toEqual(["Intrusion", 1]);
  // Then the message would be wrong, also if the alarm has held it back until now.
  home().disarm();
  await wait(3000);
  expect([word(), dialogs()]).toEqual(["Disarmed", []]);
});

test('if the connection breaks in an alarm after a "Disarm" that came before the first poll, a message says so at the next poll', async () => {
  home().alarm("intrusion");
  await wait(3000);
  // "Disarm" is tapped while no poll has shown the state after the pause. Polling begins again
  // only after the tap.
  updateAgent.stopPolling();
  simulator.faults.add({ refuse: 0 }, { on: "Disarm" });
  await tap("Disarm");
  simulator.faults.add({ drop: true }, { on: "getState", times: 99 });
  updateAgent.agentModel.set({ polling: true });
  void updateAgent.requestUpdate();
  // The limit of 50 seconds passes here, but each reply to a poll is lost. The message has to wait
  // until a poll shows that the alarm is still on.
  await wait(60_000);
  expect(dialogs()).toEqual([]);
  simulator.faults.clear();
  await wait(30_000);
  expect([word(), busy(), dialogs()]).toEqual([
    "Intrusion",
    [],
    [expect.stringMatching(/^No Connection/)],
  ]);
});

test('if the hub accepts "Disarm" but the alarm goes on, a message says so after 50 seconds, and closes with the next try', async () => {
  // The house isn't armed, as in most floods and fires.
  home().alarm("flood");
  await wait(3000);
  // Two times, because the test taps "Disarm" twice and neither attempt may end the alarm.
  simulator.faults.add({ refuse: 0 }, { on: "Disarm", times: 2 });
  await tap("Disarm");
  await wait(49_000);
  expect([word(), busy(), dialogs()]).toEqual(["Flood", ["Disarm"], []]);
  await wait(1000);
  expect([busy(), dialogs()]).toEqual([[], [expect.stringMatching(/^No Response/)]]);
  await tap("Disarm");
  // The new attempt closes the message about the old one at once and makes the button busy again.
  expect([busy(), dialogs()]).toEqual([["Disarm"], []]);
});

test.each([
  ["Disarm", "Disarm"],
  ["Dismiss", "StopSirens"],
])(
  'in a disarmed house, "%s" is done once the alarm begins anew, even if no poll came in between',
  async (label, on) => {
    home().alarm("fire");
    await wait(3000);
    simulator.faults.add({ refuse: 0 }, { on });
    await tap(label);
    await wait(3000);
    expect([word(), busy()]).toEqual(["Smoke", [label]]);
    // The kind of alarm stays the same, so the time is the only sign that this is a new one. The
    // old alarm must have ended in between, and in a disarmed house that is all the command had to
    // achieve.
    home().hub.state.AlarmStateTime = "2026-05-04T08:00:09Z";
    await wait(3000);
    expect([word(), busy()]).toEqual(["Smoke", []]);
    await wait(60_000);
    expect(dialogs()).toEqual([]);
  },
);

test('a "Disarm" that gets lost is told, even if the alarm began anew before the answer', async () => {
  home().alarm("fire");
  await wait(3000);
  // The failure arrives after eight seconds, when the second alarm has already begun. Unlike in
  // the test above, the new alarm mustn't count as success, as the request itself has failed.
  simulator.faults.add({ refuse: 0, status: 503, delay: 8000 }, { on: "Disarm" });
  await tap("Disarm");
  home().alarm("fire", "Kitchen smoke detector");
  await wait(8000);
  expect([busy(), dialogs()]).toEqual([[], [expect.stringMatching(/^No Connection/)]]);
});

test.each([
  ["that has ended an alarm keeps no button busy", true, []],
  ["is told if it didn't reach the extender", false, [expect.stringMatching(/^No Response/)]],
])(
  'while only an extender is armed, a "Disarm" without an answer %s',
  async (_what, isAlarm, told) => {
    const { panelState } = home().device("Garage");
    home().hub.cancel("repeaters");
    // Arms the extender alone, so that the hub's state says nothing about whether the command has
    // done its whole work.
    Object.assign(panelState ?? {}, { ArmType: 0, Partition: 1 });
    if (isAlarm) home().alarm("fire");
    await wait(6000);
    simulator.faults.add({ drop: true }, { on: "Disarm" });
    armingService.disarm();
    // Stops the extender from following the hub. The hub carries out the command, whose reply was
    // lost, but the extender stays armed.
    home().hub.cancel("repeaters");
    await wait(4000);
    // After an alarm no button is blocked, since the command has ended the alarm. Without one, the
    // three arm buttons stay blocked while the app waits for the extender.
    expect(blocked()).toHaveLength(isAlarm ? 0 : 3);
    await wait(50_000);
    expect(dialogs()).toEqual(told);
  },
);

test('after a pause, a "Disarm" without an answer doesn\'t keep the buttons busy once the house is disarmed and quiet', async () => {
  home().alarm("fire");
  await wait(3000);
  updateAgent.stopPolling();
  // The hub disarms although its reply is lost. The first poll after the pause then shows a quiet,
  // disarmed house, which has to free the buttons and settle the command.
  simulator.faults.add({ drop: true }, { on: "Disarm" });
  await tap("Disarm");
  updateAgent.agentModel.set({ polling: true });
  await updateAgent.requestUpdate();
  await wait(20);
  expect([word(), blocked()]).toEqual(["Disarmed", []]);
  await wait(60_000);
  expect(dialogs()).toEqual([]);
});

// `rest` is added to the 400 milliseconds of the tap on "Dismiss": 4.9 seconds are still within
// the five seconds of waiting, 5.4 aren't. The messages in `told` are expected one after the
// other, each opening when the one before is closed.
test.each<[string, act: () => unknown, rest: number, told: RegExp[]]>([
  ["for 5 seconds", () => {}, 4500, []],
  ["no longer than 5 seconds", () => {}, 5000, [/^Unread/, /^Password reminder/]],
  ["until it is disarmed", () => tap("Disarm"), 100, [/^Unread/, /^Password reminder/]],
  ["until the user leaves the screen", () => (location.hash = "#zwaves"), 10, [/^Unread/]],
  ["if a new alarm begins meanwhile", () => home().alarm("fire"), 20_000, []],
])(
  "if an alarm ends and the house is still armed, messages go on waiting %s",
  async (_what, act, rest, told) => {
    // Two days, because a reminder three days ahead wouldn't open in an armed house at all.
    vi.spyOn(userManager, "getPasswordExpirationDays").mockReturnValue(2);
    appState.set({ passwordPolicyAlreadyHandled: false });
    home().arm(1, true);
    await wait(6000);
    // Opened before the alarm and never closed by the user, so it has to come back afterwards, and
    // before the reminder.
    showMessage({ title: "Unread", message: "" });
    home().alarm("intrusion");
    await wait(3000);
    loginService.trigger("validateCredentialsCompleted");
    await tap("Dismiss");
    expect([word(), labels("button"), dialogs()]).toEqual(["Day Arm", ["Disarm"], []]);
    await act();
    await wait(rest);
    for (const text of told) {
      // The list has exactly one entry each time, so the second message mustn't open before the
      // first is closed.
      expect(dialogs()).toEqual([expect.stringMatching(text)]);
      popupManager.popupStack[0]?.close();
    }
    expect(dialogs()).toEqual([]);
  },
);

test("a password reminder that becomes due right after an alarm waits as long", async () => {
  vi.spyOn(userManager, "getPasswordExpirationDays").mockReturnValue(2);
  appState.set({ passwordPolicyAlreadyHandled: false });
  home().arm(1, true);
  await wait(6000);
  home().alarm("intrusion");
  await wait(3000);
  await tap("Dismiss");
  // The reminder becomes due after the alarm has ended, so it wasn't among the messages that were
  // held back. It still has to keep to the same five seconds.
  loginService.trigger("validateCredentialsCompleted");
  expect([word(), dialogs()]).toEqual(["Day Arm", []]);
  await wait(5000);
  expect(dialogs()).toEqual([expect.stringMatching(/^Password reminder/)]);
});

test("if the hub and its extender are lost in an alarm, new messages are told until one of them is back", async () => {
  // Delivers a message as if the app were open in front of the user, and returns the popups that
  // are open afterwards.
  const receive = async (body: string) => {
    const inFront = { foreground: true, wasTapped: false, arrivedAt: Date.now() };
    const eventCode = codes.pushedEvents.NotificationSmsMessageEvent;
    await pushHandler.fcmOnNotification({ ...inFront, panelId: 1001, eventCode, body });
    return dialogs();
  };
  home().alarm("intrusion");
  await wait(3000);
  expect(await receive("Somebody rang")).toEqual([]);
  home().setOnline(false);
  // Both have to be lost: with either of them online the app still hears of the alarm and holds
  // messages back.
  home().setRepeaterOnline("Garage", false);
  await wait(3000);
  // Losing the connection doesn't release the message that came before. Only messages that arrive
  // from now on are told.
  expect(dialogs()).toEqual([]);
  expect(await receive("The police are there")).toEqual([expect.stringContaining("police")]);
  // It stays until it is read, even if the user puts the phone away.
  await sleep(60_000, () => updateAgent.forgetUpdateTime());
  expect(dialogs()).toContainEqual(expect.stringContaining("police"));
  for (const popup of popupManager.popupStack) popup.close();
  home().setRepeaterOnline("Garage", true);
  await wait(9000);
  // With the extender back, the alarm has its buttons again, and the next message has to wait as
  // before.
  expect(labels("button")).toContain("Disarm");
  expect(await receive("Call me")).toEqual([]);
});

test.each<[string, Fault, told: RegExp]>([
  ['a refused "Disarm" is told', { refuse: 4 }, /^No Response/],
  ['a "Disarm" that fails at the server is told', { refuse: 4, status: 502 }, /\(502\)/],
])("if an alarm begins before the answer, %s", async (_what, fault, told) => {
  home().arm(1, true);
  await wait(6000);
  // The delay puts the start of the alarm between the tap and its answer. The answer concerns
  // "Disarm", which the user still needs in the alarm, so it is told at once.
  simulator.faults.add({ ...fault, delay: 4000 }, { on: "Disarm" });
  await tap("Disarm");
  home().alarm("intrusion");
  await wait(4000);
  expect([word(), busy(), dialogs()]).toEqual(["Intrusion", [], [expect.stringMatching(told)]]);
});

// If the user's own next tap has disarmed the house, the old refusal is of no use any more. If the
// house was disarmed otherwise, the user still has to learn of it.
test.each([
  ["after the alarm", () => home().disarm(), 1],
  ["no more if the next tap has disarmed the house", () => tap("Disarm"), 0],
])('a "Day Arm" that is refused in an alarm is told %s', async (_when, end, told) => {
  simulator.faults.add({ refuse: 4, delay: 4000 }, { on: "Arm" });
  await tap("Day Arm");
  home().alarm("intrusion");
  await wait(3000);
  await tap("Call");
  // The refusal arrives four seconds after the first tap, and this line ends 4.8 seconds after it.
  // So the answer is there, and it is held back in spite of the tap on "Call".
  await wait(1000);
  expect([word(), dialogs()]).toEqual(["Intrusion", []]);
  // Messages about later taps are told at once.
  const answer = showMessage({ title: "Answer", message: "" });
  expect(answer.isOnShow).toBe(true);
  answer.close();
  await end();
  await wait(3000);
  expect([word(), dialogs().length]).toEqual(["Disarmed", told]);
});

test.each([
  ["Disarm", () => armingService.disarm()],
  ["Arm", () => armingService.dayArm()],
])(
  'if the user taps "%s" again before the answer, the refusal of the first tap isn\'t told',
  async (on, act) => {
    if (on === "Disarm") home().arm(1, true);
    await wait(6000);
    // Only the first request is refused, eight seconds late. The second is sent after four seconds
    // and answered normally, so the old refusal arrives when a newer command has already done the
    // work.
    simulator.faults.add({ refuse: 4, delay: 8000 }, { on });
    act();
    await wait(4000);
    act();
    await wait(8000);
    expect([word(), dialogs()]).toEqual([on === "Disarm" ? "Disarmed" : "Day Arm", []]);
  },
);

// `delay` holds back the answer to the first "Disarm". In the last row it takes five seconds,
// while the second tap comes after 3.4, so the app learns of the command's number only after it
// has been replaced.
test.each([
  ["is told even if an alarm has begun", 0, () => home().alarm("intrusion"), "Intrusion", 1],
  ["is told if that is known before the answer", 9000, () => home().alarm("fire"), "Smoke", 1],
  ["isn't told if the next tap has disarmed the house", 0, () => tap("Disarm"), "Disarmed", 0],
  ["isn't told if it was accepted after the next tap", 5000, () => tap("Disarm"), "Disarmed", 0],
])(
  'that the hub couldn\'t carry out an accepted "Disarm" %s',
  async (_what, delay, act, state, told) => {
    home().arm(1, true);
    await wait(6000);
    const edit = (reply: object) => ({ ...reply, Value: 77 });
    simulator.faults.add({ refuse: 0, delay, edit }, { on: "Disarm" });
    await tap("Disarm");
    await wait(3000);
    await act();
    await wait(3000);
    home().hub.messages.push({ commandId: 77, commandCode: "4" });
    await wait(3000);
    expect([word(), busy(), dialogs().length]).toEqual([state, [], told]);
    // Closes a message that was told: once the house is disarmed, a report that "Disarm" failed
    // would be wrong.
    home().disarm();
    await wait(3000);
    expect(dialogs()).toEqual([]);
  },
);

test("a push message that waits for the end of an alarm is told after a hub switch, with its hub's name", async () => {
  // Allows push messages of a house other than the one on the screen; the message is told after
  // the change of house.
  dataModel.setGeneralData({ isBLReadyForPushNotificationFromAnotherHub: true });
  home().alarm("intrusion");
  await wait(3000);
  await tap("Call");
  const inFront = { foreground: true, wasTapped: false, arrivedAt: Date.now() };
  const eventCode = codes.pushedEvents.NotificationSmsMessageEvent;
  void pushHandler.fcmOnNotification({ ...inFront, panelId: 1001, eventCode, body: "Call me" });
  await wait(3000);
  expect(dialogs()).toEqual([]);
  // Here there is no router that could show the next house.
  vi.spyOn(appState, "switchHub").mockReturnValueOnce();
  hubsService.changeHub(1002, "Cottage");
  await wait(3000);
  expect(dialogs()).toContainEqual(expect.stringMatching(/^Notification from 'Home' 'Call me'/));
});

test('in an armed house, "Disarm" goes on if the alarm only begins anew', async () => {
  home().arm(1, true);
  home().alarm("intrusion");
  await wait(3000);
  simulator.faults.add({ refuse: 0 }, { on: "Disarm" });
  await tap("Disarm");
  // The same sign of a new alarm ends the command in a disarmed house. Here the house is still
  // armed, so "Disarm" hasn't reached its goal and the button stays busy.
  home().hub.state.AlarmStateTime = "2026-05-04T08:00:09Z";
  await wait(6000);
  expect([word(), busy()]).toEqual(["Intrusion", ["Disarm"]]);
});

test('the message that "Disarm" was refused doesn\'t come back after an alarm that the next "Disarm" has ended', async () => {
  home().arm(1, true);
  await wait(6000);
  simulator.faults.add({ refuse: codes.errors.PanelNotConnected }, { on: "Disarm" });
  await tap("Disarm");
  expect(dialogs()).toHaveLength(1);
  // The alarm takes the message off the screen. It mustn't wait for the end of the alarm, because
  // the next "Disarm" settles the matter.
  home().alarm("intrusion");
  await wait(4000);
  await tap("Disarm");
  await wait(4000);
  expect([word(), dialogs()]).toEqual(["Disarmed", []]);
});

test('the message that "Disarm" has failed stays open until the extender is disarmed, too', async () => {
  home().arm(1, true);
  await wait(6000);
  simulator.faults.add({ refuse: 0 }, { on: "Disarm" });
  await tap("Disarm");
  await wait(50_000);
  home().disarm();
  // The extender doesn't follow the hub.
  home().hub.cancel("repeaters");
  // The hub is disarmed, the extender isn't. The word only says "Disarming..." for a limited time,
  // but the message has to outlast that change, since part of the house is still armed.
  for (const [duration, expected] of [
    [3000, "Disarming..."],
    [20_000, "Disarmed"],
  ] as const) {
    await wait(duration);
    expect([word(), dialogs()]).toEqual([expected, [expect.stringMatching(/^No Response/)]]);
  }
  // Disarms the extender as well. Only now is the whole house disarmed, and the next poll closes
  // the message.
  Object.assign(home().device("Garage").panelState ?? {}, { ArmType: 3, Partition: 0 });
  await wait(3000);
  expect(dialogs()).toEqual([]);
});

test('if "Disarm" got lost in an alarm before the phone slept, no message comes once the alarm is over', async () => {
  home().alarm("intrusion");
  await wait(3000);
  lose("Disarm");
  await tap("Disarm");
  await sleep(600_000);
  // After ten minutes the limit is long past, so the button is free. No message covers the alarm,
  // and it is dropped when the second "Disarm" succeeds.
  expect([word(), busy(), dialogs()]).toEqual(["Intrusion", [], []]);
  vi.stubGlobal("fetch", simulator.fetch);
  await tap("Disarm");
  await wait(3000);
  expect([word(), dialogs()]).toEqual(["Disarmed", []]);
});

test("a computer that wakes up says nothing about arming before a poll has shown the house", async () => {
  simulator.faults.add({ refuse: 0 }, { on: "Arm" });
  await tap("Day Arm");
  simulator.faults.add({ drop: true }, { on: "getState", times: 99 });
  // Unlike `sleep`, this leaves polling on, as on a computer that wakes up without telling the
  // app. The limit of 50 seconds is exceeded at once, but the replies to polls are still lost.
  vi.setSystemTime(Date.now() + 600_000);
  await wait(60_000);
  expect(dialogs()).toEqual([]);
  // By the time a poll gets through the house is armed, so a message about a failure would have
  // been wrong.
  home().arm(1, true);
  simulator.faults.clear();
  await wait(20_000);
  expect([word(), dialogs()]).toEqual(["Day Arm", []]);
});

test('until the first poll after a pause, "Disarm" takes the place of the countdown', async () => {
  await tap("Arm Away");
  expect(labels("button")).not.toContain("Disarm");
  // Without polls the app can't know whether the countdown still runs. It offers "Disarm" instead,
  // which is useful in either case.
  updateAgent.stopPolling();
  await wait(20);
  expect(labels("button")).toEqual(["Disarm"]);
  updateAgent.agentModel.set({ polling: true });
  await updateAgent.requestUpdate();
  await wait(20);
  expect(count()).toBe("30");
});

test('if "Arm Away" gets no answer but polls do, the message is "Arming Failed", not "No Connection"', async () => {
  lose("Arm");
  await tap("Arm Away");
  await wait(50_000);
  // The polls were answered all the time, so the connection isn't to blame. At 50.4 seconds they
  // still show a disarmed house, and that decides the wording.
  expect([word(), dialogs()]).toEqual(["Disarmed", ["Arming Failed Try again OK"]]);
});

test('if the connection breaks before the answer to "Day Arm", the app doesn\'t say that arming has failed', async () => {
  vi.stubGlobal("fetch", async (url: string, init: RequestInit) => {
    if (!String(init.body).includes('"Arm"')) return simulator.fetch(url, init);
    // A poll still returns the old state before the hub gets the command.
    await new Promise((resolve) => setTimeout(resolve, 4000));
    // The hub does get the command, and only the reply is lost. The polls therefore show "Day Arm"
    // later, which rules out a message that arming failed.
    await simulator.fetch(url, init);
    throw new TypeError("Failed to fetch");
  });
  await tap("Day Arm");
  await wait(10_000);
  expect([word(), dialogs()]).toEqual(["Day Arm", [expect.stringMatching(/^No Connection/)]]);
});

// Both requests get no answer at all. The button is still busy after 40.4 seconds and free after
// 50.4; after that only "Disarm" has a message, while "Dismiss" just becomes available again.
test.each([
  ["Disarm", "Disarm", [expect.stringMatching(/^No Response/)]],
  ["Dismiss", "StopSirens", []],
])('in an alarm, no popup opens while "%s" waits for an answer', async (label, method, told) => {
  home().alarm("flood");
  await wait(3000);
  lose(method);
  await tap(label);
  await wait(40_000);
  expect([word(), busy(), dialogs()]).toEqual(["Flood", [label], []]);
  await wait(10_000);
  expect([word(), busy(), dialogs()]).toEqual(["Flood", [], told]);
});

test('"Disarm" can be tapped again while its request has no answer, also in an alarm', async () => {
  home().arm(1, true);
  await wait(3000);
  lose("Disarm");
  await tap("Disarm");
  await tap("Disarm");
  // Unlike an arm button, "Disarm" is busy but not blocked, so that the user can try again at any
  // time.
  expect([word(), busy(), blocked(), dialogs()]).toEqual(["Day Arm", ["Disarm"], [], []]);
  home().alarm("intrusion");
  await wait(3000);
  expect(dialogs()).toEqual([]);
  vi.stubGlobal("fetch", simulator.fetch);
  await tap("Disarm");
  await wait(3000);
  // One request, although "Disarm" was tapped three times: the first two were lost before they
  // reached the simulator.
  expect([word(), simulator.sent("Disarm").length, dialogs()]).toEqual(["Disarmed", 1, []]);
});

test('when the house gets armed, the new "Disarm" button is marked to ignore taps meant for "Day Arm"', async () => {
  // At the start no button has taken the place of another, so the mark must be missing. It appears
  // only once a change of state puts "Disarm" there.
  expect([word(), screen.find(".is-replacing")]).toEqual(["Disarmed", null]);
  home().arm(1, true);
  await wait(6000);
  expect(screen.find(".is-replacing")?.textContent?.trim()).toBe("Disarm");
});

test('if the hub accepts "Day Arm" but doesn\'t arm within 50 seconds, a message says so', async () => {
  simulator.faults.add({ refuse: 0 }, { on: "Arm" });
  await tap("Day Arm");
  await wait(49_000);
  const all = ["Day Arm", "Arm Away", "Night Arm"];
  // After 49.4 seconds the tapped button is busy and all three are blocked, so that no second arm
  // command can get in the way of the first.
  expect([word(), busy(), blocked(), dialogs()]).toEqual(["Disarmed", ["Day Arm"], all, []]);
  await wait(1000);
  expect([word(), busy(), blocked()]).toEqual(["Disarmed", [], []]);
  expect(dialogs()).toEqual(["Arming Failed Try again OK"]);
});

test.each([
  ["after", 0],
  ["before", 4000],
])(
  'only one message opens if a poll reports the failure of "Day Arm" %s the answer to the request',
  async (_when, delay) => {
    vi.stubGlobal("fetch", async (url: string, init: RequestInit) => {
      if (!String(init.body).includes('"Arm"')) return simulator.fetch(url, init);
      await new Promise((resolve) => setTimeout(resolve, delay));
      // Answers in place of the simulator, so the house never arms. 77 is the number that the
      // hub's messages below refer to.
      return new Response(JSON.stringify({ Response: 0, Value: 77 }));
    });
    await tap("Day Arm");
    expect([busy(), dialogs()]).toEqual([["Day Arm"], []]);
    // This report belongs to the same command but doesn't settle it: the button stays busy and no
    // message opens. The report with code "4" is the one that ends the waiting.
    home().hub.messages.push({ commandId: 77, commandCode: "0" });
    await wait(3000);
    expect([busy(), dialogs()]).toEqual([["Day Arm"], []]);
    home().hub.messages.push({ commandId: 77, commandCode: "4" });
    await wait(6000);
    expect(dialogs()).toEqual([expect.stringMatching(/^No Response/)]);
    await tap("Close");
    // Goes past the limit of 50 seconds. A failure that has been told once mustn't be reported
    // again when the limit ends.
    await wait(60_000);
    expect(dialogs()).toEqual([]);
  },
);

test("if the PIN prompt closes without the PIN, the countdown goes on", async () => {
  pincodeService.setProtectionLevel("disarm");
  await tap("Arm Away");
  // The service asks for the PIN before it sends anything. Closing the prompt has to leave the
  // countdown as it was, and no "Disarm" request may exist afterwards.
  armingService.disarm();
  expect(pincodeService.pincodePopupIsBeingShown()).toBe(true);
  blockingLayerPopupManager.closePincodePopup();
  await wait(10_000);
  expect([word(), count(), simulator.sent("Disarm")]).toEqual(["Arming...", "20", []]);
  // The protection level lives in a shared service, so it is set back for the tests that follow.
  pincodeService.setProtectionLevel("application");
});

test("when the app returns from the background, the user can disarm before the first poll", async () => {
  home().arm(1, true);
  await wait(6000);
  updateAgent.stopPolling();
  await wait(20);
  // No word, because the state from before the pause may be out of date. "Disarm" is offered all
  // the same, since it does no harm in a disarmed house.
  expect(word()).toBeUndefined();
  await tap("Disarm");
  expect(simulator.sent("Disarm")).toHaveLength(1);
  updateAgent.agentModel.set({ polling: true });
  await updateAgent.requestUpdate();
  await wait(6000);
  expect([word(), dialogs()]).toEqual(["Disarmed", []]);
});

test("a screen reader hears of each command that it is under way, until the hub has reported", async () => {
  const heard = () => labels("[role=status] > p");
  home().alarm("flood");
  await wait(3000);
  // Each command is accepted, but the house doesn't change, so the announcements stay until the
  // test changes the house itself.
  for (const on of ["StopSirens", "Disarm", "Arm"]) simulator.faults.add({ refuse: 0 }, { on });
  expect(heard()).toEqual([]);
  await tap("Dismiss");
  expect(heard()).toEqual(["Loading"]);
  await tap("Disarm");
  // One text per command: the second is added while the first is still under way.
  expect(heard()).toEqual(["Loading", "Loading"]);
  home().disarm();
  await wait(3000);
  expect([word(), heard()]).toEqual(["Disarmed", []]);
  await tap("Day Arm");
  expect(heard()).toEqual(["Loading"]);
});

test('"Dismiss" stops the sirens, whether or not there is an alarm', async () => {
  home().alarm("intrusion", "Kitchen window");
  await wait(3000);
  expect(screen.find(".arm-state")?.textContent).toMatch(
    /Intrusion\s+Kitchen window\s+05\/04\/2026 - 08:\d\d AM/,
  );
  await tap("Dismiss");
  expect([word(), simulator.sent("StopSirens").length]).toEqual(["Disarmed", 1]);
  // This state offers "Dismiss" although the word stays "Disarmed". The tap then uses another
  // request than in an alarm, with `isStart: false` to stop the sirens.
  Object.assign(home().hub.state, { AlarmState: 254 });
  await wait(3000);
  await tap("Dismiss");
  expect([word(), simulator.sent("Panels/StartStopSirens")]).toMatchObject([
    "Disarmed",
    [{ username: accounts.demo.email, isStart: false }],
  ]);
});

test("the home screen still shows an alarm when the hub goes offline, until the alarm is over", async () => {
  const said = () => screen.find(".arm-state [role]")?.textContent?.replace(/\s+/g, " ").trim();
  home().alarm("intrusion", "Kitchen window");
  home().setOnline(false);
  // The extender has to go offline too, as the app could still reach the house through it.
  home().setRepeaterOnline("Garage", false);
  await wait(3000);
  expect(said()).toMatch(
    /^Intrusion Kitchen window .+ [AP]M Fast response Can't connect to your hub$/,
  );
  // "Disarm" and "Dismiss" are missing because no command can reach the house. What is left works
  // without the hub.
  expect(labels("button")).toEqual(["Fast response", "Call"]);
  home().disarm();
  await wait(9000);
  expect(said()).toMatch(/^Can't connect to your hub Check the hub/);
});

test("a reply without changes can also say that the hub was lost or is back", async () => {
  home().arm(1, true);
  await wait(6000);
  // Only the reply is changed, not the house: its state section contains this one field and
  // nothing else. The app has to take the field over and keep everything else it knew, such as the
  // day mode.
  const tell = (IsPanelOffline: boolean) =>
    simulator.faults.add(
      { edit: (reply) => ({ ...reply, panelState: { IsPanelOffline } }) },
      { on: "getState" },
    );
  tell(true);
  await wait(3000);
  expect([word(), labels("button")]).toEqual(["Can't connect to your hub", ["Disarm"]]);
  tell(false);
  await wait(9000);
  expect([word(), labels("button")]).toEqual(["Day Arm", ["Disarm"]]);
});

test.each([
  ["an armed house stays armed", () => home().arm(1, true), "Day Arm"],
  ["a fire alarm goes on", () => home().alarm("fire"), "Smoke"],
])("%s if a reply without changes is filled with defaults", async (_what, begin, state) => {
  begin();
  await wait(6000);
  // A copy, because the state object of the simulated hub can change during the test.
  const before = { ...home().hub.state };
  // Looks like a disarmed house without an alarm. Taking it over would make an armed house or a
  // fire disappear from the screen although nothing has changed.
  const defaults = { ...before, ArmType: 3, AlarmState: 0 };
  simulator.faults.add(
    { edit: (reply) => ({ ...reply, panelState: defaults, systemState: defaults }) },
    { on: "getState" },
  );
  await wait(3000);
  // The next change comes without these sections.
  home().change("Living room", { temperatureLevel: 10 });
  await wait(3000);
  // Also compares the stored state, so that a default that isn't visible in the word would be
  // noticed.
  expect([word(), hubState.attributes]).toMatchObject([state, before]);
});

test("an alarm is shown even if the server only sends what has changed of the hub's own state", async () => {
  // Cuts the reply down to the two alarm fields and removes the other section. The app has to add
  // them to what it already knows, and must not wait for a complete state.
  const edit = ({ panelState, ...reply }: PollingReply) => {
    const { AlarmState, AlarmStateTime } = panelState ?? {};
    return { ...reply, systemState: null, panelState: { AlarmState, AlarmStateTime } };
  };
  home().alarm("intrusion");
  simulator.faults.add({ edit }, { on: "getState" });
  await wait(3000);
  expect([word(), labels("button")]).toEqual(["Intrusion", ["Call", "Disarm", "Dismiss"]]);
});

test("the home screen shows offline extenders, the service mode, and the temperature until its detector or extender is lost", async () => {
  const text = (selector: string) =>
    screen.find(selector)?.textContent?.replace(/\s+/g, " ").trim();
  const { hub } = home();
  expect([text(".temperature"), text(".repeaters"), text(".banner")]).toEqual([
    "Temperature21º",
    undefined,
    undefined,
  ]);
  expect(screen.find(".status-temp-ok")).not.toBeNull();

  home().change("Living room", { temperatureLevel: 10 });
  // With this unit the screen converts the value: 10 degrees Celsius become 10 × 9 / 5 + 32 = 50.
  hub.settings = { ...hub.settings, TemperatureUnit: 1 };
  hub.serviceMode = { isServiceMode: true, serviceModeEndTime: null };
  // A name with markup has to appear literally on the screen. If it were inserted as HTML, the
  // tags would be missing from the text that is compared below.
  home().change("Garage", { Name: "<i>Garage</i>" });
  home().setRepeaterOnline("<i>Garage</i>", false);
  await wait(3000);
  expect([text(".temperature"), text(".repeaters"), text(".banner")]).toEqual([
    "Temperature50º",
    "<i>Garage</i>",
    "Service mode",
  ]);
  expect(screen.find(".status-temp-cold")).not.toBeNull();

  const { PanelId } = home().device("<i>Garage</i>").panelState ?? {};
  // The detector is lost in two ways: first by a fault of its own, then without a fault but
  // belonging to the extender that went offline above. In both cases the old value must disappear.
  for (const loss of [{ hasSupervisionFault: true }, { hasSupervisionFault: false, PanelId }]) {
    home().change("Living room", loss);
    await wait(3000);
    expect(text(".temperature")).toBe("Temperature");
  }
});

test('"Fast response" calls a security guard only after "Confirm", and is offered only for an intrusion', async () => {
  home().alarm("intrusion", "Kitchen window");
  await wait(3000);
  await tap("Fast response");
  expect(simulator.sent("Panels/FastResponse")).toEqual([]);
  await tap("Confirm");
  // At this moment the request has been sent but the guard isn't confirmed, so the button is busy.
  // The text about the requested unit comes with the rest of the three seconds.
  await wait(500);
  expect([simulator.sent("Panels/FastResponse"), busy()]).toMatchObject([
    [{ panelId: 1001 }],
    ["Fast response"],
  ]);
  await wait(2500);
  expect(screen.el.textContent).toContain("Fast response unit requested");
  home().alarm("fire");
  await wait(3000);
  expect(screen.find(".fast-response")).toBeNull();
});

describe("on the home screen", () => {
  const toArm = "Day Arm, Arm Away, Night Arm";
  const toAnswer = "Call, Disarm, Dismiss";
  const arm = (partition: number) => () => home().arm(partition, true);
  const disarm = () => home().disarm();
  const alarm = (kind: AlarmKind) => () => home().alarm(kind);
  const setOnline = (isOnline: boolean) => () => home().setOnline(isOnline);
  const spoil = (fault: Fault, on: string) => () => simulator.faults.add(fault, { on });
  const loseServer = () => simulator.faults.add({ status: 502 }, { on: "getState", times: 99 });
  // Returns a step. The value has to be a string, as the hub sends it, and the whole list is
  // replaced at once.
  const setExitDelay = (seconds: number) => () => {
    home().hub.configurations = [
      { type: 0, value: true },
      { type: 1, value: String(seconds) },
    ];
  };
  const untilPoll = 3000;

  // A string taps the button of that name, a number waits so many milliseconds, and a function
  // changes the house, plans a fault or calls the service.
  type Step = string | number | (() => unknown);

  // `controls` lists the buttons in their order on the screen; an empty text means that none is
  // shown, as during a countdown. A row without `count` expects no countdown.
  test.each<[string, steps: Step[], word: string, controls: string, count?: string]>([
    [
      'the countdown of "Arm Away" ends if somebody disarms the house by keypad',
      ["Arm Away", 5000, disarm, untilPoll],
      "Disarmed",
      toArm,
    ],
    [
      'the countdown of "Arm Away" ends if somebody arms the house in night mode by keypad',
      ["Arm Away", 5000, disarm, arm(2), 6000],
      "Night Arm",
      "Disarm",
    ],
    [
      'the countdown of "Arm Away" ends when an alarm begins',
      ["Arm Away", alarm("fire"), untilPoll],
      "Smoke",
      toAnswer,
    ],
    [
      'after an alarm during the countdown, "Disarm" is shown instead of the countdown',
      ["Arm Away", alarm("fire"), untilPoll, "Dismiss", untilPoll],
      "Arming...",
      "Disarm",
    ],
    [
      "a second alarm replaces the first",
      [alarm("fire"), untilPoll, alarm("intrusion"), untilPoll],
      "Intrusion",
      toAnswer,
    ],
    [
      '"Disarm" replaces the countdown when the hub goes offline',
      ["Arm Away", setOnline(false), untilPoll],
      "Arming...",
      "Disarm",
    ],
    [
      "the countdown is shown again when the hub is back online",
      ["Arm Away", setOnline(false), untilPoll, setOnline(true), 8000],
      "Arming...",
      "",
      "19",
    ],
    [
      'if the hub goes offline right after "Night Arm", the state is "Can\'t connect to your hub"',
      [spoil({ delay: 4000 }, "Arm"), "Night Arm", setOnline(false), 60_000],
      "Can't connect to your hub",
      "Disarm",
    ],
    [
      "the countdown runs to 0 while polls fail",
      ["Arm Away", loseServer, 40_000],
      "Arming...",
      "",
      "0",
    ],
    [
      '"Disarm" in the last second of the countdown still disarms the house',
      ["Arm Away", 29_000, spoil({ delay: 3000 }, "Disarm"), () => armingService.disarm(), 4000],
      "Disarmed",
      toArm,
    ],
    [
      "without an exit delay, the house is armed at once",
      [setExitDelay(0), untilPoll, "Arm Away", untilPoll],
      "Armed Away",
      "Disarm",
    ],
    [
      "an exit delay can last 255 seconds",
      [setExitDelay(255), untilPoll, "Arm Away", untilPoll],
      "Arming...",
      "",
      "252",
    ],
    [
      'if the reply to "Arm Away" is lost, the countdown still shows the time that is left',
      [setExitDelay(255), untilPoll, spoil({ drop: true }, "Arm"), "Arm Away", 59_600],
      "Arming...",
      "",
      "195",
    ],
  ])("%s", async (_title, steps, expected, controls, seconds) => {
    for (const step of steps) {
      // Not awaited, unlike the steps of the refused "Night Arm" above. The row with a slow
      // "Disarm" needs the next wait to move the clock, and awaiting the call first would block
      // it.
      if (typeof step === "function") step();
      else await (typeof step === "string" ? tap(step) : wait(step));
    }
    const labels = Array.from(screen.el.querySelectorAll(".arm-control"), (el) => el.textContent);
    // The expected seconds include the 400 milliseconds of each tap. For the hub that returns
    // after being offline, 0.4 + 3 + 8 = 11.4 seconds have passed, so 18.6 of 30 are left, shown
    // as 19. In the last row exactly 60 of 255 seconds are over, which leaves 195.
    expect([word(), labels.join(", "), count(), dialogs()]).toEqual([
      expected,
      controls,
      seconds,
      [],
    ]);
  });
});

describe("on the first visit to the home screen", () => {
  const announced = /^Tag Access Code/;
  const expires = /^Password reminder Your password will expire in 7 days/;
  const hasDefaultPin = /^PIN CODE The default PIN is \d{4}\./;

  const changeCode = () => {
    // The name is in capitals although the session has it otherwise. The tag still has to be
    // recognised as the user's own.
    loginRecord.set({ dataUserName: accounts.demo.email.toUpperCase() });
    home().hub.configurations = [{ type: 3, value: "123456" }];
  };
  const setExpiration = (days: number) => {
    // Marks the reminder as not handled yet, since an earlier test may have used it up in the
    // shared state.
    appState.set({ passwordPolicyAlreadyHandled: false });
    vi.spyOn(userManager, "getPasswordExpirationDays").mockReturnValue(days);
  };

  test.each<[string, () => unknown, RegExp[]]>([
    ["no message opens if no code has changed and no password expires", () => {}, []],
    ["a new access code of the user's own tag is announced", changeCode, [announced]],
    [
      "an access code that this phone has changed isn't announced",
      () => {
        changeCode();
        userStorage.setIgnoreTagAccessCodePopupOnSameClient(true);
      },
      [],
    ],
    [
      "a new access code isn't announced if the user's stored data can't be read",
      () => {
        changeCode();
        const [member] = home().hub.members;
        const entry = { appLicationId: runtimeService.getApplicationType(), isPanelLevel: true };
        // The text breaks off in the middle, so it can't be parsed. The app then doesn't know the
        // last code and mustn't claim that it has changed.
        if (member) member.storages = [{ ...entry, value: '{"lastAccessCodeLength":' }];
      },
      [],
    ],
    [
      "the user is reminded of a password that expires in 7 days",
      () => setExpiration(7),
      [expires],
    ],
    ["the user isn't reminded of a password that expires in 8 days", () => setExpiration(8), []],
    [
      "the default PIN is announced if the account has no PIN",
      () => {
        simulator.account(accounts.demo.email).storages = [];
        // The PIN has to be missing in both places, the stored data of the account and the memory
        // of the service. The service is shared and would still know it from an earlier test.
        Object.assign(pincodeService, { storedPincode: undefined });
      },
      [hasDefaultPin],
    ],
  ])("%s", async (_title, prepare, messages) => {
    prepare();
    await wait(3000);
    // The second round expects nothing: each message is told once, even though the screen is shown
    // again.
    for (const expected of [messages, []]) {
      screen.triggerMethod("show");
      expect(dialogs()).toEqual(expected.map((message) => expect.stringMatching(message)));
      if (expected.length) await tap(expected[0] === expires ? "Cancel" : "OK");
      // The digest of the new PIN is calculated in real time.
      await vi.waitFor(() => expect(pincodeService.storedPincode).toBeDefined());
    }
  });
});

test("the password reminder opens above the tutorial, which doesn't come back after a logout", async () => {
  popupManager.setDashboardTutorialShown(true, false);
  // The tutorial of the settings is marked as well, so that the end of the test can show that a
  // logout clears both marks.
  setSettingsDashboardTutorialShown(true);
  appState.set({ passwordPolicyAlreadyHandled: false });
  vi.spyOn(userManager, "getPasswordExpirationDays").mockReturnValue(7);
  screen.triggerMethod("show");
  await wait(200);
  const names = () => popupManager.popupStack.map(({ name }) => name);
  expect(names()).toEqual(["dashboardTutorial", "changePassword"]);
  popupManager.leaveTop();
  expect(names()).toEqual(["dashboardTutorial"]);
  // The tutorial's view is loaded later than its entry in the stack. Waiting for it means that the
  // logout meets a tutorial that is really open.
  await vi.waitFor(() => expect(popupManager.popupStack[0]?.view).toBeDefined());
  sessionState.logout();
  expect(popupManager.isDashboardTutorialShown().showTutorial).toBeFalsy();
  expect(isSettingsDashboardTutorialShown()).toBe(false);
});

test("a new access code of the user's own tag is also announced at the return to the app", async () => {
  loginRecord.set({ dataUserName: accounts.demo.email });
  home().hub.configurations = [{ type: 3, value: "123456" }];
  expect(await comeBack()).toEqual([expect.stringMatching(/^Tag Access Code/)]);
  await tap("OK");
  expect(await comeBack()).toEqual([]);
});

describe("the home screen shows what the last poll returned", () => {
  // The position in the list is the number of the partition.
  const words = ["Armed Away", "Day Arm", "Night Arm"];
  // The order of the questions is the order of importance on the screen: an alarm comes before a
  // lost hub, and that before the arm state. Two words for alarms are enough, as the steps below
  // only start intrusions and fires.
  const expectedWord = (state: SystemState) => {
    if (state.AlarmState) return state.AlarmState === 1 ? "Intrusion" : "Smoke";
    if (state.IsPanelOffline) return "Can't connect to your hub";
    if (state.ArmType === 3) return "Disarmed";
    return state.ArmDelayedState ? "Arming..." : words[state.Partition];
  };

  test.each([1, 2, 3])("after random lost and late answers (seed %i)", async (seed) => {
    let random = seed * 7919;
    const below = (limit: number) => {
      // A simple generator that gives the same sequence for the same seed, so a failure can be
      // repeated. The product stays far below the largest exact integer of a number. A seed of 0
      // would only give zeros. With seed 1 the first state is 382,258,049, which makes the first
      // delay below 18,049 milliseconds.
      random = (random * 48_271) % 2_147_483_647;
      return random % limit;
    };
    const pick = <T>(items: readonly T[]) => items[below(items.length)] as T;
    const troubles: Fault[] = [
      { delay: below(20_000) },
      { drop: true },
      { garble: true },
      { status: 502 },
      { refuse: 1 },
    ];
    // Without the repeater, whose state would change later than the hub's.
    home().remove("Garage");
    // Holds the words for the last two polls that got through, the newest first.
    let told = [expectedWord(home().hub.state)];
    vi.stubGlobal("fetch", async (url: string, init: RequestInit) => {
      // `below(3)` is 0 in about one of three cases, and only then is there a fault.
      const fault = below(3) ? undefined : pick(troubles);
      if (fault) simulator.faults.add(fault);
      const answer = simulator.fetch(url, init);
      // Read before the answer is awaited. The house may change while a reply is delayed, and the
      // screen can only show what the hub had when it was asked.
      const state = expectedWord(home().hub.state);
      const response = await answer;
      // A delayed reply is late but correct, so it counts. After the other faults the app has
      // learned nothing new.
      const isGood = !fault || "delay" in fault;
      if (url.endsWith("getState") && isGood) told = [state, ...told.slice(0, 1)];
      return response;
    });

    for (let step = 0; step < 300; step++) {
      // The list is built anew for each step, so only arm buttons that are on the screen at that
      // moment can be chosen.
      pick([
        () => home().arm(below(3), true),
        () => home().disarm(),
        () => home().alarm(pick(["intrusion", "fire"]), "Kitchen window"),
        () => home().setOnline(below(4) > 0),
        ...[...document.querySelectorAll<HTMLElement>(".arm-control")].map(
          (el) => () => el.click(),
        ),
        () => document.querySelector<HTMLElement>(".dialog button:last-child")?.click(),
      ])();
      await wait(below(4000));
      await wait(20);
      // Allows the poll before the last as well, since a reply can be recorded here shortly before
      // the screen has taken it over.
      expect(told).toContain(word());
    }
    vi.stubGlobal("fetch", simulator.fetch);
    home().setOnline(true);
    // Longer than the longest delay, below 20 seconds, and the limit of 50 seconds for a command
    // together. Nothing that was begun above can still be open when the final state is compared.
    await wait(80_000);
    expect(word()).toBe(expectedWord(home().hub.state));
    expect(popupManager.isPopupOpen("spinner")).toBe(false);
  });
});
