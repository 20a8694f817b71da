/*
 * Checks how the PIN service locks the app, asks for the PIN and keeps its digest, by driving it
 * through a pretend phone and the real popup manager, storage and push handler. The service is one
 * shared object, so each test starts from a fresh login at the level "application", and the
 * cleanup ends that session again. Time is faked, so that an absence of a day takes no time. The
 * two calls that send a PIN to the server are mocked, and a test plays the server by calling the
 * callback that the mock has recorded.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from "vitest";
import { PubSubService } from "@/base/bus";
import { blockingPopups } from "@/blocking_popups";
import { digestPincode } from "@/lib/pincode_digest";
import { storage } from "@/platform/storage";
import { runtimeService } from "@/services/phone/runtime_service";
import { blockingLayerPopupManager } from "@/services/popups/blocking_layer_popup_manager";
import { popupManager } from "@/services/popups/popup_manager";
import { pushHandler } from "@/services/push/push_handler";
import { pretendPhone } from "@/testing/pretend_phone";
import { dataModel } from "./data_model";
import { endSession } from "./lifetime";
import { type ProtectionLevel, pincodeService } from "./pincode_service";
import { userStorage } from "./storageserver_savedata";

const phone = pretendPhone();
blockingLayerPopupManager.start(blockingPopups);
// Runs once for the whole file: `start` subscribes to pause, resume and a bus event and never
// unsubscribes, so a call in each test would add up the handlers.
pincodeService.start();
pushHandler.start();

const session = { username: "ann@home.example", password: "secret", logged: true };
/**
 * The stored form of each level: Base64 of the JSON of its code, as the service's `save` writes it
 * and `load` reads it.
 */
const codes = { none: "MA==", disarm: "MQ==", application: "Mg==" };

const isCovered = () => document.documentElement.classList.contains("is-covered");
const leave = () => phone.pause();
const comeBack = () => phone.resume();

/**
 * Stores the level first, since `setNavigatedFromLogin(true)` reads it from the storage. That call
 * also marks the session as begun by a login and the prompt at the start as done. The call with
 * false then ends the state of having just logged in, in which a PIN prompt that nobody can answer
 * is closed instead of leading to a logout.
 */
function logIn(level: ProtectionLevel): void {
  storage.set("protectionLevel", codes[level]);
  dataModel.session.set(session);
  pincodeService.setNavigatedFromLogin(true);
  pincodeService.setNavigatedFromLogin(false);
}

beforeEach(() => {
  // Microtasks and promises stay real, so the digests and the refusal that `mayDisarm` queues when
  // its prompt closes arrive without a step of the fake clock.
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout", "Date"] });
  vi.spyOn(userStorage, "sendPinCode").mockImplementation(() => {});
  vi.spyOn(userStorage, "sendFirstPinCode").mockImplementation(() => {});
  logIn("application");
});

afterEach(() => {
  blockingLayerPopupManager.closeAllPrompts();
  // Has to run before the real timers return. It lets timers that a test left behind run out, such
  // as the three seconds for which a return is expected.
  vi.advanceTimersByTime(60_000);
  vi.useRealTimers();
  vi.unstubAllGlobals();
  endSession();
  dataModel.session.clear();
  popupManager.setDashboardTutorialShown(false, false);
  localStorage.clear();
});

/** The only protection level at which the PIN is asked for, by the words in the test's name. */
const askingLevels = {
  "the app's lock asks for the PIN": "application",
  'the PIN is needed if it protects "Disarm"': "disarm",
  "no PIN is needed": undefined,
} as const;

