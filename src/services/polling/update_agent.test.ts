/*
 * Runs the shared polling agent against a fake server and a fake clock. A test queues replies in
 * `answers`, hands a first reply to `initPolling` and then moves the clock. Request bodies collect
 * in `sent`, while the agent's events, the calls of two connected steps and the record's `sync`
 * collect in `raised`, in the order in which they happen. Agent, record and policy live as long as
 * the module, so the setup ends the hub and restores the normal mode before each test.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { PubSubService } from "@/base/bus";
import { codes } from "@/codes";
import { texts } from "@/i18n/manager";
import { watchLeaving } from "@/platform/app_life";
import { errorManager } from "@/services/requests/error_manager";
import { dataModel } from "@/services/session/data_model";
import { endHub, endSession } from "@/services/session/lifetime";
import { pretendPhone } from "@/testing/pretend_phone";
import type { EmergencyContact } from "@/wire/contacts";
import type { PanelState, SystemState } from "@/wire/hubs";
import type { PollingReply } from "@/wire/polling";
import type { UserRecord } from "@/wire/users";
import { pollingPolicy } from "./polling_policy";
import { pollingRecord } from "./polling_record";
import { updateAgent } from "./update_agent";

/**
 * Vitest moves `vi.mock` above the imports, so the mock function has to be hoisted too, or the
 * factory would use it before it exists.
 */
const reported = vi.hoisted(() => vi.fn());
vi.mock("@/base/report_error", () => ({ reportError: reported }));

type Answer = Partial<PollingReply> | "lost";

const { errors } = codes;

/** The server's answers to the next polls. After these it reports no changes. */
const answers: (Answer | Promise<Answer>)[] = [];
const sent: Record<string, unknown>[] = [];
const raised: unknown[] = [];
/**
 * Two of the steps write into `raised`, so that their place among the agent's events can be
 * checked.
 */
const steps = {
  userStorage: { setUserStorageData: vi.fn(() => void raised.push("storage")) },
  installation: { updateData: vi.fn(() => void raised.push("installation")) },
  cloudSession: { open: vi.fn(), stopPinging: vi.fn() },
};

const phone = pretendPhone();
watchLeaving();
updateAgent.connect(steps);
updateAgent.start();
// An `all` listener gets the event's name as its first argument, so entries from the agent are
// arrays, while those from the steps and the record are plain strings.
updateAgent.on("all", (...event: unknown[]) => raised.push(event));
pollingRecord.pollingModel.on("sync", () => raised.push("sync"));

/**
 * The hub is online and `ArmType` is 3 unless a test says otherwise. Tests give competing replies
 * different values of `ArmType` to see which one was kept.
 */
const state = (fields: Partial<PanelState> = {}) =>
  ({ IsPanelOffline: false, ArmType: 3, ...fields }) as PanelState;
const full: PollingReply = {
  Response: 0,
  hasUpdate: true,
  lastUpdateTime: "t1",
  panelInfo: { PanelId: 7, Name: "Home" },
  panelState: state(),
};
/** The user leaves the app and comes back. Here, nothing starts the polls on the return. */
const glanceAway = () => {
  phone.pause();
  phone.resume();
};
/**
 * The default is the interval of the normal mode, so one `wait()` covers one poll. The async
 * variant also lets the promises of the fake request settle between timers.
 */
const wait = (milliseconds = 3000) => vi.advanceTimersByTimeAsync(milliseconds);

beforeEach(() => {
  vi.useFakeTimers();
  vi.spyOn(console, "log").mockImplementation(() => {});
  vi.spyOn(errorManager, "triggerGeneralError").mockImplementation(() => {});
  // An answer may be a promise, which keeps the request open until the test resolves it. A reply
  // counts as accepted unless the answer brings its own `Response`, and "lost" fails as a broken
  // connection would.
  vi.stubGlobal("fetch", async (_url: string, { body }: RequestInit) => {
    sent.push(JSON.parse(String(body)));
    const answer = await (answers.shift() ?? { Response: 0 });
    if (answer === "lost") throw new Error("connection lost");
    return new Response(JSON.stringify({ Response: 0, ...answer }));
  });
  dataModel.session.set({ username: "Ann@home.example", password: "secret", panelId: 7 });
  endHub();
  // Gives back the 4 retries. Otherwise lost polls of an earlier test would count towards going
  // offline in this one.
  pollingPolicy.setNormalMode();
  // Comes after the steps above, so that nothing they raise shows up in a test.
  for (const list of [answers, sent, raised]) list.length = 0;
  reported.mockClear();
});
afterEach(() => {
  // Polling stops while the clock is still fake, so that no poll is left over for the next test.
  updateAgent.stopPolling();
  vi.useRealTimers();
});

