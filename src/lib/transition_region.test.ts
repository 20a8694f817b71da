/*
 * Checks how `TransitionRegion` moves from one screen to the next: animated, queued, at once, or
 * broken off. A fresh region is made for each test, and the fake timers stand still until a test
 * advances them. A transition therefore goes on only when a test fires its end events, lets the
 * time limit pass or removes the region.
 */
import { html } from "lit-html";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { View } from "@/base/view";
import { TransitionRegion } from "./transition_region";

class Home extends View {
  override template() {
    return html`home`;
  }
}
class Device extends View {
  override template() {
    return html`device ${this.data}`;
  }
}

let region: TransitionRegion;
beforeEach(() => {
  vi.useFakeTimers();
  // `show` logs a line for each screen it shows.
  vi.spyOn(console, "log").mockImplementation(() => {});
  region = new TransitionRegion({ el: document.createElement("main") });
});
afterEach(() => void vi.useRealTimers());

/**
 * The event is sent to each screen's own element, as the region ignores end events that come from
 * elements inside a screen. Advancing by 0 ms then lets the promise callbacks run, which remove
 * the old screen and show the queued ones.
 */
const endTransitions = () => {
  for (const child of region.el?.children ?? []) child.dispatchEvent(new Event("transitionend"));
  return vi.advanceTimersByTimeAsync(0);
};

test("both screens are shown during a transition, and when going back the new screen comes from the left", async () => {
  // The first screen has nothing to replace, so it is put in place without a transition.
  region.showInstance(Home);
  expect(region.inProgress).toBe(false);
  const home = region.currentView;
  region.showInstance(Device, { data: 1 }, { direction: true });
  // With a truthy `direction`, the new screen starts at "out" and the old one will leave to "in".
  // Going forward, it is the other way round.
  expect(region.currentView?.el.className).toBe("trans slide out");
  expect(region.el?.textContent).toBe("homedevice 1");
  // The classes for the end position are set in a timeout, after the browser has laid out the
  // start position.
  await vi.advanceTimersByTimeAsync(1);
  expect(region.currentView?.el.className).toBe("trans slide center");
  expect(home?.el.className).toBe("trans slide in");
  await endTransitions();
  expect(region.el?.textContent).toBe("device 1");
  expect(region.currentView?.el.className).toBe("");
  expect(home?.isRemoved).toBe(true);
});

test("screens that are opened during a transition wait for its end, and the last one stays", async () => {
  region.showInstance(Home);
  region.showInstance(Device, { data: 1 }, { key: 1 });
  const second = region.showInstance(Device, { data: 2 }, { key: 2 });
  // The class and key are compared with the last queued screen, not with the one on show, so the
  // same view is returned and nothing is added to the queue.
  expect(region.showInstance(Device, { data: 2 }, { key: 2 })).toBe(second);
  expect(region.currentView).not.toBe(second);
  // A screen that the user has left takes no taps.
  expect(region.currentView?.el.inert).toBe(true);
  region.showInstance(Device, { data: 3 }, { key: 3 });
  // Going back to a screen before the transitions have ended works, too.
  const last = region.showInstance(Device, { data: 2 }, { key: 2 });
  // The queue is now 2, 3, 2. One round of end events swaps in the first two without animation and
  // starts the transition from 3 to the last 2, so both of these are in the region.
  await endTransitions();
  expect(region.currentView).toBe(last);
  expect(last?.el.inert).toBeFalsy();
  expect(region.el?.textContent).toBe("device 3device 2");
});

test("without an animation, the new screen replaces the old one at once", () => {
  const home = region.showInstance(Home);
  region.showInstance(Device, { data: 1 }, { skipAnimation: true });
  expect(region.el?.textContent).toBe("device 1");
  expect(region.currentView?.el.className).toBe("");
  expect([home?.isRemoved, region.inProgress]).toEqual([true, false]);
});

test("a transition ends by itself if the browser never reports its end", async () => {
  region.showInstance(Home);
  region.showInstance(Device, { data: 1 });
  // Longer than the 800 ms after which a transition is ended without its event.
  await vi.advanceTimersByTimeAsync(1000);
  expect(region.inProgress).toBe(false);
  expect(region.el?.textContent).toBe("device 1");
});

test("a screen that follows once the region was emptied doesn't wait for a broken-off transition", async () => {
  region.showInstance(Home);
  region.showInstance(Device, { data: 1 });
  region.remove();
  // Removing the views ends their transition, but `inProgress` is reset in a promise callback,
  // which has to run before the next screen is shown.
  await vi.advanceTimersByTimeAsync(0);
  region.showInstance(Device, { data: 2 });
  expect(region.el?.textContent).toBe("device 2");
});
