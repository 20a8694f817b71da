/*
 * Drives the PIN prompts through the real popup managers, on a pretended phone and with a faked
 * clock. A typical test opens a prompt, sends key presses to the document, and then looks at the
 * title, the buttons and the callbacks. The prompt compares the digest of the typed digits with
 * `pincodeService.storedPincode`. That takes asynchronous steps, so results are awaited with
 * `vi.waitFor`. Tests about a slow server clear the stored digest and deliver it later, and tests
 * about leaving the app pause and resume the phone in between.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { PubSubService } from "@/base/bus";
import { Vent } from "@/base/vent";
import { blockingPopups } from "@/blocking_popups";
import { digestPincode } from "@/lib/pincode_digest";
import { checkFingerprintAvailable } from "@/lib/plugins_util";
import { storage } from "@/platform/storage";
import { popups } from "@/popups";
import { appState } from "@/services/navigation/app_state";
import { updateAgent } from "@/services/polling/update_agent";
import {
  type BlockingPopupName,
  blockingLayerPopupManager,
} from "@/services/popups/blocking_layer_popup_manager";
import { popupManager } from "@/services/popups/popup_manager";
import { idleTime } from "@/services/session/idle_watch";
import { endHub } from "@/services/session/lifetime";
import { pincodeService } from "@/services/session/pincode_service";
import { type PretendPhone, pretendPhone } from "@/testing/pretend_phone";

let phone: PretendPhone;
popupManager.start(popups);
blockingLayerPopupManager.start(blockingPopups);
/**
 * The service is given this digest and not the PIN, so "1234" is the right PIN in all tests that
 * don't set another.
 */
const digest = await digestPincode("1234");

/**
 * A string is typed character by character, so a key with a longer name, such as "Backspace", has
 * to come in an array.
 */
const type = (keys: string | string[]) => {
  for (const key of keys) document.dispatchEvent(new KeyboardEvent("keydown", { key }));
};
/**
 * Takes the first status element, which is the prompt's title. The count of digits is in another
 * one, behind the dots.
 */
const title = () => document.querySelector("[role=status]")?.textContent;
/**
 * The keys with the digits lack the class `button`, so they aren't listed here, though `tap` finds
 * them.
 */
const buttons = () =>
  Array.from(document.querySelectorAll("button.button"), (el) => el.textContent?.trim());
/**
 * A popup can cover another one that has a button with the same text. The covered one is inert, so
 * a user couldn't reach it.
 */
const tap = (label: string) =>
  Array.from(document.querySelectorAll("button"))
    .find((el) => el.textContent?.trim() === label && !el.closest("[inert]"))
    ?.click();
/** How often the app has asked for a finger or face. */
const asked = () =>
  phone.calls.filter(({ call }) => call === "NativeBiometric.verifyIdentity").length;
/**
 * Counts the prompts for a new PIN as well as those that ask for the current one.
 */
const isOpen = () => pincodeService.pincodePopupIsBeingShown();
const open = (name: BlockingPopupName, options: object) =>
  PubSubService.publish("openBlockingLayerPopup", { popupName: name, options });

beforeEach(() => {
  phone = pretendPhone();
  // `Date` is faked along with the timers because the prompt measures the wait for the server with
  // it. `vi.waitFor` also moves this clock a little with each check, so it isn't standing still
  // during a wait.
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout", "Date"] });
  vi.spyOn(console, "log").mockImplementation(() => {});
  pincodeService.setPinCodeFromServer(digest);
});

afterEach(() => {
  // Prompts are closed while the phone and the clock they were opened with still exist.
  blockingLayerPopupManager.closeAllPrompts();
  popupManager.closePopup("dialog");
  phone.remove();
  localStorage.clear();
  vi.useRealTimers();
});

