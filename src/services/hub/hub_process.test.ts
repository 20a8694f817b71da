/*
 * Drives processes on the hub through each way in which they can end, and checks the outcome, the
 * popup and whether the hub was told to stop. Fake timers replace the waiting, and small helpers
 * play the other parts: `answer` is the server, `poll` and `fail` are the hub's later news,
 * `pressCancel` and `takeOff` are the popup's callbacks, and `screen` is the screen's life. What
 * happens is written to `events` in order, so a test can compare the whole course as one string.
 */
import { beforeEach, expect, test, vi } from "vitest";
import { PubSubService } from "@/base/bus";
import { appState } from "@/services/navigation/app_state";
import { errorManager } from "@/services/requests/error_manager";
import type { Outcome } from "@/services/requests/sync";
import { endHub, endSession } from "@/services/session/lifetime";
import { pretendPhone } from "@/testing/pretend_phone";
import { runOnHub } from "./hub_process";

const phone = pretendPhone();

type Reply = Extract<Outcome<{ Response?: number; Value?: unknown }>, { kind: "reply" }>;

const reply = (Response?: number): Reply => ({
  kind: "reply",
  reply: { Response, Value: "command", url: "", apiMethod: "" },
});

let answer: (outcome: Outcome<{ Response?: number }>) => void;
let found: string | undefined;
let screen: AbortController;
let events: string[];
let pressCancel: (() => void) | undefined;
let takeOff: (() => void) | undefined;

// Takes the place of the real popups. It keeps the callbacks for the tests to call, and hands back
// a `close` that only leaves a trace in `events`.
PubSubService.subscribe("openPopup", ({ popupName, cancelCb, options, opened }) => {
  events.push(`open ${popupName}`);
  pressCancel = cancelCb;
  takeOff = options?.leave;
  opened?.({ close: () => events.push(`close ${popupName}`), whenGone() {} });
});

/**
 * The result is set before the event is triggered, since the process calls `find` while the event
 * is being handled.
 */
const poll = (device?: string) => {
  found = device;
  appState.trigger("updatedDevices:completed");
};
const fail = (commandId: string) =>
  errorManager.trigger("command:failed", { commandId, name: "LearnTimeout" });

const start = (isNotice = false) =>
  runOnHub({
    // The promise's function runs at once, so `answer` is ready as soon as `start` returns. The
    // test then chooses when the reply comes, or whether it comes at all.
    send: () =>
      new Promise((resolve) => {
        answer = resolve;
      }),
    find: () => found,
    patience: 180_000,
    popup: { name: "addNewDevicePopup", isNotice },
    abort: () => events.push("abort"),
    // Because this callback is set, a process started here goes on listening after its time is up.
    late: (device) => events.push(`late ${device}`),
    ended: screen.signal,
  });

beforeEach(() => {
  vi.useFakeTimers();
  // An aborted controller can't be used again, so each test needs a new one.
  screen = new AbortController();
  events = [];
  found = undefined;
});

const waiting = "open addNewDevicePopup,close addNewDevicePopup";

test.each<[string, () => void, object, string]>([
  [
    "is done when a poll returns its result",
    () => poll("sensor"),
    { kind: "done", found: "sensor" },
    waiting,
  ],
  [
    "fails when the hub reports an error for it",
    () => fail("command"),
    { kind: "failed", name: "LearnTimeout" },
    waiting,
  ],
  [
    "is aborted when its time is up",
    () => vi.advanceTimersByTime(180_000),
    { kind: "timeUp" },
    `${waiting},abort`,
  ],
  [
    "is aborted when the user cancels it",
    () => pressCancel?.(),
    { kind: "cancelled" },
    `${waiting},abort`,
  ],
  [
    "is aborted when the app's lock closes the popup",
    () => takeOff?.(),
    { kind: "cancelled" },
    `${waiting},abort`,
  ],
  [
    "is aborted when the user leaves the screen",
    () => screen.abort(),
    { kind: "left" },
    `${waiting},abort`,
  ],
  ["is aborted by a logout", endSession, { kind: "left" }, `${waiting},abort`],
  ["is aborted by a hub switch", endHub, { kind: "left" }, `${waiting},abort`],
])("a process on the hub, such as adding a device, %s", async (_name, act, outcome, said) => {
  const result = start();
  answer(reply(0));
  // Lets the handler of the reply run, so that the popup is open and the command's id is known
  // before `act`.
  await Promise.resolve();
  await Promise.resolve();
  // Neither a poll without a result nor a failure with another command's id may end the process.
  // If one did, the outcome would differ from the one in the table.
  poll();
  fail("somebody else's");
  act();
  expect(await result).toMatchObject(outcome);
  // After its end, the process must not react to anything any more.
  screen.abort();
  poll("another sensor");
  expect(events.join()).toBe(said);
});