test("a poll's reply triggers events in a fixed order, and the next poll asks only for later changes", async () => {
  answers.push({ lastUpdateTime: "t2" }, { hasUpdate: true, panelInstallationInfo: null });
  updateAgent.initPolling({ ...full, panelInstallationInfo: { panelId: 7 } as never });
  // `splice(0)` also empties the list, so the next check sees only later events.
  expect(raised.splice(0)).toEqual([
    ["polling:received", { hasUpdate: true }],
    "storage",
    ["polling:updated", { timestamp: false }],
    "installation",
    "sync",
  ]);
  expect(steps.cloudSession.open).toHaveBeenCalledOnce();
  expect(pollingRecord.isOverwriteMode()).toBe(true);

  await wait();
  const account = { username: "Ann@home.example", password: "secret" };
  expect(sent).toEqual([{ phoneType: "4", panelId: 7, lastUpdateTime: "t1", ...account }]);
  // This reply lacks `hasUpdate`, so neither the storage step nor `polling:updated` runs, but the
  // installation step and `sync` still do.
  expect(raised.splice(0)).toEqual([
    ["polling:received", { hasUpdate: false }],
    "installation",
    "sync",
  ]);
  expect(pollingRecord.isOverwriteMode()).toBe(false);

  await wait();
  expect(sent[1]).toMatchObject({ lastUpdateTime: "t2" });
  // `timestamp` is true here because the request carried a time. For the reply given to
  // `initPolling` it was false.
  expect(raised).toContainEqual(["polling:updated", { timestamp: true }]);
});

test("after a poll without changed devices, the list of changed devices is empty, but the hub's state is kept", async () => {
  const device = { PkId: 1 } as never;
  // The reply has changes but contains neither devices nor deleted users. If the old lists stayed,
  // the same changes would be processed again after each poll.
  answers.push({ hasUpdate: true, panelInfo: { PanelId: 7, Name: "New" } });
  updateAgent.initPolling({ ...full, stateDevices: [device], deletedUsers: [{ id: 1 }] });
  expect(pollingRecord.getUpdatedDevices()).toEqual([device]);
  await wait();
  expect(pollingRecord.getUpdatedDevices()).toEqual([]);
  expect(pollingRecord.getDeletedUsers()).toEqual([]);
  expect(pollingRecord.getPanelInfo()?.Name).toBe("New");
  // `getPanelState` returns the kept state in full because this reply has `hasUpdate`. Without
  // that it would return only `IsPanelOffline`.
  expect(pollingRecord.getPanelState()).toEqual(full.panelState);
});

test("in a reply without changes, defaults don't replace what is known about the house", async () => {
  const known = {
    panelState: state({ ArmType: 1 }),
    systemState: { AlarmState: 1 } as SystemState,
    emergencyContactList: [{ order: 1 }] as EmergencyContact[],
    panelServiceModeInfo: { isServiceMode: true, serviceModeEndTime: null },
  };
  // Each section here holds an empty or default value and the reply lacks `hasUpdate`. If
  // `ArmType` 3 were taken over, a house known to be at 1 would show the wrong state.
  answers.push({
    panelState: { IsPanelOffline: null, ArmType: 3 } as never,
    systemState: null,
    emergencyContactList: [],
    panelServiceModeInfo: { isServiceMode: false, serviceModeEndTime: null },
  });
  updateAgent.initPolling({ ...full, ...known });
  await wait();
  expect(pollingRecord.pollingModel.attributes).toMatchObject(known);
});

test("after an error, the next poll asks for everything, but an error that ends the session stops polling", async () => {
  const reportCode = vi.spyOn(errorManager, "triggerError");
  // The first poll is refused with 1, so the second goes out without a time. The third gets 11,
  // which ends polling even though that reply claims to have changes.
  answers.push({ Response: 1 }, {}, { Response: 11, hasUpdate: true });
  updateAgent.initPolling(full);
  await wait();
  expect(reportCode).toHaveBeenLastCalledWith(1);
  await wait();
  expect(sent[1]).not.toHaveProperty("lastUpdateTime");
  raised.length = 0;
  // A minute has room for 20 polls, but only the third is sent, and its reply raises no events.
  await wait(60_000);
  expect(sent).toHaveLength(3);
  expect(raised).toEqual([]);
  expect(updateAgent.firstPollingReceived()).toBe(false);
});

