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

test("the phone is offline after five failures, later after four, until a poll succeeds", () => {
  fail(2);
  pollingPolicy.pollingSuccess();
  fail(2);
  expect([pollingPolicy.get("interval"), ...heard]).toEqual([3000]);
  fail(3);
  expect([pollingPolicy.get("interval"), ...heard]).toEqual([8000, "offline"]);

  pollingPolicy.pollingSuccess();
  expect([pollingPolicy.get("interval"), ...heard]).toEqual([3000, "offline", "online"]);
  fail(3);
  expect(pollingPolicy.isOffline()).toBe(false);
  fail(1);
  expect(pollingPolicy.isOffline()).toBe(true);
});

test.each([
  ["installation", 100, false],
  ["offline", 8000, true],
  ["toString", 8000, true],
  ["normal", 3000, false],
])("the status %s", (status, interval, offline) => {
  PubSubService.publish("setPollingStatus", status);
  expect(pollingPolicy.attributes).toMatchObject({ interval, offline });
});

test("a success after failures in installation mode leads back to the normal pace", () => {
  pollingPolicy.setInstallationMode();
  fail(4);
  expect(pollingPolicy.get("interval")).toBe(8000);
  pollingPolicy.pollingSuccess();
  expect(pollingPolicy.get("interval")).toBe(3000);
});
