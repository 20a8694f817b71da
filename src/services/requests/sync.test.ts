/*
 * Runs `post` against a stubbed `fetch` and checks the outcome, the request that was sent, the
 * calls to the error manager and the opening and closing of the spinner. Each test gives `answer`
 * an implementation, which `fetch` then runs, while a bus subscriber logs popups in `popups`. The
 * clock is fake and moves only when a test advances it, so time limits and the window for
 * duplicates can be tested exactly. `post` remembers the last request between tests, which is why
 * each test starts at a later time.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { PubSubService } from "@/base/bus";
import { wait } from "@/lib/wait";
import { beforeHubEnds, endHub } from "@/services/session/lifetime";
import { errorManager } from "./error_manager";
import { post } from "./sync";
import { withSpinner } from "./waits";

// A browser refuses a request whose headers have such letters.
vi.mock("@/platform/device", () => ({ getDevice: () => ({ model: "荣耀 9", version: "14" }) }));

const account = { userName: "ann@home.example", password: "secret" };
const answer = vi.fn<(url: string, init: RequestInit) => Promise<Response>>();
const popups: string[] = [];
let now = 0;

/**
 * Makes a new `Response` at each call, since a body can be read only once. A string is sent as it
 * stands, which allows broken JSON.
 */
const reply =
  (body: object | string, status = 200) =>
  async () =>
    new Response(typeof body === "string" ? body : JSON.stringify(body), { status });
/**
 * Stays pending until the request's time limit aborts the signal, then rejects as a real `fetch`
 * would.
 */
const never = (_url: string, { signal }: RequestInit) =>
  new Promise<Response>((_resolve, reject) =>
    signal?.addEventListener("abort", () => reject(new Error("aborted"))),
  );

beforeEach(() => {
  // Ten seconds is far more than the default duplicate window of 500 ms, so a test may repeat the
  // last request of the test before it.
  now += 10_000;
  vi.useFakeTimers({ now });
  vi.stubGlobal("fetch", answer);
  vi.stubGlobal("appProperties", { domain: "https://cloud.home.example/", api: "ORX.API/API/" });
  vi.spyOn(console, "log").mockImplementation(() => {});
  vi.spyOn(errorManager, "triggerError").mockImplementation(() => {});
  vi.spyOn(errorManager, "triggerGeneralError").mockImplementation(() => {});
  // The array is emptied in place because the subscriber below keeps writing to the same one.
  popups.length = 0;
});
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});
// Logs an opening as `+name` and a closing as `-name`, so the order of the entries can be checked,
// too.
PubSubService.subscribe("openPopup", ({ popupName, opened }) => {
  popups.push(`+${popupName}`);
  opened?.({ close: () => popups.push(`-${popupName}`), whenGone() {} });
});

test("a request is sent as JSON, and its reply goes to the caller even if it is a refusal", async () => {
  answer.mockImplementation(reply({ Response: 2 }));
  const outcome = await post("panels/GetUserPanels", account, { spinner: true });
  const [url, init] = answer.mock.calls.at(-1) ?? [];
  expect(url).toMatch(/^https:.*\/ORX\.API\/API\/panels\/GetUserPanels$/);
  // Each of the two letters outside printable ASCII becomes a question mark, while the space and
  // the 9 stay.
  expect(init).toMatchObject({
    method: "POST",
    headers: { validatorType: "1", DeviceModel: "?? 9", DeviceVersion: "14" },
  });
  expect(JSON.parse(String(init?.body))).toEqual(account);
  expect(outcome).toMatchObject({ kind: "reply", reply: { Response: 2 } });
  expect(errorManager.triggerError).toHaveBeenCalledWith(2, url, "GetUserPanels");
  expect(popups).toEqual(["+spinner", "-spinner"]);
});

test("the same request isn't sent twice at the same time, except for polls or after a failure", async () => {
  answer.mockClear().mockImplementation(reply({ Response: 0 }));
  // Both calls start in the same tick, so the second finds the same URL and body with an age of 0
  // ms.
  const twice = [post("panels/GetUserPanels", account), post("panels/GetUserPanels", account)];
  expect((await Promise.all(twice)).map(({ kind }) => kind)).toEqual(["reply", "duplicate"]);
  answer.mockImplementationOnce(reply("", 500));
  expect((await post("panels/SetDefaultPanel", { ...account, panelId: 7 })).kind).toBe("failure");
  // The clock hasn't moved since the failure, so this request passes only because a failure makes
  // `post` forget the last one.
  expect((await post("panels/SetDefaultPanel", { ...account, panelId: 7 })).kind).toBe("reply");
  await Promise.all([
    post("systemstatus/getState", account),
    post("systemstatus/getState", account),
  ]);
  // One of the two equal requests, the failed one and its retry, and both polls make 1 + 2 + 2 =
  // 5.
  expect(answer).toHaveBeenCalledTimes(5);
});