describe("when the PIN is needed", () => {
  const start = () => pincodeService.askForPincodeOnDeviceReady();
  const expectReturn = () => PubSubService.publish("pincodePopup:setSkipOnResume");
  const events: Record<string, () => void> = {
    start: () => {
      // Nobody has logged in during this run.
      endSession();
      // The end of the session has reset `#shownOnDeviceReady`, which the login had set. The next
      // event calls the same function without ending the session, and so gets no prompt.
      start();
    },
    "the first home screen after a login": start,
    '"Disarm"': () => pincodeService.askForPincodeOnDisarm(() => {}),
    "return to the app": () => {
      leave();
      comeBack();
    },
    "return from a permission dialog": () => {
      expectReturn();
      leave();
      // The pause has stopped the timer of three seconds, so the exception outlasts a minute in
      // the background.
      vi.advanceTimersByTime(60_000);
      comeBack();
    },
    "return from a permission dialog the next day": () => {
      expectReturn();
      leave();
      // Moves the clock without running timers. A whole day reaches `idleTime()`, and an absence
      // of that length cancels the exception.
      vi.setSystemTime(Date.now() + 24 * 3_600_000);
      comeBack();
    },
    "return long after a permission dialog that didn't hide the app": () => {
      expectReturn();
      // The app is still in front, so the timer goes off after three seconds and the exception is
      // over before the user leaves.
      vi.advanceTimersByTime(60_000);
      leave();
      comeBack();
    },
    "return from a video player": () => {
      // A player may report only once it covers the app.
      leave();
      // The app is already in the background, so no timer is set and the exception holds until the
      // return.
      expectReturn();
      vi.advanceTimersByTime(60_000);
      comeBack();
    },
    "return from a video player the next day": () => {
      leave();
      expectReturn();
      vi.setSystemTime(Date.now() + 24 * 3_600_000);
      comeBack();
    },
    "the second return after a video player": () => {
      // The first return uses up the exception: `askForPincodeOnResume` resets it once it has
      // decided whether to lock.
      events["return from a video player"]?.();
      vi.advanceTimersByTime(400);
      leave();
      comeBack();
    },
    "the second return after a permission dialog": () => {
      events["return from a permission dialog"]?.();
      vi.advanceTimersByTime(400);
      leave();
      comeBack();
    },
    "the return after the user has left right after a permission dialog": () => {
      events["return from a permission dialog"]?.();
      leave();
      vi.advanceTimersByTime(60_000);
      comeBack();
    },
    "return to the app without a session": () => {
      // The lock on return needs the session's `logged` flag, whatever the protection level.
      dataModel.session.set({ logged: false });
      leave();
      comeBack();
    },
    "return to the open tutorial": () => {
      // The tutorial prevents the lock only if it is both due and open. Here the popup is reported
      // as open. The event after this one sets only the flag, so the lock still asks.
      const isOpen = vi.spyOn(popupManager, "isPopupOpen").mockReturnValue(true);
      popupManager.setDashboardTutorialShown(true, false);
      leave();
      comeBack();
      isOpen.mockRestore();
    },
    "return before the tutorial has opened": () => {
      popupManager.setDashboardTutorialShown(true, false);
      leave();
      comeBack();
    },
  };

  test.each<[event: string, outcome: keyof typeof askingLevels]>([
    ["start", "the app's lock asks for the PIN"],
    ["the first home screen after a login", "no PIN is needed"],
    ['"Disarm"', 'the PIN is needed if it protects "Disarm"'],
    ["return to the app", "the app's lock asks for the PIN"],
    ["return from a permission dialog", "no PIN is needed"],
    ["return from a permission dialog the next day", "the app's lock asks for the PIN"],
    [
      "return long after a permission dialog that didn't hide the app",
      "the app's lock asks for the PIN",
    ],
    ["return from a video player", "no PIN is needed"],
    ["return from a video player the next day", "the app's lock asks for the PIN"],
    ["the second return after a video player", "the app's lock asks for the PIN"],
    ["the second return after a permission dialog", "the app's lock asks for the PIN"],
    [
      "the return after the user has left right after a permission dialog",
      "the app's lock asks for the PIN",
    ],
    ["return to the app without a session", "no PIN is needed"],
    ["return to the open tutorial", "no PIN is needed"],
    ["return before the tutorial has opened", "the app's lock asks for the PIN"],
  ])("on %s, %s", (event, outcome) => {
    // Each event runs at all three levels, because a prompt at the wrong level is as much an error
    // as a missing one.
    for (const level of ["none", "disarm", "application"] as const) {
      endSession();
      logIn(level);
      events[event]?.();
      // Example: "return to the app" expects a prompt at "application" and none at "none" or
      // "disarm". For "no PIN is needed" the table holds undefined, which equals no level, so the
      // expected value is false three times.
      expect(pincodeService.pincodePopupIsBeingShown(), level).toBe(
        level === askingLevels[outcome],
      );
      expect(isCovered()).toBe(false);
      // A prompt left open would make the check at the next level see it as that level's own.
      blockingLayerPopupManager.closeAllPrompts();
    }
  });
});

test("the page is covered from the moment the app is left until the PIN prompt is open", () => {
  // The pause decides already whether the return will be locked, and covers the page only then.
  // The cover goes once the prompt has been requested.
  leave();
  expect(isCovered()).toBe(true);
  comeBack();
  expect(isCovered()).toBe(false);
  expect(pincodeService.pincodePopupNotShowCancel).toBe(true);
});

