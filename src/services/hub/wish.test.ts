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
  ["stays while the hub has only accepted the request", () => answer(reply(0)), 80, true],
  [
    "is replaced by the next value that the hub reports, even another one",
    () => device.set({ level: 50 }),
    50,
    false,
  ],
  ["stays if only the device's name changes", () => device.set({ name: "Lamp" }), 80, true],
  ["is taken back if the request is refused", () => answer(reply(175)), 20, false],
  ["is taken back after a reply without a code", () => answer(reply()), 20, false],
  ["is taken back if the request fails", () => answer({ kind: "failure", failure: {} }), 20, false],
  ["is dropped at a logout", endSession, 20, false],
  ["is dropped at a hub switch", endHub, 20, false],
])("a value that the user has requested %s", async (_name, act, shown, isPending) => {
  void wish.ask(80);
  expect(wish.shown).toBe(80);
  act();
  await vi.advanceTimersByTimeAsync(10_000);
  expect([wish.shown, wish.pending !== undefined]).toEqual([shown, isPending]);
  await vi.advanceTimersByTimeAsync(10_000);
  expect(wish.shown).toBe(device.get("level"));
  expect(tellOfSilence).toHaveBeenCalledTimes(isPending ? 1 : 0);
});

test("of two requested values, every screen shows the last one, even if the first is refused", async () => {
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

test.each<[string, seen: number, shown: number, act: () => void]>([
  ["the hub repeats the old value", 80, 80, () => device.trigger("change")],
  ["the hub reports 80", 80, 80, () => device.set({ level: 80 })],
  ["the hub reports 50", 80, 50, () => device.set({ level: 50 })],
  ["the hub reports nothing in time", 80, 20, () => vi.advanceTimersByTime(20_000)],
  ["the request is refused", 20, 20, () => answer(reply(175))],
])("if 80 is requested and %s, `seen` is %i and `shown` is %i", async (_case, seen, shown, act) => {
  void wish.ask(80);
  act();
  await vi.advanceTimersByTimeAsync(0);
  expect([wish.seen, wish.shown]).toEqual([seen, shown]);
});

test.each([
  ["a device that has reacted by the first poll after a pause causes no message", 80, 0],
  ["a device that hasn't reacted by the first poll after a pause causes a message", 20, 1],
])("%s", async (_title, level, timesTold) => {
  const isBehind = vi.spyOn(updateAgent, "isBehind").mockReturnValue(true);
  void wish.ask(80);
  await vi.advanceTimersByTimeAsync(60_000);
  expect(wish.pending).toBe(80);
  expect(tellOfSilence).not.toHaveBeenCalled();
  device.set({ level });
  isBehind.mockReturnValue(false);
  pollingRecord.pollingModel.trigger("sync");
  expect(wish.pending).toBeUndefined();
  expect(tellOfSilence).toHaveBeenCalledTimes(timesTold);
});

test("if the device already has the requested value, the first poll after the reply ends the request", async () => {
  void wish.ask(20);
  updateAgent.trigger("polling:received");
  expect(wish.pending).toBe(20);
  answer(reply(0));
  await vi.advanceTimersByTimeAsync(0);
  updateAgent.trigger("polling:received");
  expect(wish.pending).toBeUndefined();
});

test("if the hub accepts a command but then reports its failure, the reported value is shown again", async () => {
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
