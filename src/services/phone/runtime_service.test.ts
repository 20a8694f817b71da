/*
 * Reads settings through the runtime service, first from the build's own `appProperties`, then
 * from an object that a test puts in its place.
 */
import { afterEach, expect, test } from "vitest";
import { runtimeService } from "./runtime_service";

/**
 * Kept so that a test which replaces the whole object can't affect the next one.
 */
const delivered = globalThis.appProperties;

afterEach(() => {
  globalThis.appProperties = delivered;
});

test("the settings of the delivered build can be read", () => {
  expect(runtimeService.getDomain() + runtimeService.getAPI()).toMatch(
    /^https:\/\/[^/]+\/ORX\.API\/API\/$/,
  );
  expect(runtimeService.get("isHubRegistrationEnabled")).toBe("true");
  expect(runtimeService.get("cameraCredentialKey")).toBeTruthy();
});

test("a setting of zero is returned as zero, and a missing one as undefined", () => {
  globalThis.appProperties = { requestsTimeout: 0 };
  expect(runtimeService.get("requestsTimeout")).toBe(0);
  expect(runtimeService.get("ipdPlayTimeout")).toBeUndefined();
});
