/*
 * Checks which parts of a screen can be tapped while something waits, using a small page with the
 * real popup manager and router. `free` lists the buttons outside any `inert` element, so its
 * result shows how far a spinner reaches. `goTo` changes the screen, and `answer` ends the request
 * started last. The page, the router and the popup manager are shared by all tests, so a test
 * whose requests stay unanswered leaves the screen at its end to get rid of their spinners.
 */
import Backbone from "backbone";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { PubSubService } from "@/base/bus";
import { fromHere, ScreenRouter } from "@/lib/screen_router";
import { popups } from "@/popups";
import { popupManager } from "@/services/popups/popup_manager";
import { endHub } from "@/services/session/lifetime";
import { coverScreen, coverUntil, forbidWaits, withSpinner } from "./waits";

document.body.innerHTML = `<div class="body-container"><div class="js-main-container">
  <header><button id="back"></button><div class="header-end"><button id="save"></button></div></header>
  <main class="js-content"><button id="field"></button></main><footer><a id="home"></a></footer>
</div></div><div class="popups-container"></div>`;
popupManager.start(popups);
const router = new ScreenRouter();
for (const address of ["history", "users", "dashboard"])
  router.addRoute(address, address, () => {});
// With `silent`, no route runs for the page's initial address.
Backbone.history.start({ silent: true });

/** The buttons that can still be tapped. */
const free = () =>
  ["back", "save", "field", "home"].filter(
    (id) => !document.getElementById(id)?.closest("[inert]"),
  );
/**
 * `loadUrl` runs the route without changing the address bar. Advancing by 0 ms then runs the
 * timers that are already due.
 */
const goTo = (address: string) => {
  Backbone.history.loadUrl(address);
  vi.advanceTimersByTime(0);
};

let answer: () => void;
const request = () =>
  new Promise<void>((resolve) => {
    // Each new request overwrites this, so a test with two requests has to save the first
    // function.
    answer = resolve;
  });

beforeEach(() => {
  vi.useFakeTimers();
  vi.spyOn(console, "log").mockReturnValue();
  // Has to come after the fake timers are on, since `goTo` advances them.
  goTo("history");
});
afterEach(() => vi.useRealTimers());

test("the spinner covers only the screen that waits, and closes when the user leaves it", async () => {
  const heard = vi.fn();
  const pending = withSpinner(request).then(heard);
  expect(free()).toEqual(["back", "home"]);
  // The back key leaves the screen at once, without closing the spinner first.
  expect(popupManager.leaveTop()).toBe(false);
  goTo("dashboard");
  expect(free()).toEqual(["back", "save", "field", "home"]);
  // Leaving closes the spinner but doesn't settle the promise: the caller still hears the answer
  // when it comes.
  expect(heard).not.toHaveBeenCalled();
  answer();
  await pending;
  expect(heard).toHaveBeenCalled();
});

test("a screen that waits as soon as it opens gets a spinner, even if header and footer are replaced at the same time", () => {
  void withSpinner(request);
  const frame = document.querySelector(".js-main-container");
  const next = frame?.cloneNode(true) as Element;
  // The copy is cleared of `inert` and of the spinner, so it looks like a newly drawn screen, and
  // only the second wait can cover it.
  for (const part of [next, ...next.querySelectorAll("*")]) part.removeAttribute("inert");
  next.querySelector(".wait")?.remove();
  // Calls `loadUrl` directly instead of `goTo`, so that the frame is replaced and the new wait
  // starts before any timer of the screen change runs.
  Backbone.history.loadUrl("users");
  frame?.replaceWith(next);
  void withSpinner(request);
  vi.advanceTimersByTime(0);
  expect(free()).toEqual(["back", "home"]);
  goTo("dashboard");
});

test("with `mustStay`, the spinner covers header and footer, too, and the back key does nothing", async () => {
  const reading = withSpinner(request);
  const endReading = answer;
  const paying = withSpinner(request, { mustStay: true });
  expect(free()).toEqual([]);
  // True means that the back key has been dealt with, so the screen stays.
  expect(popupManager.leaveTop()).toBe(true);
  answer();
  await paying;
  // The first request is still running, so its lighter cover remains, with back and home free.
  expect(free()).toEqual(["back", "home"]);
  endReading();
  await reading;
  expect(popupManager.isPopupOpen()).toBe(false);

  void withSpinner(request, { mustStay: true });
  goTo("dashboard");
  expect(popupManager.isPopupOpen()).toBe(false);
});

test.each<[what: string, end: (way: AbortController) => void]>([
  ["the wait ends", (way) => way.abort()],
  ["the hub is switched", endHub],
])("with `coverUntil`, a spinner also covers the next screens, until %s", async (_what, end) => {
  const way = new AbortController();
  coverUntil(way.signal);
  for (const address of ["users", "dashboard"]) {
    goTo(address);
    // Lets pending promise callbacks run before the check, since no timer is awaited here.
    await Promise.resolve();
    expect(free()).toEqual(["back", "home"]);
  }
  end(way);
  // One more change of screen shows that the spinner doesn't return after the end.
  goTo("users");
  await Promise.resolve();
  expect(free()).toHaveLength(4);
});

test("an alarm hides the spinner, which comes back once the alarm is over", () => {
  let isAlarm = false;
  forbidWaits(() => isAlarm);
  void withSpinner(request);
  isAlarm = true;
  // Changing `isAlarm` does nothing by itself; `coverScreen` makes the rule be asked again.
  coverScreen();
  expect(free()).toHaveLength(4);
  isAlarm = false;
  coverScreen();
  expect(free()).toHaveLength(2);
  // A logout closes every popup. The next login must get its spinner all the same.
  PubSubService.publish("session:logout", {});
  goTo("users");
  void withSpinner(request);
  expect(free()).toHaveLength(2);
  goTo("dashboard");
});

test("after an answer, `fromHere` leads to another page only if the user is still on the same screen", () => {
  const back = vi.fn();
  PubSubService.subscribe("routeBack", back);
  const here = fromHere();
  here.goBack();
  expect(back).toHaveBeenCalledOnce();
  goTo("dashboard");
  // `goTo` leaves the hash alone, so a different hash at the end could only come from `here.goTo`.
  const before = location.hash;
  here.goBack();
  here.goTo("#users");
  expect(here.isHere()).toBe(false);
  expect(back).toHaveBeenCalledOnce();
  expect(location.hash).toBe(before);
});