test("after a wrong PIN the user can try again, and the right PIN unlocks the app", async () => {
  const complete = vi.fn();
  open("askPincode", { complete, notShowCancel: true });
  expect(buttons()).toEqual(["Forgot PIN?"]);
  // With one digit typed twice, the last one doesn't begin the next try.
  type("1123");
  await vi.waitFor(() => expect(title()).toBe("Wrong code"));
  // The presses are 400 ms apart, so the message is still there 800 ms after the first of them. It
  // goes once 500 ms have passed without a key, and none of the three digits is carried over into
  // the next try.
  type("4");
  vi.advanceTimersByTime(400);
  type("4");
  vi.advanceTimersByTime(400);
  type("4");
  expect(title()).toBe("Wrong code");
  expect(buttons()).toEqual(["Forgot PIN?"]);
  vi.advanceTimersByTime(500);

  // Backspace takes back the 3, which leaves 12. The two taps complete 1234, so keys and on-screen
  // buttons have to fill the same PIN.
  type(["1", "3", "Backspace", "2"]);
  expect(title()).toBe("Enter your PIN");
  tap("3");
  tap("4");
  await vi.waitFor(() => expect(complete).toHaveBeenCalledWith("1234"));
  expect(isOpen()).toBe(false);
});

test("the right PIN also counts if it is typed just after a wrong one", async () => {
  const complete = vi.fn();
  open("askPincode", { complete, notShowCancel: true });
  type("1123");
  await vi.waitFor(() => expect(title()).toBe("Wrong code"));
  // The digits begin while "Wrong code" is shown and come 450 ms apart. Unlike the repeated 4 in
  // the test before, they have to be kept, including the very first.
  for (const digit of "1234") {
    type(digit);
    vi.advanceTimersByTime(450);
  }
  await vi.waitFor(() => expect(complete).toHaveBeenCalledWith("1234"));
});

test("on a French keyboard, the upper row types the PIN with and without Shift", async () => {
  const complete = vi.fn();
  open("askPincode", { complete });
  // Without Shift, this row gives signs such as "&", so the digit has to come from `code`:
  // "Digit1" is 1. The é is pressed with Ctrl and the "a" is no digit, so neither may add
  // anything. What remains is 1, 2, 3, 4.
  for (const init of [
    { key: "&", code: "Digit1" },
    { key: "é", code: "Digit2", ctrlKey: true },
    { key: "a", code: "KeyQ" },
    { key: "2", code: "Digit2", shiftKey: true },
    { key: '"', code: "Digit3" },
    // The digit on the key counts, wherever the key is.
    { key: "4", code: "Digit5" },
  ]) {
    document.dispatchEvent(new KeyboardEvent("keydown", init));
  }
  await vi.waitFor(() => expect(complete).toHaveBeenCalledWith("1234"));
});

