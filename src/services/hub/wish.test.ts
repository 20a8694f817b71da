/*
 * Tests how a wish bridges the time between a user's request and the hub's report of the new
 * value. One Backbone model plays the device, starting at level 20, and fake timers move the
 * clock. Each test asks for values, then plays the hub: `answer` settles the latest request and
 * `poll` delivers a report. The checks compare `shown`, `seen` and `pending`, and count the
 * messages sent through `tellOfSilence`.
 */
import Backbone from "backbone";
import { beforeEach, expect, test, vi } from "vitest";
import { PubSubService } from "@/base/bus";
import { showMessage } from "@/lib/messages";
import { pollingRecord } from "@/services/polling/polling_record";
import { updateAgent } from "@/services/polling/update_agent";
import { errorManager } from "@/services/requests/error_manager";
import { noteExplanation } from "@/services/requests/explanations";
import type { Outcome } from "@/services/requests/sync";
import { endHub, endSession } from "@/services/session/lifetime";
import { pretendPhone } from "@/testing/pretend_phone";
import { type Wish, wishFor } from "./wish";

type Answer = Outcome<{ Response?: number; Value?: unknown }>;
/**
 * In these tests, code 0 means that the hub accepts the request and 175 that it refuses. Each
 * reply carries the same command id, which the test of a failed command relies on.
 */
const reply = (Response?: number): Answer => ({
  kind: "reply",
  reply: { Response, Value: "command 7", url: "", apiMethod: "" },
});

const phone = pretendPhone();
const device = new Backbone.Model<{ level?: number; name?: string; time?: string }>();
const tellOfSilence = vi.fn();
/**
 * Each `send` overwrites this, so a test that wants to answer an earlier request must keep its
 * function first.
 */
let answer: (outcome: Answer) => void;
/**
 * The pending value that the latest request took the place of, as passed to `send`.
 */
let replaced: number | undefined;
let wish: Wish<number>;

/** A poll's events. The device takes over what was reported only after the first one. */
function poll(report: Partial<typeof device.attributes> = {}): void {
  updateAgent.trigger("polling:received");
  // Backbone fires a change event only for values that differ, so a poll without a report leaves
  // the device silent.
  device.set(report);
  // `TimeLimit` listens to this event. It must come after the device's update, so that a limit
  // ending here meets the new values.
  pollingRecord.pollingModel.trigger("sync");
}

beforeEach(() => {
  vi.useFakeTimers();
  tellOfSilence.mockClear();
  // Drops a wish that the test before left pending, before the device gets its starting values.
  endHub();
  device.set({ level: 20, time: "19:00" });
  wish = wishFor("level", {
    report: () => device.get("level"),
    reportedAt: () => device.get("time"),
    source: device,
    send: (_level, instead) => {
      replaced = instead;
      return new Promise((resolve) => {
        answer = resolve;
      });
    },
    patience: 20_000,
    tellOfSilence,
  });
});

test.each<[string, () => void, shown: number, isPending: boolean]>([
  [
    "stays on the screen while the hub has only accepted the request",
    () => answer(reply(0)),
    80,
    true,
  ],
  [
    "is replaced by the next value that the hub reports, whatever that is",
    () => device.set({ level: 50 }),
    50,
    false,
  ],
  [
    "stays on the screen if only the device's name changes",
    () => device.set({ name: "Lamp" }),
    80,
    true,
  ],
  ["is replaced by the old value if the request is refused", () => answer(reply(175)), 20, false],
  [
    "is replaced by the old value after a reply without a response code",
    () => answer(reply()),
    20,
    false,
  ],
  [
    "is replaced by the old value if the request fails",
    () => answer({ kind: "failure", failure: {} }),
    20,
    false,
  ],
  ["is dropped at a logout", endSession, 20, false],
  ["is dropped at a hub switch", endHub, 20, false],
])("the value requested for a device %s", async (_name, act, shown, isPending) => {
  // Not awaited, since the answer comes only from `act`, if at all.
  void wish.ask(80);
  expect(wish.shown).toBe(80);
  act();
  // Half of the patience of 20 seconds: a wish that is still open must be pending here.
  await vi.advanceTimersByTimeAsync(10_000);
  expect([wish.shown, wish.pending !== undefined]).toEqual([shown, isPending]);
  // Now the patience is used up. An open wish falls back to the device's value with one message,
  // while a settled one must stay quiet.
  await vi.advanceTimersByTimeAsync(10_000);
  expect(wish.shown).toBe(device.get("level"));
  expect(tellOfSilence).toHaveBeenCalledTimes(isPending ? 1 : 0);
});

test("if the user requests two values for a device, the second is shown, even if the first is refused", async () => {
  void wish.ask(80);
  const answerFirst = answer;
  void wish.ask(0);
  expect(replaced).toBe(80);
  // The refusal belongs to the replaced request, so it mustn't bring back 20. The second value is
  // 0, which must count as a value and not as a missing one.
  answerFirst(reply(175));
  await vi.advanceTimersByTimeAsync(0);
  // The same key gives the existing wish, and the new options are ignored.
  expect(wishFor("level", {} as never)).toBe(wish);
  expect(wish.shown).toBe(0);
});