test("on return to the app, a PIN prompt that can be cancelled is replaced by one that can't", async () => {
  const disarm = vi.fn();
  // Isn't awaited here, since it settles only when the prompt is answered or closed. The prompt is
  // open as soon as the call returns.
  const mayChange = pincodeService.mayChangeLevel();
  expect(pincodeService.pincodePopupNotShowCancel).toBe(false);
  leave();
  comeBack();
  expect(pincodeService.pincodePopupNotShowCancel).toBe(true);
  // Replacing the prompt has removed it without the right PIN, which counts as a refusal.
  expect(await mayChange).toBe(false);
  // A request that can be cancelled must not weaken the lock: it doesn't close the open prompt,
  // and as a singleton it adds no second one.
  pincodeService.askForPincode(disarm);
  expect(pincodeService.pincodePopupNotShowCancel).toBe(true);
  expect(blockingLayerPopupManager.popupStack).toHaveLength(1);
});

/**
 * The service compares the clock at the pause and at the resume. 30 seconds give 30,000 ms, which
 * isn't more than `promptTime`, so the prompt stays. 31 seconds give 31,000 ms and close it.
 */
const beAwayFor = (seconds: number) => {
  leave();
  vi.setSystemTime(Date.now() + seconds * 1000);
  comeBack();
};

test.each([
  [
    'the PIN prompt for "Disarm" stays open during half a minute in another app',
    () => beAwayFor(30),
    true,
  ],
  [
    'a longer time in another app closes the PIN prompt for "Disarm", but not the app\'s lock',
    () => beAwayFor(31),
    false,
  ],
  [
    'a tap on a push message closes the PIN prompt for "Disarm", but not the app\'s lock',
    () => phone.push({}, true),
    false,
  ],
  [
    'a push message that nobody taps leaves the PIN prompt for "Disarm" open',
    () => phone.push({}),
    true,
  ],
])("%s", async (_title, way, stays) => {
  // At this level "Disarm" needs the PIN but the return to the app doesn't, so no lock replaces
  // the prompt under test.
  logIn("disarm");
  const disarm = vi.fn();
  pincodeService.askForPincodeOnDisarm(disarm);
  // Shares the prompt that is already open, so closing that one prompt has to refuse this request
  // too.
  const mayDisarm = pincodeService.mayDisarm();
  pincodeService.forgotPincode();
  way();
  const open = blockingLayerPopupManager.popupStack.map(({ name }) => name);
  // The names run from the bottom of the stack to the top: the question about a reset lies over
  // the prompt and goes with it.
  expect(open).toEqual(stays ? ["askPincode", "dialog"] : []);
  if (!stays) {
    expect(await mayDisarm).toBe(false);
    expect(disarm).not.toHaveBeenCalled();
  }

  // Now the same with a prompt that can't be cancelled, like the app's lock. Neither a long
  // absence nor a tapped push message may remove it or the question above it.
  pincodeService.askForPincode(() => {}, true);
  pincodeService.forgotPincode();
  way();
  expect(blockingLayerPopupManager.popupStack).toHaveLength(2);
});

test('once it is known that the account has no PIN, neither the app nor "Disarm" asks for one', async () => {
  // No digest means that the account has no PIN. Nobody could answer a prompt then, so the lock is
  // left out.
  await pincodeService.setPinCodeFromServer();
  leave();
  comeBack();
  expect(pincodeService.pincodePopupIsBeingShown()).toBe(false);

  // A new session forgets that the PIN is missing. Until the next poll the account counts as
  // having one, so "Disarm" asks again.
  endSession();
  logIn("disarm");
  const disarm = vi.fn();
  pincodeService.askForPincodeOnDisarm(disarm);
  expect(disarm).not.toHaveBeenCalled();
  // With the prompt still open, the next poll would show the message that leads to a logout.
  blockingLayerPopupManager.closeAllPrompts();

  await pincodeService.setPinCodeFromServer();
  pincodeService.askForPincodeOnDisarm(disarm);
  expect(disarm).toHaveBeenCalledOnce();
  expect(await pincodeService.mayDisarm()).toBe(true);
});