test('"Delete" removes the last digit of the PIN, and turns into "Cancel" when none is left', () => {
  open("askPincode", {});
  const told = () => document.querySelector(".pin-dots + [role=status]")?.textContent;
  type("12");
  expect(told()).toBe("2 / 4");
  // Two digits are typed, so the first tap leaves one and the second none. Only then does the same
  // button say "Cancel".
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

test('if the app\'s lock and "Disarm" both ask for the PIN, entering it once is enough', async () => {
  const lock = vi.fn();
  const disarm = vi.fn();
  // The second request comes while the prompt of the first is open. One entry has to run both
  // callbacks, each exactly once.
  pincodeService.askForPincode(lock, true);
  pincodeService.askForPincode(disarm);
  type("1234");
  await vi.waitFor(() => expect(disarm).toHaveBeenCalledOnce());
  expect(lock).toHaveBeenCalledOnce();
  expect(isOpen()).toBe(false);
});

test.each([
  ['the prompt for "Disarm" closes, so that nobody takes it for the app\'s lock', false],
  ["the app's lock stays", true],
])("when nobody has entered the PIN for a while, %s", (_what, isLock) => {
  const complete = vi.fn();
  pincodeService.askForPincode(complete, isLock);
  // Stops one millisecond short of the limit, where both kinds of prompt are still open. The next
  // millisecond tells them apart.
  vi.advanceTimersByTime(idleTime() - 1);
  expect(isOpen()).toBe(true);
  vi.advanceTimersByTime(1);
  expect(isOpen()).toBe(isLock);
  expect(complete).not.toHaveBeenCalled();
});

test("messages that cover the whole app are shown one after the other", () => {
  const heard: string[] = [];
  for (const message of ["First", "Second", "Third"]) {
    PubSubService.publish("openBlockingLayerPopup", {
      popupName: "message",
      // Each message notes its own name when it is left, so `heard` holds the order in which they
      // were closed.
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

test('a hub switch closes the PIN prompt of "Disarm", but not the app\'s lock', () => {
  const disarm = vi.fn();
  pincodeService.askForPincode(disarm);
  // Puts the question on top, so the hub switch meets a prompt that is covered by another popup.
  tap("Forgot PIN?");
  PubSubService.publish("hubSwitched", {});
  expect(blockingLayerPopupManager.popupStack).toEqual([]);

  // `notShowCancel` is what makes this prompt the app's lock.
  open("askPincode", { notShowCancel: true });
  PubSubService.publish("hubSwitched", {});
  expect(isOpen()).toBe(true);
});

test("an action that waits for the PIN isn't run if the session ends before the PIN is entered", async () => {
  const complete = vi.fn();
  open("askPincode", { complete, notShowCancel: true });
  endHub();
  type("1234");
  // Looking at `complete` right after the typing would prove nothing, since the digest of the
  // digits isn't ready by then.
  await vi.waitFor(() => expect(isOpen()).toBe(false));
  expect(complete).not.toHaveBeenCalled();
});

test('until a poll has returned the PIN, the prompt says "Verifying", and after ten seconds "Connection timeout"', async () => {
  const complete = vi.fn();
  // Without a stored digest there is nothing to compare the digits with, so the prompt waits for
  // one.
  pincodeService.storedPincode = undefined;
  open("askPincode", { complete });
  type("1234");
  expect(title()).toBe("Verifying");
  expect(buttons()).toEqual([]);
  vi.advanceTimersByTime(10_000);
  expect(title()).toBe("Connection timeout");
  // The time-out has changed the title but kept the four digits. The digest that arrives late
  // makes the prompt check them again, without a further key press.
  pincodeService.setPinCodeFromServer(digest);
  await vi.waitFor(() => expect(complete).toHaveBeenCalledTimes(1));
});

test.each([
  ["three typed digits", "123", 0],
  ["a typed PIN that waits for the server", "1234", 1000],
  ["a typed PIN that the server hasn't checked in time", "1234", 10_000],
])("%s can't open the app any more once it was put away", async (_what, keys, time) => {
  const complete = vi.fn();
  pincodeService.storedPincode = undefined;
  open("askPincode", { complete, notShowCancel: true });
  type(keys);
  // In the second case the prompt is still waiting at this point, while in the third the time-out
  // has just passed.
  await vi.advanceTimersByTimeAsync(time);
  phone.pause();
  phone.resume();
  // Arrives after the return. Had the PIN been kept, this would check it and open the app.
  await pincodeService.setPinCodeFromServer(digest);
  expect(title()).toBe("Enter your PIN");
  // If 123 had survived the pause, this 4 would complete the right PIN. In an empty prompt it is
  // the first digit, and with the 123 below it makes 4123, which is wrong.
  type("4");
  vi.advanceTimersByTime(10_000);
  expect(title()).toBe("Enter your PIN");
  type("123");
  await vi.waitFor(() => expect(title()).toBe("Wrong code"));
  expect(complete).not.toHaveBeenCalled();
});

test("a new PIN has to be typed from the start once the app was put away", async () => {
  open("setPincode", { newPincode: true });
  type("246");
  await vi.advanceTimersByTimeAsync(0);
  phone.pause();
  // With 246 still there, the 8 would complete the PIN and close the prompt. It stays open because
  // the 8 counts as the first digit.
  type("8");
  expect(isOpen()).toBe(true);
});

test('closing the question after "Forgot PIN?" never closes the PIN prompt', () => {
  open("askPincode", { notShowCancel: true });
  // "OK" has to come last: it confirms the logout, whose traces are checked after the loop. The
  // other ways only leave the question.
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

test("a new PIN has to be entered twice", () => {
  const change = vi.fn();
  // The first prompt passes its PIN to `confirm`, which opens the second prompt with that PIN to
  // compare with.
  const confirm = (pincode: string) => open("setPincode", { pincode, complete: change });
  open("setPincode", { newPincode: true, complete: confirm });
  expect(title()).toBe("Enter new PIN");
  type("2468");
  expect(title()).toBe("Re-enter your PIN");
  type("2469");
  expect(title()).toBe("Pin code doesn't match");
  vi.advanceTimersByTime(500);
  // A mismatch doesn't lead back to the first step: the PIN from there still counts, so repeating
  // it correctly is enough.
  type("2468");
  expect(change).toHaveBeenCalledWith("2468");
  expect(isOpen()).toBe(false);
});

test("after unlocking the app by PIN, the user can activate Face ID, and use it to unlock the app next time", async () => {
  const complete = vi.fn();
  phone.setBiometrics("face");
  // Whether Face ID is offered after the PIN is decided without waiting for the phone, so the
  // phone has to be asked beforehand.
  await checkFingerprintAvailable();
  open("askPincode", { notShowCancel: true });
  type("1234");
  await vi.waitFor(() => expect(document.body.textContent).toContain("Activate Face ID"));
  tap("OK");
  await vi.waitFor(() => expect(storage.get("fingerprint_auth_enabled")).toBe("true"));

  // With `false` the phone has a face sensor but doesn't recognise the user.
  phone.setBiometrics("face", false);
  open("askPincode", { notShowCancel: true, complete });
  const refused = vi.fn();
  const listener = PubSubService.subscribe("fingerprintAuthenticationError", refused);
  // The event shows that the phone has answered. Before that, the prompt would be open simply
  // because nothing had happened yet.
  await vi.waitFor(() => expect(refused).toHaveBeenCalled());
  listener.remove();
  expect(isOpen()).toBe(true);
  blockingLayerPopupManager.closeAllPrompts();

  phone.setBiometrics("face");
  open("askPincode", { notShowCancel: true, complete });
  await vi.waitFor(() => expect(complete).toHaveBeenCalledTimes(1));
  expect(isOpen()).toBe(false);
});

test.each([
  ["the app was put away", () => phone.pause(), () => phone.resume()],
  [
    "another of Android's dialogs covered the app",
    () => phone.emit("App", "pause"),
    () => phone.emit("App", "resume"),
  ],
])(
  "a recognised finger that waits for the server counts no more once %s, and is asked for again",
  async (_what, leave, comeBack) => {
    const complete = vi.fn();
    phone.setBiometrics("finger");
    storage.set("fingerprint_auth_enabled", "true");
    pincodeService.storedPincode = undefined;
    open("askPincode", { complete, notShowCancel: true });
    // "Loading" instead of "Verifying" tells that the finger was recognised and only the digest is
    // lacking.
    await vi.waitFor(() => expect(title()).toBe("Loading"));
    await vi.advanceTimersByTimeAsync(0);
    leave();
    // The digest comes while the app is away. Leaving has dropped the recognition, so this mustn't
    // open anything.
    await pincodeService.setPinCodeFromServer(digest);
    expect([asked(), title()]).toEqual([1, "Enter your PIN"]);
    // A recognised finger makes `validate` accept whatever digits there are. That 9999 is refused
    // shows that the recognition is really gone.
    type("9999");
    await vi.waitFor(() => expect(title()).toBe("Wrong code"));
    expect(complete).not.toHaveBeenCalled();
    // The dropped finger makes the prompt ask again on return, and this time the digest is there
    // to let it through at once.
    comeBack();
    await vi.waitFor(() => expect(complete).toHaveBeenCalledOnce());
    // Leaves time for a third request, which would show up in the count.
    await vi.advanceTimersByTimeAsync(1000);
    expect([asked(), isOpen()]).toEqual([2, false]);
  },
);

test.each(["android", "ios"] as const)(
  'on %s, the app asks for the finger or face each time the user comes back, but not after "Cancel"',
  async (platform) => {
    phone.remove();
    phone = pretendPhone({ platform });
    phone.setBiometrics("finger", false);
    storage.set("fingerprint_auth_enabled", "true");
    // Waits long enough for a dialog that opens again by itself to be counted.
    const settle = async () => {
      await vi.advanceTimersByTimeAsync(1000);
      return asked();
    };
    open("askPincode", { notShowCancel: true });
    // The refused request has ended, and its end hasn't led to another one.
    expect(await settle()).toBe(1);
    // The second return comes before the phone has answered the first request.
    for (let turn = 0; turn < 2; turn += 1) {
      phone.pause();
      phone.resume();
    }
    // Two returns add only one request: the later one makes the earlier, which is still waiting
    // for the phone, give up before it opens a dialog.
    expect(await settle()).toBe(2);

    // Puts the phone away during the dialog, which ends it.
    let end = () => {};
    // Holds the request open until `end` rejects it, so that the app can be paused while the
    // dialog is shown.
    phone.answer("NativeBiometric.verifyIdentity", () => {
      return new Promise((_resolve, reject) => {
        end = () => reject(new Error("Cancelled"));
      });
    });
    phone.pause();
    phone.resume();
    expect(await settle()).toBe(3);
    phone.pause();
    end();
    phone.setBiometrics("finger");
    phone.resume();
    // The pause during the dialog makes this return count as a real one, so the phone is asked a
    // fourth time and now recognises the finger.
    expect(await settle()).toBe(4);
    expect(isOpen()).toBe(false);
  },
);

test('the PIN prompt for "Disarm" asks for the finger or face only when it opens, so that no glance at the phone disarms the house later', async () => {
  const disarm = vi.fn();
  phone.setBiometrics("face", false);
  storage.set("fingerprint_auth_enabled", "true");
  pincodeService.askForPincode(disarm);
  await vi.advanceTimersByTimeAsync(1000);
  expect(asked()).toBe(1);
  // From here on the phone would recognise the face at once, so a second request would disarm the
  // house.
  phone.setBiometrics("face");
  phone.pause();
  phone.resume();
  await vi.advanceTimersByTimeAsync(1000);
  // The count stays at 1, because only a prompt with `notShowCancel` asks again after a return.
  expect([asked(), isOpen()]).toEqual([1, true]);
  type("1234");
  await vi.waitFor(() => expect(disarm).toHaveBeenCalledOnce());
});

test.each([
  ["refused the app Face ID", "OK"],
  ["declined the app's offer of Face ID", "Close"],
])("a user who has %s isn't offered it again", async (_what, answer) => {
  phone.remove();
  phone = pretendPhone({ platform: "ios" });
  phone.setBiometrics("face");
  await checkFingerprintAvailable();
  open("askPincode", { notShowCancel: true });
  type("1234");
  await vi.waitFor(() => expect(document.body.textContent).toContain("Activate Face ID"));
  // Reached only after "OK": the phone refuses, and from then on offers no biometrics. "Close"
  // stores "false" for the setting instead, and the phone isn't asked.
  phone.answer("NativeBiometric.verifyIdentity", () => {
    phone.setBiometrics();
    throw new Error("Refused");
  });
  tap(answer);
  const complete = vi.fn();
  await vi.advanceTimersByTimeAsync(1000);
  open("askPincode", { notShowCancel: true, complete });
  type("1234");
  await vi.waitFor(() => expect(complete).toHaveBeenCalledOnce());
  // The offer would be opened in the same step that calls `complete`, so it would be here by now.
  expect(popupManager.isPopupOpen("dialog")).toBe(false);
});

test("a user who has declined Face ID isn't asked for it when the app is locked", async () => {
  phone.setBiometrics("face");
  storage.set("fingerprint_auth_enabled", "false");
  open("askPincode", { notShowCancel: true });
  await checkFingerprintAvailable();
  // A request is sent only after some asynchronous steps, so a count of 0 means nothing until they
  // have had time to run.
  await vi.advanceTimersByTimeAsync(1000);
  expect(asked()).toBe(0);
  expect(isOpen()).toBe(true);
});

test.each([
  [
    "in a browser, a typed PIN opens the app, even if the server's answer comes late",
    false,
    29_000,
    true,
  ],
  [
    "in a browser, a typed PIN doesn't count any more if the server's answer comes more than thirty seconds later",
    false,
    31_000,
    false,
  ],
  // A phone reports that the user has left.
  ["on a phone, a typed PIN opens the app whenever the server's answer comes", true, 31_000, true],
])("%s", async (_what, isPhone, time, opens) => {
  // Without the pretended phone, the app takes itself to be in a browser.
  if (!isPhone) phone.remove();
  const complete = vi.fn();
  pincodeService.storedPincode = undefined;
  open("askPincode", { complete, notShowCancel: true });
  type("1234");
  // Each of these times is beyond the ten seconds of the time-out, so the digits have to outlast
  // it. The limit of thirty seconds runs from the moment they were complete: 29 seconds are within
  // it, 31 aren't.
  vi.advanceTimersByTime(time);
  await pincodeService.setPinCodeFromServer(digest);
  if (opens) await vi.waitFor(() => expect(complete).toHaveBeenCalledOnce());
  else expect(title()).toBe("Enter your PIN");
  expect(isOpen()).toBe(!opens);
});

test.each([
  ["takes the PIN that another phone has set since", true],
  ["takes the PIN from before if the server doesn't answer in time", false],
])("a browser that has locked itself %s", async (_what, isAnswered) => {
  phone.remove();
  let answer = () => {};
  // The check of the session ends only when `answer` is called, so each case decides whether the
  // server replies in time.
  const createFetchListener = vi.fn(
    () =>
      new Promise<void>((resolve) => {
        answer = resolve;
      }),
  );
  appState.connect({ loginService: Object.assign(new Vent(), { createFetchListener }) });
  // Polling has to be on before it is stopped. That leaves the browser behind the server, and only
  // then does the prompt doubt the stored PIN.
  updateAgent.agentModel.set({ polling: true });
  appState.stopPolling();
  const complete = vi.fn();
  open("askPincode", { complete, notShowCancel: true });
  // The first digit already starts the check, so part of the wait is over by the time the PIN is
  // complete.
  type("1");
  expect(createFetchListener).toHaveBeenCalledOnce();
  type("234");
  await vi.advanceTimersByTimeAsync(2000);
  expect([title(), isOpen()]).toEqual(["Verifying", true]);
  if (isAnswered) {
    // The new digest has to be in place before `answer` ends the check, because the prompt then
    // compares with whatever is stored. So 1234 is wrong now.
    await pincodeService.setPinCodeFromServer(await digestPincode("5678"));
    updateAgent.agentModel.set({ isBehind: false });
    answer();
    await vi.waitFor(() => expect(title()).toBe("Wrong code"));
    vi.advanceTimersByTime(500);
    type("5678");
  } else vi.advanceTimersByTime(3000);
  // With an answer, 5678 has opened the app. Without one, 2000 and 3000 ms add up to the five
  // seconds that the prompt waits at most, and the old PIN 1234 counts.
  await vi.waitFor(() => expect(complete).toHaveBeenCalledOnce());
  // The later digits and the complete PIN asked for a check too, but had to share the one under
  // way.
  expect(createFetchListener).toHaveBeenCalledOnce();
  // `updateAgent` is shared and would keep its polling state after the test.
  updateAgent.resetPolling();
});