test.each<[string, Outcome<{ Response?: number }>, object]>([
  ["is refused", reply(175), { kind: "refused", code: 175 }],
  ["gets a reply without a code", reply(undefined), { kind: "refused", code: undefined }],
  ["fails", { kind: "failure", failure: {} }, { kind: "lost" }],
  ["isn't sent, since it is a duplicate", { kind: "duplicate" }, { kind: "lost" }],
  ["is answered after the session has ended", { kind: "outdated" }, { kind: "left" }],
])("a process opens no popup if its request %s", async (_case, outcome, expected) => {
  const result = start();
  answer(outcome);
  expect(await result).toMatchObject(expected);
  expect(events.filter((event) => event.startsWith("open"))).toEqual([]);
});

test("no request is sent for a screen that the user has already left", async () => {
  screen.abort();
  const send = vi.fn(async () => reply(0));
  const process = runOnHub({ send, find: () => found, patience: 1, ended: screen.signal });
  expect(await process).toEqual({ kind: "left" });
  expect(send).not.toHaveBeenCalled();
});

test("if a process's popup has the option `isNotice`, closing the popup doesn't end the process", async () => {
  const result = start(true);
  answer(reply(0));
  // Advancing by zero moves no clock but lets pending promise callbacks run, so the popup is open
  // afterwards.
  await vi.advanceTimersByTimeAsync(0);
  // With `isNotice` the popup gets no cancel callback, so this call does nothing and the process
  // still waits for the poll.
  pressCancel?.();
  poll("sensor");
  expect(await result).toEqual({ kind: "done", found: "sensor" });
});

test.each<[string, minutes: number, result: string | undefined, outcome: object]>([
  ["is done if the first poll after it returns the result", 90, "reset", { kind: "done" }],
  ["ends without a word if its time is up by then", 90, undefined, { kind: "left" }],
  ["otherwise gets the time that is left", 30, undefined, { kind: "timeUp" }],
])("a process that outlives a pause %s", async (_what, minutes, result, outcome) => {
  const settled = vi.fn();
  const hour = 3_600_000;
  void runOnHub({
    send: async () => reply(0),
    find: () => found,
    patience: hour,
    outlivesPause: true,
    ended: screen.signal,
  }).then(settled);
  await vi.advanceTimersByTimeAsync(0);
  phone.pause();
  // The fake clock moves on during the pause, too. Of 60 minutes, a pause of 30 leaves 30, while
  // one of 90 leaves none.
  await vi.advanceTimersByTimeAsync(minutes * 60_000);
  phone.resume();
  // Even when the time ran out during the pause, nothing is settled until the first poll, which
  // may still bring the result.
  expect(settled).not.toHaveBeenCalled();
  poll(result);
  poll();
  // Waits for the rest of the hour: 30 minutes after the short pause, and 0 after the long one.
  // The comparison of all calls then shows that there was exactly one outcome.
  await vi.advanceTimersByTimeAsync(Math.max(0, hour - minutes * 60_000));
  expect(settled.mock.calls).toEqual([[expect.objectContaining(outcome)]]);
});

test("a process also ends if a poll returns the result, or a failure, before the request is answered", async () => {
  const first = start();
  // No answer has been given here, and none is needed: without `needsReply` an early result ends
  // the process at once.
  poll("sensor");
  expect(await first).toEqual({ kind: "done", found: "sensor" });

  const second = start();
  // The command's id isn't known yet, so the process stores this failure and matches it when the
  // reply brings the id.
  fail("command");
  answer(reply(0));
  expect(await second).toMatchObject({ kind: "failed", name: "LearnTimeout" });
  expect(events).toEqual([]);
});

test("a result that comes after the waiting time is passed to the callback `late`, but only once", async () => {
  const result = start();
  answer(reply(0));
  await vi.advanceTimersByTimeAsync(180_000);
  expect(await result).toEqual({ kind: "timeUp" });
  poll("sensor");
  // The first late result removes the listeners, so this second poll must have no effect.
  poll("sensor");
  expect(events.at(-1)).toBe("late sensor");
  expect(events.filter((event) => event === "late sensor")).toHaveLength(1);
});

test("an error that the hub reports after the waiting time is shown only if the process has a callback `late`", async () => {
  const send = async () => reply(0);
  const { signal: ended } = screen;
  // Without `late`, the process makes the error manager forget the command when the time is up.
  // With it, the command stays known, so its error is still shown.
  for (const late of [undefined, () => {}]) {
    events = [];
    errorManager.setLastGuid("command");
    const process = runOnHub({ send, find: () => found, patience: 180_000, ended, late });
    await vi.advanceTimersByTimeAsync(180_000);
    expect(await process).toEqual({ kind: "timeUp" });
    errorManager.setUserMessages([{ commandId: "command", commandCode: 17 }]);
    await vi.advanceTimersByTimeAsync(1000);
    expect(events).toEqual(late ? ["open message"] : []);
    errorManager.setUserMessages([]);
  }
});