test("after the user has closed a message about a refused poll, none opens for half a minute, or until a pause", async () => {
  const shown: unknown[] = [];
  let close = () => {};
  const opening = PubSubService.subscribe("openPopup", ({ options, opened }) => {
    shown.push(options?.modelParams.message);
    // Keeps the callback that tells the agent that the message is gone. Calling `close` in this
    // test stands for the user closing the message.
    opened?.({ close() {}, whenGone: (run) => (close = run) });
  });
  const { Timeout, PanelNotConnected, MainPanelNotConnected } = errors;
  const refuse = (...refusals: number[]) =>
    answers.push(...refusals.map((Response) => ({ Response })));
  updateAgent.initPolling(full);
  refuse(PanelNotConnected, Timeout);
  await wait(6000);
  expect(shown.splice(0)).toEqual([texts.errors.PanelNotConnected, texts.errors.Timeout]);

  close();
  // The message was closed at 6 seconds, and these nine polls run from 9 to 33, so all fall within
  // the half minute. The accepted poll among them doesn't end the silence.
  refuse(PanelNotConnected, errors.OK, ...Array(7).fill(MainPanelNotConnected));
  await wait(27_000);
  expect(shown).toEqual([]);
  // This refusal is for the user's own request.
  errorManager.triggerError(Timeout, "", "Arm");
  expect(shown.splice(0)).toEqual([texts.errors.Timeout]);
  // This poll comes at 36 seconds, exactly half a minute after the message was closed, and is told
  // again.
  refuse(MainPanelNotConnected);
  await wait();
  expect(shown.splice(0)).toEqual([texts.errors.MainPanelNotConnected]);

  close();
  glanceAway();
  // No time has passed since the message was closed, so only the pause can have ended the silence.
  updateAgent.initPolling({ Response: PanelNotConnected });
  expect(shown.splice(0)).toEqual([texts.errors.PanelNotConnected]);

  close();
  const reportCode = vi.spyOn(errorManager, "triggerError");
  // The silence covers the refusal about the hub, which isn't even passed to `triggerError`. A
  // wrong password still gets through.
  refuse(PanelNotConnected, errors.WrongPassword);
  await wait(6000);
  expect(reportCode.mock.calls).toEqual([[errors.WrongPassword]]);
  // The bus is shared, so a subscription left behind would also hear the messages of later tests.
  opening.remove();
});

test("if the server refuses all polls with a code that has no message, the user is told after 15 seconds, and again half a minute after closing the message", async () => {
  let shown = 0;
  let close = () => {};
  const opening = PubSubService.subscribe("openPopup", ({ options, opened }) => {
    expect(options?.modelParams.message).toMatch(/^Unknown error occurred/);
    shown += 1;
    opened?.({ close() {}, whenGone: (run) => (close = run) });
  });
  const shownAfter = async (milliseconds: number) => {
    shown = 0;
    await wait(milliseconds);
    return shown;
  };
  const refuse = (Response: number, times: number) =>
    answers.push(...Array(times).fill({ Response }));
  updateAgent.initPolling(full);
  // These five refusals span only 12 seconds, from 3 to 15, so nothing is told yet.
  refuse(errors.FailedToUpdateDatabase, 5);
  // The count begins anew once a poll has told something.
  answers.push({});
  refuse(errors.FailedToUpdateDatabase, 50);
  // The accepted poll comes at 18 seconds and the refusals begin again at 21. At 33 they have
  // lasted 12 seconds, at 36 they reach 15 and the message opens.
  expect(await shownAfter(33_000)).toBe(0);
  expect(await shownAfter(3000)).toBe(1);
  close();
  // The message was closed at 36 seconds. Nothing opens up to 65, and the poll at 66 is the first
  // after the half minute.
  expect(await shownAfter(29_000)).toBe(0);
  expect(await shownAfter(3000)).toBe(1);

  close();
  glanceAway();
  answers.length = 0;
  // Refusals with this code never lead to the message, even when they go on for twice the 15
  // seconds.
  refuse(errors.InPanelInstallationMode, 10);
  updateAgent.initPolling(full);
  expect(await shownAfter(30_000)).toBe(0);
  opening.remove();
});

