/*
 * Tests the order of delivery, the handling of errors and the default payload on the one shared
 * bus. Since that bus outlives each test, every subscription is recorded and removed afterwards.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { PubSubService } from "./bus";

declare module "./bus" {
  interface Topics {
    "test:topic": unknown;
  }
}

/**
 * `vi.mock` is moved above the imports, so its factory can only use a variable that `vi.hoisted`
 * has created by then.
 */
const reported = vi.hoisted(() => vi.fn());
vi.mock("./report_error", () => ({ reportError: reported }));

const subscriptions: { remove(): void }[] = [];
const subscribe = (listener: (payload: unknown) => void) => {
  const subscription = PubSubService.subscribe("test:topic", listener);
  subscriptions.push(subscription);
  return subscription;
};

beforeEach(() => reported.mockClear());
afterEach(() => {
  // `splice(0)` empties the list while handing over its entries, so the next test starts with
  // none.
  for (const subscription of subscriptions.splice(0)) subscription.remove();
});

test("a listener that subscribes during a message gets only the next one, after those that subscribed earlier", () => {
  const heard: string[] = [];
  subscribe(() => {
    heard.push("first");
    second.remove();
    // The length is 1 only during the first message, so "late" is subscribed just once.
    if (heard.length === 1) subscribe(() => heard.push("late"));
  });
  const second = subscribe(() => heard.push("second"));
  subscribe(() => heard.push("third"));

  PubSubService.publish("test:topic");
  expect(heard).toEqual(["first", "third"]);
  PubSubService.publish("test:topic");
  expect(heard).toEqual(["first", "third", "first", "third", "late"]);
});

test("if a listener throws, the error is reported, and the next listener still gets the message", () => {
  const error = new Error("broken listener");
  const after = vi.fn();
  subscribe(() => {
    throw error;
  });
  subscribe(after);
  // The payload 0 shows that only null and undefined are replaced by an empty record, not every
  // falsy value.
  PubSubService.publish("test:topic", 0);
  expect(after).toHaveBeenCalledWith(0);
  expect(reported).toHaveBeenCalledWith(error);
});

test("each listener of a message without a payload gets an empty record of its own", () => {
  const payloads: unknown[] = [];
  subscribe((payload) => payloads.push(payload));
  subscribe((payload) => payloads.push(payload));
  PubSubService.publish("test:topic");
  expect(payloads).toEqual([{}, {}]);
  // `toEqual` would also accept one shared object, so identity is checked separately.
  expect(payloads[0]).not.toBe(payloads[1]);
});
