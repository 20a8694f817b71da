/*
 * Runs the plugin functions against a pretend phone that records plugin calls and gives prepared
 * answers. Results are read from those calls, from callbacks, from bus topics and from storage.
 * The device details and the biometric method are remembered between calls, so a phone must be
 * installed before they are read, and both are read again after each test.
 */
import { afterEach, expect, test, vi } from "vitest";
import { PubSubService, type Topic } from "@/base/bus";
import { readDevice } from "@/platform/device";
import { storage } from "@/platform/storage";
import { type PretendPhone, type PretendPhoneOptions, pretendPhone } from "@/testing/pretend_phone";
import * as plugins from "./plugins_util";

let phone: PretendPhone | undefined;

async function usePhone(options?: PretendPhoneOptions): Promise<PretendPhone> {
  phone = pretendPhone(options);
  await readDevice();
  return phone;
}

function listenTo(...topics: Topic[]) {
  const heard = vi.fn();
  for (const topic of topics) PubSubService.subscribe(topic, (payload) => heard(topic, payload));
  return heard;
}

const callsOf = (device: PretendPhone, plugin: string) =>
  device.calls.map(({ call }) => call).filter((call) => call.startsWith(plugin));

// The order matters: the phone goes first, so that the two reads after it replace what was
// remembered from it.
afterEach(async () => {
  phone?.remove();
  phone = undefined;
  await readDevice();
  await plugins.checkFingerprintAvailable();
  localStorage.clear();
});

test("the app tells its own native plugin about a login on Android, but not on an iPhone", async () => {
  plugins.setLoggedIn("true");
  const iphone = await usePhone({ platform: "ios" });
  plugins.setLoggedIn("true");
  iphone.remove();
  const android = await usePhone({ platform: "android" });
  plugins.setLoggedIn("true");
  // `setLoggedIn` isn't awaited here, so the call may reach the plugin a little later. The
  // iPhone's list is checked only after this wait.
  await vi.waitFor(() =>
    expect(callsOf(android, "ZolNativePlugin")).toEqual(["ZolNativePlugin.setLoggedIn"]),
  );
  expect(callsOf(iphone, "ZolNativePlugin")).toEqual([]);
});

// The columns are the permission before the question, the permission after it, and the one
// callback that must run.
test.each([
  ["a number is dialled if the app may already make calls", "granted", "granted", "called"],
  ["a number is dialled once the user has permitted calls", "prompt", "granted", "called"],
  ["no number is dialled if the user forbids calls", "denied", "denied", "no permission"],
])("%s", async (_title, before, after, outcome) => {
  const device = await usePhone({
    answers: {
      "CallNumber.checkPermissions": { callPhone: before },
      "CallNumber.requestPermissions": { callPhone: after },
    },
  });
  const heard = listenTo("pincodePopup:setSkipOnResume");
  const told = vi.fn();
  await plugins.dialNumber(
    "112",
    () => told("called"),
    () => told("failed"),
    () => told("no permission"),
  );
  expect(told.mock.calls).toEqual([[outcome]]);
  // The topic is published just before the system's question, so it is missing only where the
  // permission was already granted.
  expect(heard).toHaveBeenCalledTimes(before === "granted" ? 0 : 1);
  expect(callsOf(device, "CallNumber.call")).toHaveLength(outcome === "called" ? 1 : 0);
});

test("the user is asked for a fingerprint or face only after the phone has said which it can read", async () => {
  const heard = listenTo("fingerprintActivationSuccess", "fingerprintAuthenticationError");
  // Calls with `activation` set, which is what stores the flag after a success.
  const activate = () =>
    plugins.showFingerprintAuth(true, "fingerprintActivationSuccess", "fingerprintActivationError");
  const device = await usePhone({ platform: "ios" });
  device.setBiometrics("face");
  await activate();
  // No method is known yet, so the function returns early and publishes neither success nor error.
  expect(heard).not.toHaveBeenCalled();

  await plugins.checkFingerprintAvailable();
  expect(plugins.getDeviceAuthenticationMethodText()).toBe("Face ID");
  await activate();
  expect(heard).toHaveBeenLastCalledWith("fingerprintActivationSuccess", {});
  expect(storage.get("fingerprint_auth_enabled")).toBe("true");

  // Cleared so that the last check shows that a failed authentication doesn't store the flag
  // again.
  storage.remove("fingerprint_auth_enabled");
  // The face is still set up, but the verification now fails, which leads to the error topic.
  device.setBiometrics("face", false);
  await plugins.showFingerprintAuth(
    false,
    "fingerprintAuthenticationSuccess",
    "fingerprintAuthenticationError",
  );
  expect(heard).toHaveBeenLastCalledWith("fingerprintAuthenticationError", expect.any(Error));
  expect(storage.get("fingerprint_auth_enabled")).toBeUndefined();
});