test("the message that polls are refused without a reason closes once they work again, and all others after a pause", async () => {
  const open: unknown[] = [];
  const opening = PubSubService.subscribe("openPopup", ({ options, opened }) => {
    open.push(options?.modelParams.message);
    let whenGone = () => {};
    const close = () => {
      open.pop();
      // The callback runs after `close` has returned, so the agent hears that the message is gone
      // only after its own call is over.
      queueMicrotask(whenGone);
    };
    opened?.({ close, whenGone: (run) => (whenGone = run) });
  });
  const refuse = (times: number, Response: number = errors.FailedToUpdateDatabase) =>
    answers.push(...Array(times).fill({ Response }));
  updateAgent.initPolling(full);
  // The refusals begin at 3 seconds, so the message opens with the sixth, at 18. The seventh must
  // not open a second one.
  refuse(7);
  await wait(21_000);
  const complaint = [expect.stringMatching(/^Unknown error occurred/)];
  expect(open).toEqual(complaint);
  glanceAway();
  // The first reply after the pause is refused in the same way, so the complaint still holds and
  // stays open.
  updateAgent.initPolling({ Response: errors.FailedToUpdateDatabase });
  expect(open).toEqual(complaint);
  answers.push({});
  await wait();
  expect(open).toEqual([]);
  // Nobody has closed a message, so the next refusal is told at once.
  refuse(1, errors.PanelNotConnected);
  await wait();
  expect(open).toEqual([texts.errors.PanelNotConnected]);
  // Nor has anybody if it closes since polling begins anew.
  glanceAway();
  // Beginning anew closes the message about the hub, but this isn't taken for the user closing it.
  // The refusal below is therefore told at once instead of half a minute later.
  updateAgent.initPolling(full);
  expect(open).toEqual([]);
  refuse(1, errors.PanelNotConnected);
  await wait();
  expect(open).toEqual([texts.errors.PanelNotConnected]);
  opening.remove();
});

test("if a poll gets no answer, the next one asks for the same changes, and after four the phone counts as offline", async () => {
  answers.push("lost", "lost", "lost", "lost");
  updateAgent.initPolling(full);
  await wait(9000);
  // A lost reply leaves the time as it was, unlike a refusal with an error code, which drops it.
  // No change is skipped, and the server needn't send everything.
  expect(sent.map(({ lastUpdateTime }) => lastUpdateTime)).toEqual(["t1", "t1", "t1"]);
  expect(pollingPolicy.isOffline()).toBe(false);
  await wait();
  expect(pollingPolicy.isOffline()).toBe(true);
});

test("a reply about another hub is ignored, and the next poll asks for everything", async () => {
  // The session is on hub 7. If this reply were taken over, the state of hub 8 would appear under
  // the wrong hub.
  answers.push({
    ...full,
    panelInfo: { PanelId: 8, Name: "Other" },
    panelState: state({ ArmType: 1 }),
  });
  updateAgent.initPolling(full);
  raised.length = 0;
  await wait();
  expect(pollingRecord.getPanelState().ArmType).toBe(3);
  expect(raised).toEqual([]);
  await wait();
  expect(sent[1]).not.toHaveProperty("lastUpdateTime");
});

test("if neither a login nor its reply names the hub, the first poll asks for everything", async () => {
  // Together with the `PanelId` of 0 below, nothing ties the first reply to hub 7. Its time `t1`
  // is therefore not sent, and the poll asks for everything.
  pollingRecord.pollingModel.set({ requestPanelId: "" });
  updateAgent.initPolling({ ...full, panelInfo: { PanelId: 0, Name: "" } });
  await wait(6000);
  expect(sent.map(({ panelId }) => panelId)).toEqual([7, 7]);
  expect(sent[0]).not.toHaveProperty("lastUpdateTime");
});

test("a reply that comes after polling was stopped and started again is ignored", async () => {
  let answerLate = (_answer: Answer) => {};
  answers.push(new Promise<Answer>((resolve) => (answerLate = resolve)));
  updateAgent.initPolling(full);
  await wait();
  updateAgent.stopPolling();
  endHub();
  updateAgent.initPolling({ ...full, panelState: state({ ArmType: 1 }) });
  raised.length = 0;
  // `ArmType` tells the replies apart: 1 belongs to the new start, 5 to the request from before
  // the stop.
  answerLate({ hasUpdate: true, panelState: state({ ArmType: 5 }) });
  await wait(0);
  expect(pollingRecord.getPanelState().ArmType).toBe(1);
  expect(raised).toEqual([]);
  await wait(30_000);
  // One poll from before the stop and ten in the 30 seconds after it. A larger number would mean
  // that the late reply had started a second chain of polls.
  expect(sent).toHaveLength(11);
});