test("who leaves the app just after the login is asked for a PIN only until it is known that there is none", async () => {
  // The flag stays true here, unlike in `logIn`, so the poll closes the vain prompt instead of
  // announcing a logout.
  pincodeService.setNavigatedFromLogin(true);
  leave();
  comeBack();
  expect(pincodeService.pincodePopupIsBeingShown()).toBe(true);
  await pincodeService.setPinCodeFromServer();
  expect(blockingLayerPopupManager.popupStack).toEqual([]);
  pincodeService.navigatedFromLogin = false;
});

test("after a PIN reset and a new login, no PIN is needed until a message shows the new PIN", async () => {
  logIn("disarm");
  await pincodeService.setPinCodeFromServer("forgotten");
  // The marker in the form that `resetPincode` writes. Together with a login in this session it
  // means that the user can't know the PIN yet, so `mayDisarm` agrees without a prompt.
  storage.set("resetPincodeUserData", btoa(JSON.stringify({ username: session.username })));
  expect(await pincodeService.mayDisarm()).toBe(true);
  expect(pincodeService.takeResetMarker()).toBe(true);
  // Taking the marker has removed it, so the PIN is asked for again. The promise is left pending,
  // since nobody answers.
  void pincodeService.mayDisarm();
  expect(pincodeService.pincodePopupIsBeingShown()).toBe(true);
});

test("after a PIN reset, the old PIN is still needed until the user has logged in again", () => {
  endSession();
  storage.set("protectionLevel", codes.disarm);
  storage.set("resetPincodeUserData", btoa(JSON.stringify({ username: session.username })));
  dataModel.session.set(session);
  // Restores the session as a start of the app does, without `setNavigatedFromLogin`. The marker
  // counts only after a login, so a reset alone doesn't open the house.
  pincodeService._reload();
  void pincodeService.mayDisarm();
  expect(pincodeService.pincodePopupIsBeingShown()).toBe(true);
});

test("the old PIN is needed to set a new one, unless the account is known to have none", async () => {
  const needsOldPin = () => pincodeService.pincodeHasBeenSet();
  expect(needsOldPin()).toBe(true);
  await pincodeService.setPinCodeFromServer();
  expect(needsOldPin()).toBe(false);
  // This entry would turn the lock on at the next start, even where it isn't on by default.
  expect(storage.get("pincodeHasBeenSet")).toBeUndefined();
  // A digest in the poll's answer shows that some phone has set a PIN, so a new one needs the old
  // one again.
  await pincodeService.setPinCodeFromServer("from another phone");
  expect(needsOldPin()).toBe(true);

  // The entry of an earlier run may be out of date, so it is ignored.
  storage.set("pincodeHasBeenSet", btoa("false"));
  // The new session starts from the cautious answer, true. `_reload` looks only at whether the
  // entry exists and doesn't take over its false.
  endSession();
  dataModel.session.set(session);
  pincodeService._reload();
  expect(needsOldPin()).toBe(true);
});

test("only the digest of a PIN is stored and sent, never the PIN", async () => {
  vi.stubGlobal("appProperties", { ...appProperties, pincodeDigestPrefix: "kiwi@plank" });
  // Written out instead of computed with `digestPincode`, so a change in how the digest is made
  // fails here. Other phones of the account have to arrive at the same digest.
  const digest = "209a61aeea61123003535e5fa0b02916a7dd23f36b53c899e48648cb9f9b7712";
  await pincodeService.setPincode("1234");
  expect(pincodeService.storedPincode).toBe(digest);
  const { username, password } = session;
  expect(userStorage.sendPinCode).toHaveBeenCalledWith(
    digest,
    username,
    password,
    expect.any(Function),
  );
  expect(pincodeService.pincodeHasBeenSet()).toBe(true);
  expect(JSON.stringify(localStorage)).not.toContain("1234");
});