test.each([[[90, 70]], [[90, 70, 50]], [[90, 20]]])(
  "if the user sets a device from 20 to %j, the last value stays on the screen while a late hub reports them one by one",
  async (values) => {
    for (const value of values) {
      void wish.ask(value);
      answer(reply(0));
      await vi.advanceTimersByTimeAsync(1000);
    }
    for (const level of values) {
      // The empty poll matters most for 90 and then 20: the device still has 20, which looks like
      // success although the report of 90 is yet to come.
      poll();
      expect([wish.pending, wish.seen]).toEqual([values.at(-1), values.at(-1)]);
      // With 90, 70 and 50, the reports of 90 and 70 leave 50 pending, and only the last one ends
      // the wish.
      poll({ level });
    }
    expect(wish.pending).toBeUndefined();
  },
);

test("a request that takes back an earlier one ends without a message if the hub reports neither", async () => {
  void wish.ask(80);
  void wish.ask(20);
  answer(reply(0));
  await vi.advanceTimersByTimeAsync(12_000);
  // After 12 seconds one poll without news is enough, whereas right after the requests it isn't,
  // as a test below shows.
  poll();
  expect(wish.pending).toBeUndefined();
  // Runs well past the patience, to catch a message that comes late.
  await goOn();
  expect(tellOfSilence).not.toHaveBeenCalled();

  // Without a network, no poll returns in time.
  void wish.ask(80);
  void wish.ask(20);
  answer(reply(0));
  await vi.advanceTimersByTimeAsync(60_000);
  poll();
  expect(wish.pending).toBeUndefined();
  expect(tellOfSilence).not.toHaveBeenCalled();
});

test.each([
  ["comes late", 12_000],
  ["comes only after the time is up", 25_000],
])(
  "a message appears if the device carries out only the first of two requests, and the poll that shows it %s",
  async (_when, time) => {
    void wish.ask(80);
    void wish.ask(20);
    answer(reply(0));
    await vi.advanceTimersByTimeAsync(time);
    // The new time and level show that the first request was carried out, so the second one stays
    // pending even when 25 seconds have used up the patience of 20.
    poll({ level: 80, time: "19:01" });
    expect(wish.pending).toBe(20);
    expect(tellOfSilence).not.toHaveBeenCalled();
    // Ten more seconds without a report of 20 end the wish, and the device's real value appears.
    await vi.advanceTimersByTimeAsync(10_000);
    expect(wish.shown).toBe(80);
    expect(tellOfSilence).toHaveBeenCalledOnce();
  },
);

test("a request that takes back an earlier one ends with the hub's next report if the device has the requested value", async () => {
  void wish.ask(80);
  // The hub reports between the two requests, so 19:01 is already known when 20 is requested and
  // can't confirm it.
  device.set({ time: "19:01" });
  void wish.ask(20);
  answer(reply(0));
  await vi.advanceTimersByTimeAsync(0);
  poll();
  expect(wish.pending).toBe(20);
  // The level is still 20, but the later time proves that the device has reported since the
  // request.
  poll({ time: "19:02" });
  expect(wish.pending).toBeUndefined();
  // Somebody else sets the device by hand.
  device.set({ level: 50 });
  expect(wish.shown).toBe(50);
});

test("for half a second after the hub has reported a new value, `seen` is the old one, which the user may still have in mind", async () => {
  device.set({ level: 50 });
  expect([wish.seen, wish.shown]).toEqual([20, 50]);
  // The user opens a page that shows the new value.
  wish.look();
  expect(wish.seen).toBe(50);
  device.set({ level: 0 });
  // Just short of the half second, so the value last looked at still counts as seen.
  await vi.advanceTimersByTimeAsync(499);
  expect(wish.seen).toBe(50);
  await vi.advanceTimersByTimeAsync(1);
  expect(wish.seen).toBe(0);
});

test.each<[string, seen: number, shown: number, act: () => void]>([
  [
    "still shows 80 if the hub repeats 20, and that isn't news to the user",
    80,
    80,
    () => device.trigger("change"),
  ],
  [
    "still shows 80 once the hub reports 80, and that isn't news to the user",
    80,
    80,
    () => device.set({ level: 80 }),
  ],
  [
    "shows 50 if the hub reports 50, but the user may still have 80 in mind",
    80,
    50,
    () => device.set({ level: 50 }),
  ],
  [
    "shows 20 if the hub reports nothing in time, but the user may still have 80 in mind",
    80,
    20,
    () => vi.advanceTimersByTime(20_000),
  ],
  [
    "shows 20 if the request is refused, and a tap right after that counts",
    20,
    20,
    () => answer(reply(175)),
  ],
])("a device that the user sets from 20 to 80 %s", async (_case, seen, shown, act) => {
  void wish.ask(80);
  act();
  // Runs the promise callbacks without moving the clock, so the half second of `seen` isn't over.
  // A report of 50 therefore leaves it at 80, while a refusal sets it to 20 at once.
  await vi.advanceTimersByTimeAsync(0);
  expect([wish.seen, wish.shown]).toEqual([seen, shown]);
});

