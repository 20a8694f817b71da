/*
 * Drives the shared polling policy directly, without real polls or timers, and reads its interval
 * and the events it publishes. The policy keeps its mode and its count of failures from one test
 * to the next, so the order of the tests matters.
 */
import { beforeEach, expect, test, vi } from "vitest";
import { PubSubService } from "@/base/bus";
import { pollingPolicy } from "./polling_policy";

const heard: string[] = [];
PubSubService.subscribe("pollingPolicy:online", () => heard.push("online"));
PubSubService.subscribe("pollingPolicy:offline", () => heard.push("offline"));
pollingPolicy.start();

beforeEach(() => {
  vi.spyOn(console, "log").mockImplementation(() => {});
  heard.length = 0;
});

const fail = (times: number) => {
  for (let i = 0; i < times; i++) pollingPolicy.pollingError();
};

test("the phone counts as offline after five failed polls, even if others succeed in between", () => {
  fail(2);
  pollingPolicy.pollingSuccess();
  fail(2);
  expect([pollingPolicy.get("interval"), ...heard]).toEqual([3000]);
  // One of the five retries is left. The first failure uses it up and publishes the event, the
  // other two are ignored.
  fail(3);
  expect([pollingPolicy.get("interval"), ...heard]).toEqual([8000, "offline"]);

  pollingPolicy.pollingSuccess();
  expect([pollingPolicy.get("interval"), ...heard]).toEqual([3000, "offline", "online"]);
  fail(3);
  expect(pollingPolicy.isOffline()).toBe(false);
  fail(1);
  expect(pollingPolicy.isOffline()).toBe(true);
});

// The row with the unknown name expects 8000 because the row before it set the offline mode. Every
// plain object inherits `toString`, so the policy has to look at own keys only.
test.each([
  ["polls come ten times a second in the installation mode", "installation", 100, false],
  ["polls come only every eight seconds while the hub is offline", "offline", 8000, true],
  [
    "a polling mode with an unknown name doesn't change how often polls come",
    "toString",
    8000,
    true,
  ],
  ["polls come every three seconds in the normal mode", "normal", 3000, false],
])("%s", (_title, status, interval, offline) => {
  PubSubService.publish("setPollingStatus", status);
  expect(pollingPolicy.attributes).toMatchObject({ interval, offline });
});

test("if polls fail in the installation mode, the next successful poll returns to the normal interval", () => {
  pollingPolicy.setInstallationMode();
  // The installation mode leaves the retries alone, so these are the 4 that the normal mode set.
  fail(4);
  expect(pollingPolicy.get("interval")).toBe(8000);
  pollingPolicy.pollingSuccess();
  expect(pollingPolicy.get("interval")).toBe(3000);
});
