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
import { type Wish, wishFor } from "./wish";

type Answer = Outcome<{ Response?: number; Value?: unknown }>;
const reply = (Response?: number): Answer => ({
  kind: "reply",
  reply: { Response, Value: "command 7", url: "", apiMethod: "" },
});

const device = new Backbone.Model<{ level?: number; name?: string }>();
const tellOfSilence = vi.fn();
let answer: (outcome: Answer) => void;
let replaced: number | undefined;
let wish: Wish<number>;

beforeEach(() => {
  vi.useFakeTimers();
  tellOfSilence.mockClear();
  endHub();
  device.set({ level: 20 });
  wish = wishFor("level", {
    report: () => device.get("level"),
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
  ["it is under way until the hub reports", () => answer(reply(0)), 80, true],
  ["a report on the way to it ends the wait", () => device.set({ level: 50 }), 50, false],
  ["news of something else don't", () => device.set({ name: "Lamp" }), 80, true],
  ["a refusal takes it back", () => answer(reply(175)), 20, false],
  ["a reply without a code is none", () => answer(reply()), 20, false],
  ["a lost request takes it back", () => answer({ kind: "failure", failure: {} }), 20, false],
  ["it ends with the session", endSession, 20, false],
  ["it stays with its hub", endHub, 20, false],
])("%s", async (_name, act, shown, isPending) => {
  void wish.ask(80);
  expect(wish.shown).toBe(80);
  act();
  await vi.advanceTimersByTimeAsync(10_000);
  expect([wish.shown, wish.pending !== undefined]).toEqual([shown, isPending]);
  await vi.advanceTimersByTimeAsync(10_000);
  expect(wish.shown).toBe(device.get("level"));
  expect(tellOfSilence).toHaveBeenCalledTimes(isPending ? 1 : 0);
});

test("the last of several wishes counts, and every screen has the same", async () => {
  void wish.ask(80);
  const answerFirst = answer;
  void wish.ask(0);
  expect(replaced).toBe(80);
  answerFirst(reply(175));
  await vi.advanceTimersByTimeAsync(0);
  expect(wishFor("level", {} as never)).toBe(wish);
  expect(wish.shown).toBe(0);
});

test("the old value counts as seen for half a second after a report has changed it", async () => {
  device.set({ level: 50 });
  expect([wish.seen, wish.shown]).toEqual([20, 50]);
  // The user opens a page that shows the new value.
  wish.look();
  expect(wish.seen).toBe(50);
  device.set({ level: 0 });
  await vi.advanceTimersByTimeAsync(499);
  expect(wish.seen).toBe(50);
  await vi.advanceTimersByTimeAsync(1);
  expect(wish.seen).toBe(0);
});

test.each<[string, () => void, seen: number, shown: number]>([
  ["the hub repeats the old value", () => device.trigger("change"), 80, 80],
  ["the hub reports the requested value", () => device.set({ level: 80 }), 80, 80],
  ["the hub reports a step on the way to it", () => device.set({ level: 50 }), 80, 50],
  ["the hub reports nothing in time", () => vi.advanceTimersByTime(20_000), 80, 20],
  ["the request is refused", () => answer(reply(175)), 20, 20],
])("80 is requested, and %s: the user has seen %i", async (_name, act, seen, shown) => {
  void wish.ask(80);
  act();
  await vi.advanceTimersByTimeAsync(0);
  expect([wish.seen, wish.shown]).toEqual([seen, shown]);
});

test.each([
  ["reports the requested value", 80, 0],
  ["reports nothing new", 20, 1],
])(
  "the time runs out in a pause, and the first poll after it %s",
  async (_name, level, timesTold) => {
    const isBehind = vi.spyOn(updateAgent, "isBehind").mockReturnValue(true);
    void wish.ask(80);
    await vi.advanceTimersByTimeAsync(60_000);
    expect([wish.pending, tellOfSilence.mock.calls.length]).toEqual([80, 0]);
    device.set({ level });
    isBehind.mockReturnValue(false);
    pollingRecord.pollingModel.trigger("sync");
    expect([wish.pending, tellOfSilence.mock.calls.length]).toEqual([undefined, timesTold]);
  },
);

test("the device is there already: the next poll after the reply ends the wait", async () => {
  void wish.ask(20);
  updateAgent.trigger("polling:received");
  expect(wish.pending).toBe(20);
  answer(reply(0));
  await vi.advanceTimersByTimeAsync(0);
  updateAgent.trigger("polling:received");
  expect(wish.pending).toBeUndefined();
});

test("the hub took the command but couldn't carry it out", async () => {
  void wish.ask(80);
  answer(reply(0));
  await vi.advanceTimersByTimeAsync(0);
  errorManager.trigger("command:failed", { commandId: "command 6", name: undefined });
  expect(wish.shown).toBe(80);
  errorManager.trigger("command:failed", { commandId: "command 7", name: undefined });
  expect(wish.shown).toBe(20);
});

test.each([
  ["goes on without a message if the phone was put away meanwhile", false, true, 80, 1],
  ["ends with a message if the phone stayed in use", false, false, undefined, 0],
  ["ends with a message if no poll has returned since an earlier pause", true, true, undefined, 0],
])("a request whose answer gets lost %s", async (_title, wasBehind, isBehind, pending, closed) => {
  const close = vi.fn();
  const { remove } = PubSubService.subscribe("openPopup", ({ opened }) =>
    opened?.({ close, whenGone() {} }),
  );
  const failure = {};
  noteExplanation(failure, () => showMessage({ title: "", message: "" }));
  remove();
  vi.spyOn(updateAgent, "isBehind").mockReturnValueOnce(wasBehind).mockReturnValue(isBehind);
  void wish.ask(80);
  answer({ kind: "failure", failure });
  await vi.advanceTimersByTimeAsync(0);
  expect(wish.pending).toBe(pending);
  expect(close).toHaveBeenCalledTimes(closed);
});
