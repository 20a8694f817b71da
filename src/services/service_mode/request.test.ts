/*
 * Runs `requestServiceMode` against the real `serviceMode` model, with `fetch` and the clock
 * replaced. There is no polling here: a test plays the poll itself by calling `updateServiceMode`.
 * `answers` feeds the hub's response codes in order, `sent` collects the requests, and `said`
 * collects toasts and popup messages in one list, so their order and number are checked too.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { PubSubService } from "@/base/bus";
import { endHub } from "@/services/session/lifetime";
import { requestServiceMode, startRefusals } from "./request";
import { serviceMode } from "./service_mode";

const said: unknown[] = [];
PubSubService.subscribe("openToast", (toast) => said.push(toast));
PubSubService.subscribe("openPopup", ({ options }) => said.push(options?.modelParams.message));

/**
 * A test has to assign this before its first request, or the stub works with what the previous
 * test left.
 */
let answers: number[];
const sent: string[] = [];
const start = () => requestServiceMode("Start", startRefusals(), new AbortController().signal);

beforeEach(() => {
  vi.useFakeTimers();
  vi.spyOn(console, "log").mockReturnValue();
  // Polls change the address only from a page about the mode, so the tests begin on one.
  location.hash = "#startServiceMode";
  vi.stubGlobal("fetch", async (url: string) => {
    sent.push(url.slice(url.lastIndexOf("/") + 1));
    return new Response(JSON.stringify({ Response: answers.shift() ?? 0 }));
  });
  // Emptied in place, since the subscriptions are made once and keep pushing to the same array.
  said.length = 0;
  sent.length = 0;
});
afterEach(() => {
  vi.runAllTimers();
  endHub();
});

test.each([
  ["System is armed", 175],
  ["System is offline", 22],
  ["Software update in progress", 208],
  ["Installation in progress, Try again soon.", 204],
])('"%s" is shown once if the hub refuses the service mode with code %i', async (words, code) => {
  answers = [code];
  expect(await start()).toBe(false);
  // This poll only gives the model a mode to compare with. The next one shows a start, but the
  // refusal has already removed "Start" from the open requests, so no toast joins the error
  // message.
  serviceMode.updateServiceMode({ isServiceMode: false, serviceModeEndTime: null });
  serviceMode.updateServiceMode({ isServiceMode: true, serviceModeEndTime: null });
  expect(said).toEqual([words]);
});

test("if polls show the service mode only after an error message, the page about the mode still opens", async () => {
  answers = [0];
  serviceMode.updateServiceMode({ isServiceMode: false, serviceModeEndTime: null });
  // Not awaited yet: the promise settles only once the fake clock has moved on by the full 30
  // seconds of patience.
  const waiting = start();
  await vi.advanceTimersByTimeAsync(30_000);
  expect(await waiting).toBe(false);
  expect(said).toEqual(["Connection timeout. Try again later."]);
  // Running out of time doesn't withdraw the request. "Start" is still open in the model, so this
  // late poll counts as the user's own start.
  serviceMode.updateServiceMode({ isServiceMode: true, serviceModeEndTime: null });
  expect(location.hash).toBe("#serviceMode");
});

test.each([
  ["leads on from the pages about the mode", "#startServiceMode", ["#serviceMode", "#dashboard"]],
  ["leaves every other page open", "#users/editUser&1", ["#users/editUser&1", "#users/editUser&1"]],
])(
  "a poll that shows a requested start or end of the service mode %s",
  async (_what, address, places) => {
    answers = [0, 0];
    location.hash = address;
    serviceMode.updateServiceMode({ isServiceMode: false, serviceModeEndTime: null });
    const seen: string[] = [];
    for (const isServiceMode of [true, false]) {
      await serviceMode.setServiceMode(isServiceMode ? "Start" : "End");
      serviceMode.updateServiceMode({ isServiceMode, serviceModeEndTime: null });
      seen.push(location.hash);
    }
    expect(seen).toEqual(places);
    expect(said).toEqual(["Service mode started", "Service mode ended"]);
  },
);

test("extending a service mode that has ended starts it again", async () => {
  // 318 answers the extension and makes `requestServiceMode` send "Start" instead, which 0
  // accepts.
  answers = [318, 0];
  const held = { isServiceMode: true, serviceModeEndTime: "2026-05-04T10:00:00Z" };
  serviceMode.updateServiceMode(held);
  const waiting = requestServiceMode("Extend", {}, new AbortController().signal);
  await vi.advanceTimersByTimeAsync(1000);
  // The end moves from 10:00 to 12:00, which is what the wait for an extension looks for.
  serviceMode.updateServiceMode({ ...held, serviceModeEndTime: "2026-05-04T12:00:00Z" });
  expect(await waiting).toBe(true);
  expect(sent).toEqual(["ServiceModeExtend", "ServiceModeStart"]);
});

test("extending a service mode that has ended doesn't start it again if the user has left the page", async () => {
  answers = [318];
  const screen = new AbortController();
  const waiting = requestServiceMode("Extend", {}, screen.signal);
  // Aborts before the answer is examined, so 318 leads to no second request.
  screen.abort();
  expect(await waiting).toBe(false);
  await vi.advanceTimersByTimeAsync(1000);
  expect(sent).toEqual(["ServiceModeExtend"]);
});
