import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { PubSubService } from "@/base/bus";
import { blockingPopups } from "@/blocking_popups";
import { digestPincode } from "@/lib/pincode_digest";
import { checkFingerprintAvailable } from "@/lib/plugins_util";
import { storage } from "@/platform/storage";
import { popups } from "@/popups";
import {
  type BlockingPopupName,
  blockingLayerPopupManager,
} from "@/services/popups/blocking_layer_popup_manager";
import { popupManager } from "@/services/popups/popup_manager";
import { endHub } from "@/services/session/lifetime";
import { pincodeService } from "@/services/session/pincode_service";
import { pretendPhone } from "@/testing/pretend_phone";

const phone = pretendPhone();
popupManager.start(popups);
blockingLayerPopupManager.start(blockingPopups);
const digest = await digestPincode("1234");

const type = (keys: string | string[]) => {
  for (const key of keys) document.dispatchEvent(new KeyboardEvent("keydown", { key }));
};
const title = () => document.querySelector("[role=status]")?.textContent;
const buttons = () =>
  Array.from(document.querySelectorAll("button.button"), (el) => el.textContent?.trim());
const tap = (label: string) =>
  Array.from(document.querySelectorAll("button"))
    .find((el) => el.textContent?.trim() === label && !el.closest("[inert]"))
    ?.click();
const isOpen = () => pincodeService.pincodePopupIsBeingShown();
const open = (name: BlockingPopupName, options: object) =>
  PubSubService.publish("openBlockingLayerPopup", { popupName: name, options });

beforeEach(() => {
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"] });
  vi.spyOn(console, "log").mockImplementation(() => {});
  pincodeService.setPinCodeFromServer(digest);
});

afterEach(() => {
  blockingLayerPopupManager.closeAllPrompts();
  popupManager.closePopup("dialog");
  phone.setBiometrics();
  localStorage.clear();
  vi.useRealTimers();
});

test("only the right PIN opens the lock, and a wrong one starts over", async () => {
  const complete = vi.fn();
  open("askPincode", { complete, notShowCancel: true });
  expect(buttons()).toEqual(["Forgot PIN?"]);
  type("1235");
  await vi.waitFor(() => expect(title()).toBe("Wrong code"));
  expect(buttons()).toEqual(["Forgot PIN?"]);

  type(["1", "3", "Backspace", "2"]);
  expect(title()).toBe("Enter your PIN");
  tap("3");
  tap("4");
  await vi.waitFor(() => expect(complete).toHaveBeenCalledWith("1234"));
  expect(isOpen()).toBe(false);
});

test("Delete takes the digits, which are told, and then is Cancel", () => {
  open("askPincode", {});
  const told = () => document.querySelector(".pin-dots + [role=status]")?.textContent;
  type("12");
  expect(told()).toBe("2 / 4");
  for (const [left, count] of [
    ["Delete", "1 / 4"],
    ["Cancel", "0 / 4"],
  ]) {
    tap("Delete");
    expect([buttons(), told()]).toEqual([[left, "Forgot PIN?"], count]);
  }
  tap("Cancel");
  expect(isOpen()).toBe(false);
});

test("one right PIN serves all who have asked for it", async () => {
  const lock = vi.fn();
  const disarm = vi.fn();
  pincodeService.askForPincode(lock, true);
  pincodeService.askForPincode(disarm);
  type("1234");
  await vi.waitFor(() => expect(disarm).toHaveBeenCalledOnce());
  expect(lock).toHaveBeenCalledOnce();
  expect(isOpen()).toBe(false);
});

test("a second message above everything is read after the first", () => {
  const heard: string[] = [];
  for (const message of ["First", "Second", "Third"]) {
    PubSubService.publish("openBlockingLayerPopup", {
      popupName: "message",
      cancelCb: () => heard.push(message),
      options: { modelParams: { title: "", message, button: "OK" } },
    });
  }
  for (const message of ["First", "Second", "Third"]) {
    expect(document.body.textContent).toContain(message);
    tap("OK");
  }
  expect(heard).toEqual(["First", "Second", "Third"]);
  expect(blockingLayerPopupManager.popupStack).toEqual([]);
});