test.each([
  ["an HTTP error", reply("<html>", 500), { status: 500 }],
  ["a reply that can't be read", reply('{"Response":'), { status: 200 }],
  ["the reply `null`", reply("null"), { status: 200 }],
  ["a missing answer", never, { statusText: "timeout" }],
])("%s makes a request fail, and opens one message", async (_what, implementation, failure) => {
  answer.mockImplementation(implementation);
  const pending = post("panels/GetUserPanels", account, { timeout: 200, spinner: true });
  // 250 ms is past the limit of 200 ms, so the request without an answer is aborted. The other
  // cases have failed before that.
  await vi.advanceTimersByTimeAsync(250);
  expect(await pending).toMatchObject({ kind: "failure", failure });
  expect(errorManager.triggerGeneralError).toHaveBeenCalledTimes(1);
  expect(popups.at(-1)).toBe("-spinner");
});

test("an answer for an ended session is dropped, but its spinner closes", async () => {
  const noteCommand = vi.spyOn(errorManager, "setLastGuid");
  answer.mockImplementation(reply({ Response: 2, Value: "other-session" }));
  const pending = post("panels/GetUserPanels", account, { spinner: true });
  // The session ends while the request is under way, so the session number that `post` noted at
  // the start no longer matches.
  endHub();
  expect(await pending).toEqual({ kind: "outdated" });
  expect(errorManager.triggerError).not.toHaveBeenCalled();
  // The reply has a `Value`, which would be registered as the last command if the session were
  // still the same.
  expect(noteCommand).not.toHaveBeenCalled();
  expect(popups).toEqual(["+spinner", "-spinner"]);
});

test("at a hub switch, a request that ends something on the old hub is sent even if the page reloads", async () => {
  answer.mockClear().mockImplementation(reply({ Response: 0 }));
  // The panel number differs in each call, or else the later ones would be dropped as duplicates.
  const send = (panelId: number) => void post("panels/SetDefaultPanel", { ...account, panelId });
  send(1);
  const ending = beforeHubEnds(() => send(2));
  endHub();
  ending.remove();
  send(3);
  // Nothing is awaited before this check: the requests must reach `fetch` in the same tick, as a
  // page that reloads would not wait for them.
  expect(answer.mock.calls.map(([, { keepalive }]) => keepalive)).toEqual([false, true, false]);
});

test("nothing is sent to a server without encryption", async () => {
  answer.mockClear();
  vi.stubGlobal("appProperties", { domain: "http://cloud.home.example/" });
  const outcome = await post("panels/GetUserPanels", account);
  expect(outcome.kind).toBe("failure");
  expect(answer).not.toHaveBeenCalled();
});

test("a refusal whose code is in `doNotThrowErrorIn` opens no general message", async () => {
  answer.mockImplementation(reply({ Response: 22 }));
  await post("panels/GetUserPanels", account, { doNotThrowErrorIn: [22] });
  expect(errorManager.triggerError).not.toHaveBeenCalled();
});

test("if two requests run at once, the spinner stays until both have ended", async () => {
  // The implementations are used up in the order of the calls: the first request takes 200 ms, the
  // second fails after 100 ms.
  answer.mockImplementationOnce(() => wait(200).then(reply({ Response: 0 })));
  answer.mockImplementationOnce(() => wait(100).then(reply("<html>", 500)));
  const both = [
    post("panels/GetUserPanels", account, { spinner: true }),
    withSpinner(() => post("panels/SetDefaultPanel", { ...account, panelId: 7 })),
  ];
  // At 150 ms the second request has ended and the first has not. At 250 ms both have.
  await vi.advanceTimersByTimeAsync(150);
  expect(popups).toEqual(["+spinner"]);
  await vi.advanceTimersByTimeAsync(100);
  await Promise.all(both);
  expect(popups).toEqual(["+spinner", "-spinner"]);
});