test("if a listener throws, the others are still called, and polling goes on", async () => {
  const failure = new Error("a screen failed");
  const fail = () => {
    throw failure;
  };
  updateAgent.once("polling:received", fail);
  // The step fails once as well, so the agent has to get past a failing listener and a failing
  // step during the same reply.
  steps.userStorage.setUserStorageData.mockImplementationOnce(fail);
  updateAgent.initPolling(full);
  expect(reported.mock.calls).toEqual([[failure], [failure]]);
  expect(raised).toContainEqual(["polling:updated", { timestamp: false }]);
  await wait();
  expect(sent).toHaveLength(1);
});

test("a full poll that is requested during another poll is the next one sent", async () => {
  let answerLate = (_answer: Answer) => {};
  answers.push(new Promise<Answer>((resolve) => (answerLate = resolve)));
  updateAgent.initPolling(full);
  await wait();
  errorManager.trigger("removeLastUpdateTime");
  // The reply brings a new time after the full poll was requested. If that time were simply
  // stored, the request would be lost and the next poll would ask only for changes since `t2`.
  answerLate({ lastUpdateTime: "t2" });
  await wait();
  expect(sent[1]).not.toHaveProperty("lastUpdateTime");
});

test("a poll is sent as soon as the network is back, but only if polling has begun", async () => {
  phone.regainNetwork();
  // Waiting 0 milliseconds only lets pending work settle, so a poll seen here didn't wait for the
  // interval.
  await wait(0);
  expect(sent).toHaveLength(0);
  updateAgent.initPolling(full);
  phone.regainNetwork();
  await wait(0);
  expect(sent).toHaveLength(1);
});

test("no polls are sent while the app is in the background, not even if they begin there or below a dialog of the phone", async () => {
  updateAgent.initPolling(full);
  phone.emit("App", "pause");
  await wait();
  expect(sent.splice(0)).toEqual([]);
  updateAgent.initPolling(full);
  await wait();
  expect(sent.splice(0)).toHaveLength(1);
  // While the app is reported as inactive, even a new `initPolling` sends nothing for a minute.
  // After the `pause` event alone, it did get the polls going.
  phone.emit("App", "appStateChange", { isActive: false });
  updateAgent.initPolling(full);
  await wait(60_000);
  expect(sent).toEqual([]);
  expect(updateAgent.isBehind()).toBe(true);
  // The phone is shared by all tests here, so it has to be active again for the next one.
  phone.resume();
});

test("after a pause, the app stays behind as long as refusals say nothing about the house", async () => {
  const refusal = { Response: errors.PanelNotConnected };
  const isCurrent = () => [updateAgent.firstPollingReceived(), !updateAgent.isBehind()];
  answers.push(refusal, refusal, {});
  updateAgent.initPolling(full);
  await wait();
  // A refusal doesn't make known data outdated as long as the app has stayed in front.
  expect(isCurrent()).toEqual([true, true]);
  glanceAway();
  updateAgent.initPolling(refusal);
  await wait();
  expect(isCurrent()).toEqual([false, false]);
  await wait();
  expect(isCurrent()).toEqual([true, true]);
  glanceAway();
  // This reply is refused too, but it contains the hub's state, and that is enough to count as
  // current.
  updateAgent.initPolling({ ...refusal, panelState: state({ IsPanelOffline: true }) });
  expect(isCurrent()).toEqual([true, true]);
});

test("after a command that the hub couldn't carry out, the next poll asks for everything, but not while a process on the hub waits for a change", async () => {
  answers.push({ lastUpdateTime: "t2" });
  // The command fails while the events of the first reply are running, so the request for a full
  // poll has to outlast the rest of that processing.
  updateAgent.once("polling:updated", () => errorManager.trigger("command:failed", {}));
  updateAgent.initPolling(full);
  await wait();
  expect(sent[0]).not.toHaveProperty("lastUpdateTime");
  const process = updateAgent.holdFullPolls();
  errorManager.trigger("command:failed", {});
  await wait();
  expect(sent[1]).toMatchObject({ lastUpdateTime: "t2" });
  // The failed command isn't forgotten during the hold. Once the hold is removed, the next poll
  // asks for everything without another failure.
  process.remove();
  await wait();
  expect(sent[2]).not.toHaveProperty("lastUpdateTime");
});

