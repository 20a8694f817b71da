/*
 * Drives routers through Backbone's shared history, without a real change of the browser's
 * address. Opening an address runs the matching route, which first aborts the previous visit, even
 * one of another router. Fake timers control when the awaited data is noticed.
 */
import Backbone from "backbone";
import { expect, test, vi } from "vitest";
import { ProtectedRouter } from "./protected_router";
import { ScreenRouter } from "./screen_router";
import { waitUntil } from "./wait";

// With `silent`, starting the history doesn't load a route for the present address.
Backbone.history.start({ silent: true });
const open = (address: string) => Backbone.history.loadUrl(address);

test("a screen that waits for its data isn't shown if the user goes to another address meanwhile", async () => {
  vi.useFakeTimers();
  const [main, login] = [new ScreenRouter(), new ScreenRouter()];
  const shown = vi.fn();
  let hasData = false;
  main.addRoute("history", "history", async ({ ended }) => {
    if (await waitUntil(() => hasData, ended)) shown("history");
  });
  login.addRoute("login", "login", () => shown("login"));
  main.on("shown", () => shown("main is there"));

  open("history");
  await vi.advanceTimersByTimeAsync(1000);
  open("login");
  hasData = true;
  await vi.advanceTimersByTimeAsync(1000);
  expect(shown.mock.calls).toEqual([["login"]]);

  open("history");
  await vi.advanceTimersByTimeAsync(0);
  expect(shown.mock.calls.slice(1)).toEqual([["history"], ["main is there"]]);
  // The aborted wait must not leave a polling timer behind.
  expect(vi.getTimerCount()).toBe(0);
  vi.useRealTimers();
});

test("a screen behind the login is shown only to a logged-in user", async () => {
  const show = vi.fn();
  let isLoggedIn = false;
  const router = new ProtectedRouter((run) => {
    if (isLoggedIn) run();
  });
  router.addRoute("users/:id", "users", ({ address }) => show(address));
  open("users/5");
  expect(show).not.toHaveBeenCalled();
  isLoggedIn = true;
  // The route gets the address whole: still percent-encoded and with its query.
  open("users/Front%20door?tag=1");
  expect(show).toHaveBeenCalledWith("users/Front%20door?tag=1");
});