/**
 * Accepts the request and waits until the process has handled the reply, so that its popup is open
 * when the user gives up.
 */
const accept = () => {
  answer(reply(0));
  return vi.advanceTimersByTimeAsync(0);
};

test.each<[string, () => unknown]>([
  ["cancelled", () => accept().then(() => pressCancel?.())],
  ["given up by leaving the screen", () => accept().then(() => screen.abort())],
  [
    "given up before the server's answer",
    () => {
      // The process ends before it knows the command's id. It can have the command forgotten only
      // when the reply arrives with that id.
      screen.abort();
      return accept();
    },
  ],
])("if the hub refuses late what the user has %s, no message says so", async (_how, giveUp) => {
  errorManager.setLastGuid("command");
  const result = start();
  await giveUp();
  await result;
  errorManager.setUserMessages([{ commandId: "command", commandCode: 45 }]);
  await vi.advanceTimersByTimeAsync(1000);
  expect(events).not.toContain("open message");
  errorManager.setUserMessages([]);
});

test("the phone's screen stays on from one step to the next, but never for more than ten minutes after a tap", async () => {
  let isTapped = true;
  let locks = 0;
  // Counts the locks that are held. A request without a tap is rejected, so a later step can keep
  // the screen on only through a lock that is held already.
  const request = async () => {
    // An iPhone does this.
    if (!isTapped) throw new DOMException("", "NotAllowedError");
    locks += 1;
    let isHeld = true;
    const release = async () => {
      // Only the first release counts, so a repeated one can't push the number below the true one.
      if (isHeld) locks -= 1;
      isHeld = false;
    };
    return { release };
  };
  vi.stubGlobal("navigator", { wakeLock: { request } });
  const minute = 60_000;
  const begin = () =>
    runOnHub({
      send: async () => reply(0),
      find: () => found,
      patience: 60 * minute,
      ended: screen.signal,
    });
  // One poll ends all processes that are running, since they share `find`. The result is then
  // removed so that the next process doesn't find it.
  const finish = async (process: Promise<unknown>) => {
    poll("sensor");
    await process;
    found = undefined;
  };
  const first = begin();
  await vi.advanceTimersByTimeAsync(3 * minute);
  await finish(first);
  // A short gap between two steps. The lock must outlast it, since the second step has no tap and
  // can't get a new one.
  await vi.advanceTimersByTimeAsync(1000);
  isTapped = false;
  const second = begin();
  // Adds up to 9.9 minutes and one second since the tap, so the lock is still held. Another 0.1
  // minutes pass the limit of ten, although the second process is still going on.
  await vi.advanceTimersByTimeAsync(6.9 * minute);
  expect(locks).toBe(1);
  await vi.advanceTimersByTimeAsync(0.1 * minute);
  expect(locks).toBe(0);

  // The next tap has ten minutes of its own, whatever is still going on.
  isTapped = true;
  const third = begin();
  await vi.advanceTimersByTimeAsync(9 * minute);
  const fourth = begin();
  await vi.advanceTimersByTimeAsync(9 * minute);
  // It is 18 minutes since the third process began, but only 9 since the fourth, which began with
  // a tap of its own. The number also shows that the earlier lock isn't held beside the new one.
  expect(locks).toBe(1);
  await finish(Promise.all([second, third, fourth]));
  // The lock is given up with a delay after the last process, so the test has to let some time
  // pass first.
  await vi.advanceTimersByTimeAsync(5000);
  expect(locks).toBe(0);
  vi.unstubAllGlobals();
});

test("with the option `needsReply`, an early result is ignored if the request is then refused", async () => {
  const begin = () =>
    runOnHub({
      send: () =>
        new Promise((resolve) => {
          answer = resolve;
        }),
      find: () => found,
      needsReply: true,
      patience: 180_000,
      patienceAfterReply: 20_000,
      ended: screen.signal,
    });
  // Both rounds find the result before the reply. The code 3 discards it, while 0 lets the stored
  // result end the process without another poll.
  for (const [code, outcome] of [
    [3, { kind: "refused", code: 3 }],
    [0, { kind: "done", found: "reset" }],
  ] as const) {
    const process = begin();
    poll("reset");
    answer(reply(code));
    expect(await process).toMatchObject(outcome);
  }
  found = undefined;
  const process = begin();
  answer(reply(0));
  // These 20 seconds are far less than the first limit of 180, so the time can be up only because
  // acceptance started the shorter one.
  await vi.advanceTimersByTimeAsync(20_000);
  expect(await process).toEqual({ kind: "timeUp" });
});