test("`isBehind` is true from when the app goes to the background until a new reply has been processed", () => {
  // With no data at all there is nothing to be behind with, so the result is false even though
  // polling has stopped.
  updateAgent.resetPolling();
  updateAgent.stopPolling();
  expect(updateAgent.isBehind()).toBe(false);
  updateAgent.initPolling(full);
  expect(updateAgent.isBehind()).toBe(false);
  glanceAway();
  expect(updateAgent.isBehind()).toBe(true);
  const atSync: boolean[] = [];
  pollingRecord.pollingModel.once("sync", () => atSync.push(updateAgent.isBehind()));
  updateAgent.once("polling:updated", () => atSync.push(updateAgent.isBehind()));
  updateAgent.initPolling(full);
  // `polling:updated` comes before `sync`, so the first value is from the listener added last.
  // Listeners of `polling:updated` still see the app as behind, those of `sync` no longer do.
  expect(atSync).toEqual([true, false]);
  glanceAway();
  updateAgent.resetPolling();
  expect(updateAgent.isBehind()).toBe(false);
});

test("`catchUp` waits at most 15 seconds for the first reply after the app returns from the background", async () => {
  let isReady: boolean | undefined;
  const catchUp = async () => {
    // Undefined means that `catchUp` is still waiting, as opposed to its results true and false.
    isReady = undefined;
    isReady = await updateAgent.catchUp();
  };
  const isReadyAfter = async (milliseconds: number) => {
    await wait(milliseconds);
    return isReady;
  };
  updateAgent.initPolling(full);
  void catchUp();
  expect(await isReadyAfter(0)).toBe(true);

  glanceAway();
  void catchUp();
  expect(await isReadyAfter(1000)).toBeUndefined();
  updateAgent.initPolling(full);
  expect(await isReadyAfter(100)).toBe(true);

  glanceAway();
  void catchUp();
  await wait(14_000);
  // Leaving again restarts the 15 seconds. After another 14 the wait goes on, although 28 have
  // passed in all, and it ends within the next 1.5.
  glanceAway();
  expect(await isReadyAfter(14_000)).toBeUndefined();
  expect(await isReadyAfter(1500)).toBe(true);
  // The wait has run out without a reply, and a further call doesn't wait again. True therefore
  // doesn't prove that the data is new.
  void catchUp();
  expect(await isReadyAfter(0)).toBe(true);

  glanceAway();
  void catchUp();
  // The end of the session is what makes the result false, and it does so at once rather than
  // after the 15 seconds.
  endSession();
  expect(await isReadyAfter(100)).toBe(false);
});

test("a hub counts as offline until a reply contains the hub's state", async () => {
  updateAgent.initPolling({ Response: 0, hasUpdate: true });
  expect(pollingRecord.getPanelState()).toEqual({ IsPanelOffline: true });
  raised.length = 0;
  answers.push({ panelState: state() });
  await wait();
  expect(raised).toContainEqual(["polling:panelStateOfflineChanged"]);
  // The reply has no `hasUpdate`, so `ArmType` is left out although the reply contained it.
  expect(pollingRecord.getPanelState()).toEqual({ IsPanelOffline: false });
});

test("the notice about an offered service plan stays until it is removed, even if later polls lack the offer", async () => {
  const offer = (Id: number) => ({ Id, Title: `Plan ${Id}`, Body: "More", SentTime: "t" });
  const users = [
    { email: "ann@HOME.example", PackageOfferings: [offer(1), offer(2)] },
  ] as UserRecord[];
  // The first poll repeats the offers, so the notices are built anew and `isExpanded` is carried
  // over by id. The second lacks the user's record, which leaves the notices untouched.
  answers.push({ hasUpdate: true, users }, { hasUpdate: true, users: [] });
  updateAgent.initPolling({ ...full, users });
  // The notice's id is the number 2, but a string has to find it too.
  pollingRecord.updateUserPackageOffering("2", { isExpanded: true });
  await wait(6000);
  const notices = () => pollingRecord.pollingModel.get("userPackageOffering");
  expect(notices()).toMatchObject([
    { id: 1, Name: "Plan 1", errorCode: 10 },
    { id: 2, isExpanded: true },
  ]);
  pollingRecord.removeUserPackageOffering("1");
  expect(notices()).toHaveLength(1);
});