test("a hub switch closes the prompt of the old hub, and leaves the lock", () => {
  const disarm = vi.fn();
  pincodeService.askForPincode(disarm);
  tap("Forgot PIN?");
  PubSubService.publish("hubSwitched", {});
  expect(blockingLayerPopupManager.popupStack).toEqual([]);

  open("askPincode", { notShowCancel: true });
  PubSubService.publish("hubSwitched", {});
  expect(isOpen()).toBe(true);
});

test("what waited for the PIN ends with its session", async () => {
  const complete = vi.fn();
  open("askPincode", { complete, notShowCancel: true });
  endHub();
  type("1234");
  await vi.waitFor(() => expect(isOpen()).toBe(false));
  expect(complete).not.toHaveBeenCalled();
});

test("without the server's PIN the prompt waits for it, ten seconds at most", async () => {
  const complete = vi.fn();
  pincodeService.storedPincode = undefined;
  open("askPincode", { complete });
  type("1234");
  expect(title()).toBe("Verifying");
  expect(buttons()).toEqual([]);
  vi.advanceTimersByTime(10_000);
  expect(title()).toBe("Connection timeout");
  pincodeService.setPinCodeFromServer(digest);
  await vi.waitFor(() => expect(complete).toHaveBeenCalledTimes(1));
});

test("a forgotten PIN keeps the prompt up, whatever happens to the question", () => {
  open("askPincode", { notShowCancel: true });
  const ways: (() => void)[] = [
    () => tap("Cancel"),
    () => type(["Escape"]),
    () => PubSubService.publish("closeBlockingLayerPopup", "dialog"),
    () => popupManager.closeCurrentPopup({}, true),
    () => tap("OK"),
  ];
  for (const leave of ways) {
    tap("Forgot PIN?");
    expect(document.body.textContent).toContain("You will be logged out");
    leave();
    expect(isOpen()).toBe(true);
  }
  expect(location.hash).toBe("#logout");
  expect(storage.get("resetPincodeUserData")).toBeDefined();
});

test("a new PIN is entered twice", () => {
  const change = vi.fn();
  const confirm = (pincode: string) => open("setPincode", { pincode, complete: change });
  open("setPincode", { newPincode: true, complete: confirm });
  expect(title()).toBe("Enter new PIN");
  type("2468");
  expect(title()).toBe("Re-enter your PIN");
  type("2469");
  expect(title()).toBe("Pin code doesn't match");
  type("2468");
  expect(change).toHaveBeenCalledWith("2468");
  expect(isOpen()).toBe(false);
});

test("after the first PIN the phone's biometrics are offered, and then open the lock", async () => {
  const complete = vi.fn();
  phone.setBiometrics("face");
  await checkFingerprintAvailable();
  open("askPincode", { notShowCancel: true });
  type("1234");
  await vi.waitFor(() => expect(document.body.textContent).toContain("Activate Face ID"));
  tap("OK");
  await vi.waitFor(() => expect(storage.get("fingerprint_auth_enabled")).toBe("true"));

  phone.setBiometrics("face", false);
  open("askPincode", { notShowCancel: true, complete });
  const refused = vi.fn();
  const listener = PubSubService.subscribe("fingerprintAuthenticationError", refused);
  await vi.waitFor(() => expect(refused).toHaveBeenCalled());
  listener.remove();
  expect(isOpen()).toBe(true);
  blockingLayerPopupManager.closeAllPrompts();

  phone.setBiometrics("face");
  open("askPincode", { notShowCancel: true, complete });
  await vi.waitFor(() => expect(complete).toHaveBeenCalledTimes(1));
  expect(isOpen()).toBe(false);
});

test("who wants no biometrics is asked for none, and no face opens the lock", async () => {
  phone.setBiometrics("face");
  storage.set("fingerprint_auth_enabled", "false");
  phone.calls.length = 0;
  open("askPincode", { notShowCancel: true });
  await checkFingerprintAvailable();
  await vi.advanceTimersByTimeAsync(1000);
  expect(phone.calls.filter(({ call }) => call === "NativeBiometric.verifyIdentity")).toEqual([]);
  expect(isOpen()).toBe(true);
});