// Each answer names the change it belongs to, 0 for "1111" and 1 for "2222", and the list is in
// order of arrival. "0000" is the PIN from before both changes.
test.each<[title: string, answers: [change: 0 | 1, isSaved: boolean][], valid: string]>([
  [
    "both are refused, the old PIN",
    [
      [0, false],
      [1, false],
    ],
    "0000",
  ],
  [
    "both are refused in reverse order, the old PIN",
    [
      [1, false],
      [0, false],
    ],
    "0000",
  ],
  [
    "the first is refused, the second",
    [
      [0, false],
      [1, true],
    ],
    "2222",
  ],
  [
    "the second is refused, the first",
    [
      [0, true],
      [1, false],
    ],
    "1111",
  ],
  [
    "the second is refused before the first is saved, the first",
    [
      [1, false],
      [0, true],
    ],
    "1111",
  ],
  [
    "both are saved and the answers come in reverse order, the second",
    [
      [1, true],
      [0, true],
    ],
    "2222",
  ],
])("after two changes of the PIN of which %s is valid", async (_title, answers, valid) => {
  await pincodeService.setPinCodeFromServer(await digestPincode("0000"));
  await pincodeService.setPincode("1111");
  await pincodeService.setPincode("2222");
  const { calls } = vi.mocked(userStorage.sendPinCode).mock;
  // The fourth argument is the service's callback. It settles its own change and then shows the
  // PIN that holds now. With [1, false] and then [0, true], the second change is withdrawn and
  // "1111" remains.
  for (const [change, isSaved] of answers) calls[change]?.[3]?.(isSaved);
  expect(pincodeService.storedPincode).toBe(await digestPincode(valid));
});

test("if the server has saved the default PIN but refuses the user's own, the default one is valid", async () => {
  await pincodeService.setPinCodeFromServer();
  // The account has no PIN, so the default one is accepted although nothing was forgotten. It goes
  // out through `sendFirstPinCode`, whose callback is the second argument.
  await pincodeService.setPincode("5860", true);
  vi.mocked(userStorage.sendFirstPinCode).mock.lastCall?.[1]?.(true);
  await pincodeService.setPincode("1111");
  vi.mocked(userStorage.sendPinCode).mock.lastCall?.[3]?.(false);
  expect(pincodeService.storedPincode).toBe(await digestPincode("5860"));
});

test("an answer that comes while the user is away doesn't replace the check of the PIN by the server", async () => {
  vi.stubGlobal("appProperties", { ...appProperties, validateServerPincodeAfterBackground: true });
  await pincodeService.setPinCodeFromServer("old");
  await pincodeService.setPincode("1111");
  // With this property, the pause drops the digest and the list of changes. The late answer then
  // finds no PIN to show and must not bring the digest back.
  leave();
  vi.mocked(userStorage.sendPinCode).mock.lastCall?.[3]?.(true);
  expect(pincodeService.storedPincode).toBeUndefined();
  // Otherwise the page would stay covered and the service would still count the app as away in the
  // next test.
  comeBack();
});

test("an alarm closes the prompts for a new PIN", () => {
  for (const popupName of ["setPincode", "askPincode"] as const) {
    // A prompt for the old PIN is a step towards a new one, so an alarm closes it, unlike a plain
    // prompt.
    const options = { oldPincodeRequest: popupName === "askPincode" };
    PubSubService.publish("openBlockingLayerPopup", { popupName, options });
  }
  pincodeService.callOffQuestion();
  expect(pincodeService.pincodePopupIsBeingShown()).toBe(false);
  // Not opened through `mayDisarm` or `mayChangeLevel`, so the service doesn't hold it as a
  // question and leaves it open.
  pincodeService.askForPincode(() => {});
  pincodeService.callOffQuestion();
  expect(pincodeService.pincodePopupIsBeingShown()).toBe(true);
});

test.each<[string, () => Promise<unknown>]>([
  ["a new PIN", () => pincodeService.setPincode("1234")],
  [
    "a PIN that an older version stored on the phone",
    () => {
      const { username } = session;
      storage.set("pincode", btoa(JSON.stringify({ pincode: "1234", username })));
      return pincodeService.setPinCodeFromServer();
    },
  ],
])("%s is dropped if the session ends before the digest is ready", async (_which, set) => {
  // Runs up to the wait for the digest. The session ends during that wait, and `whileSessionLasts`
  // then drops the result, so that one user's PIN can't reach the next session.
  const isSet = set();
  endSession();
  await isSet;
  expect(pincodeService.storedPincode).toBeUndefined();
  expect(userStorage.sendPinCode).not.toHaveBeenCalled();
});

test("setting the default PIN also sets the default protection level, unless `keepLevel` is true", async () => {
  const next = vi.fn();
  await pincodeService.setPinCodeFromServer();
  pincodeService.setProtectionLevel("disarm");
  // Reads back the level that the line above has stored. Without `keepLevel` the default level,
  // "application", replaces it.
  await pincodeService.continuePincodeInit(next, true);
  expect(pincodeService.getProtectionLevel()).toBe("disarm");
  await pincodeService.continuePincodeInit(next);
  expect(pincodeService.getProtectionLevel()).toBe("application");
  expect(pincodeService.storedPincode).toBe(
    await digestPincode(runtimeService.get("defaultPinCode") ?? ""),
  );
  // The default PIN doesn't count as chosen by the user, so a new PIN can be set without entering
  // it.
  expect(pincodeService.pincodeHasBeenSet()).toBe(false);
  expect(next).toHaveBeenCalledTimes(2);
});