const goOn = () => vi.advanceTimersByTimeAsync(60_000);
/**
 * Moves the clock without running any timers, unlike `goOn`, which fires those that fall due on
 * the way.
 */
const sleep = () => vi.setSystemTime(Date.now() + 60_000);

test.each<[string, () => unknown, number, number]>([
  ["no message appears if a device has its requested value", goOn, 80, 0],
  ["a message appears if a device lacks its requested value", goOn, 20, 1],
  ["a message appears at once, even if the phone's timers stood still", sleep, 20, 1],
])("when the app returns from the background, %s", async (_title, pass, level, timesTold) => {
  // While this is true, the timer of a `TimeLimit` doesn't end it, so the wish outlasts its 20
  // seconds until a poll arrives.
  const isBehind = vi.spyOn(updateAgent, "isBehind").mockReturnValue(true);
  void wish.ask(80);
  await pass();
  expect(wish.pending).toBe(80);
  expect(tellOfSilence).not.toHaveBeenCalled();
  isBehind.mockReturnValue(false);
  // The level is set before the poll's last event, so 80 settles the wish in time and only 20
  // leads to a message.
  poll({ level });
  expect(wish.pending).toBeUndefined();
  expect(tellOfSilence).toHaveBeenCalledTimes(timesTold);
});

test("a request for a value that the device already has ends with the first poll after the reply", async () => {
  void wish.ask(20);
  // The request has no reply yet, so this poll can't confirm it, though the device already has 20.
  poll();
  expect(wish.pending).toBe(20);
  answer(reply(0));
  await vi.advanceTimersByTimeAsync(0);
  poll();
  expect(wish.pending).toBeUndefined();
});

test("a request for a value that the device already has ends with the next poll, even if the reply got lost in the background", async () => {
  void wish.ask(20);
  await vi.advanceTimersByTimeAsync(0);
  // The pause falls between request and failure, so the failure counts as a lost answer and not as
  // a refusal.
  phone.pause();
  answer({ kind: "failure", failure: {} });
  await vi.advanceTimersByTimeAsync(0);
  expect(wish.pending).toBe(20);
  poll();
  expect(wish.pending).toBeUndefined();
});

test("if the hub accepts a command but the command then fails, the device's old value is shown again", async () => {
  void wish.ask(80);
  answer(reply(0));
  // The wish must take in the reply first, since that brings the command's id.
  await vi.advanceTimersByTimeAsync(0);
  // The failure of another command leaves the wish alone.
  errorManager.trigger("command:failed", { commandId: "command 6", name: undefined });
  expect(wish.shown).toBe(80);
  errorManager.trigger("command:failed", { commandId: "command 7", name: undefined });
  expect(wish.shown).toBe(20);
});

test.each([
  [
    "a request whose answer gets lost in the background causes no message, since polls show the result",
    false,
    true,
    80,
    1,
  ],
  [
    "a request whose answer gets lost in the background causes no message, even if it was sent right after an earlier return",
    true,
    true,
    80,
    1,
  ],
  [
    "a request whose answer gets lost while the app is open ends with a message",
    false,
    false,
    undefined,
    0,
  ],
  [
    "a request whose answer gets lost ends with a message, even right after a return from the background",
    true,
    false,
    undefined,
    0,
  ],
  [
    "a request whose answer gets lost causes no message if the device has already reacted",
    false,
    false,
    undefined,
    1,
    80,
  ],
])("%s", async (_title, isBehind, isPutAway, pending, closed, reported = 20) => {
  const close = vi.fn();
  // Gives the message a pretend popup, whose `close` shows whether the message is taken back. The
  // subscription is needed only while `noteExplanation` runs.
  const { remove } = PubSubService.subscribe("openPopup", ({ opened }) =>
    opened?.({ close, whenGone() {} }),
  );
  const failure = {};
  // The same object is passed to `answer` below, which ties this message to the failed request.
  noteExplanation(failure, () => showMessage({ title: "", message: "" }));
  remove();
  vi.spyOn(updateAgent, "isBehind").mockReturnValue(isBehind);
  // A pause before the request doesn't count.
  phone.pause();
  void wish.ask(80);
  await vi.advanceTimersByTimeAsync(0);
  if (isPutAway) phone.pause();
  // Setting 20 again changes nothing, but 80 fulfils the wish before the failure arrives, so its
  // message is closed even though the app stayed open.
  device.set({ level: reported });
  answer({ kind: "failure", failure });
  await vi.advanceTimersByTimeAsync(0);
  expect(wish.pending).toBe(pending);
  expect(close).toHaveBeenCalledTimes(closed);
});