test("if the app has no lock by default, the lock begins once the user has chosen a protection level", async () => {
  const { appProperties } = globalThis;
  vi.stubGlobal("appProperties", { ...appProperties, isPinCodeEnabledByDefault: false });
  const changed = vi.fn();
  pincodeService.on("pincodeChangedForTheFirstTime", changed);
  storage.remove("protectionLevel");
  // Several starts in a row, because a start that stored `pincodeHasBeenSet` by itself would turn
  // the lock on at the next one.
  for (const _start of ["first", "second", "third"]) {
    pincodeService.initialize();
    pincodeService._reload();
    leave();
    comeBack();
    expect(pincodeService.pincodePopupIsBeingShown()).toBe(false);
  }

  // Turns the lock on, but sets no default PIN yet: it isn't known whether the account has a PIN.
  // After the poll has reported none, the same call sets it and triggers the event.
  pincodeService.setProtectionLevel("application");
  expect(changed).not.toHaveBeenCalled();
  await pincodeService.setPinCodeFromServer();
  pincodeService.setProtectionLevel("application");
  expect(changed).toHaveBeenCalledTimes(1);
  expect(storage.get("protectionLevel")).toBe(codes.application);
  // `setProtectionLevel` doesn't wait for the digest of the default PIN.
  await vi.waitFor(() => expect(pincodeService.storedPincode).toBeDefined());
  vi.advanceTimersByTime(400);
  leave();
  comeBack();
  expect(pincodeService.pincodePopupIsBeingShown()).toBe(true);
  blockingLayerPopupManager.closeAllPrompts();
  // This start finds the entry that `setProtectionLevel` has stored, so the lock is on although
  // the default is still off.
  pincodeService.initialize();
  pincodeService._reload();
  expect(pincodeService.protectsOpening()).toBe(true);
  vi.unstubAllGlobals();
  // Brings the shared service back to the usual defaults. The login before each test resets
  // neither `isPincodeEnabled` nor the default level.
  pincodeService.initialize();
});

describe("a PIN that an older version stored on the phone", () => {
  const leaveOldPin = (username = session.username) =>
    storage.set("pincode", btoa(JSON.stringify({ pincode: "4711", username })));

  test("stays valid until the user has answered the message about the default PIN", async () => {
    leaveOldPin();
    for (let start = 0; start < 3; start += 1) {
      await pincodeService.setPinCodeFromServer();
      expect(pincodeService.storedPincode).toBe(await digestPincode("4711"));
      // The app is closed and starts again. The login screen may then clear the data of a
      // registration.
      dataModel.session.clear();
      // The order matters: the end of a session deletes the old PIN only while `logged` is set,
      // and the session's data is already cleared here.
      endSession();
      expect(pincodeService.storedPincode).toBeUndefined();
      logIn("application");
    }
    await pincodeService.setPinCodeFromServer();
    // The old entry goes first, then the default PIN takes its place. That is allowed because the
    // poll has reported that the account has none.
    await pincodeService.continuePincodeInitAfterAssetsUpdate(() => {});
    expect(pincodeService.storedPincode).toBe(
      await digestPincode(runtimeService.get("defaultPinCode") ?? ""),
    );
    expect(storage.get("pincode")).toBeUndefined();
  });

  test.each<[string, () => unknown]>([
    ["a poll that returns the account's PIN", () => pincodeService.setPinCodeFromServer("digest")],
    ["a reset of the PIN", () => pincodeService.resetPincode()],
    ["a logout", endSession],
  ])("is deleted by %s", async (_what, end) => {
    // Belongs to the user who is logged in, so it is the event, not a foreign name, that deletes
    // it.
    leaveOldPin();
    await end();
    expect(storage.get("pincode")).toBeUndefined();
  });

  test("is deleted if another user has logged in", async () => {
    // The name differs from the session's, so the service ignores the PIN and deletes the entry,
    // and the account counts as having none.
    leaveOldPin("ben@home.example");
    await pincodeService.setPinCodeFromServer();
    expect(pincodeService.storedPincode).toBeUndefined();
    expect(storage.get("pincode")).toBeUndefined();
  });
});
