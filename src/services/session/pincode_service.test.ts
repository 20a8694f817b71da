import { afterEach, beforeEach, describe, expect, test, vi } from "vitest";
import { PubSubService } from "@/base/bus";
import { blockingPopups } from "@/blocking_popups";
import { digestPincode } from "@/lib/pincode_digest";
import { storage } from "@/platform/storage";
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
pincodeService.start();
pushHandler.start();

const session = { username: "ann@home.example", password: "secret", logged: true };
const codes = { none: "MA==", disarm: "MQ==", application: "Mg==" };

const isCovered = () => document.documentElement.classList.contains("is-covered");
const leave = () => phone.pause();
const comeBack = () => phone.resume();

function logIn(level: ProtectionLevel): void {
  storage.set("protectionLevel", codes[level]);
  dataModel.session.set(session);
  pincodeService.setNavigatedFromLogin(true);
  pincodeService.setNavigatedFromLogin(false);
}

beforeEach(() => {
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout", "Date"] });
  vi.spyOn(userStorage, "sendPinCode").mockImplementation(() => {});
  vi.spyOn(userStorage, "sendFirstPinCode").mockImplementation(() => {});
  logIn("application");
});

afterEach(() => {
  blockingLayerPopupManager.closeAllPrompts();
  vi.advanceTimersByTime(60_000);
  vi.useRealTimers();
  endSession();
  dataModel.session.clear();
  popupManager.setDashboardTutorialShown(false, false);
  localStorage.clear();
});

describe("asks for the PIN", () => {
  const start = () => pincodeService.askForPincodeOnDeviceReady();
  const expectReturn = () => PubSubService.publish("pincodePopup:setSkipOnResume");
  const events: Record<string, () => void> = {
    start: () => {
      // Nobody has logged in during this run.
      endSession();
      start();
    },
    "the dashboard's next start after a login": start,
    disarm: () => pincodeService.askForPincodeOnDisarm(() => {}),
    return: () => {
      leave();
      comeBack();
    },
    "return from a permission dialog": () => {
      expectReturn();
      leave();
      vi.advanceTimersByTime(60_000);
      comeBack();
    },
    "return from a permission dialog the next day": () => {
      expectReturn();
      leave();
      vi.setSystemTime(Date.now() + 24 * 3_600_000);
      comeBack();
    },
    "return after a dialog that left the app in front": () => {
      expectReturn();
      vi.advanceTimersByTime(60_000);
      leave();
      comeBack();
    },
    "return from a player that tells of itself when it covers the app": () => {
      leave();
      expectReturn();
      vi.advanceTimersByTime(60_000);
      comeBack();
    },
    "return from such a player the next day": () => {
      leave();
      expectReturn();
      vi.setSystemTime(Date.now() + 24 * 3_600_000);
      comeBack();
    },
    "second return from such a player": () => {
      events["return from a player that tells of itself when it covers the app"]?.();
      vi.advanceTimersByTime(400);
      leave();
      comeBack();
    },
    "second return after a permission dialog": () => {
      events["return from a permission dialog"]?.();
      vi.advanceTimersByTime(400);
      leave();
      comeBack();
    },
    "return without a session": () => {
      dataModel.session.set({ logged: false });
      leave();
      comeBack();
    },
    "return to the tutorial": () => {
      const isOpen = vi.spyOn(popupManager, "isPopupOpen").mockReturnValue(true);
      popupManager.setDashboardTutorialShown(true, false);
      leave();
      comeBack();
      isOpen.mockRestore();
    },
    "return before the tutorial": () => {
      popupManager.setDashboardTutorialShown(true, false);
      leave();
      comeBack();
    },
  };

  test.each([
    ["start", "application"],
    ["the dashboard's next start after a login", "no level"],
    ["disarm", "disarm"],
    ["return", "application"],
    ["return from a permission dialog", "no level"],
    ["return from a permission dialog the next day", "application"],
    ["return after a dialog that left the app in front", "application"],
    ["return from a player that tells of itself when it covers the app", "no level"],
    ["return from such a player the next day", "application"],
    ["second return from such a player", "application"],
    ["second return after a permission dialog", "application"],
    ["return without a session", "no level"],
    ["return to the tutorial", "no level"],
    ["return before the tutorial", "application"],
  ])("on %s: %s", (event, askingLevel) => {
    for (const level of ["none", "disarm", "application"] as const) {
      endSession();
      logIn(level);
      events[event]?.();
      expect([level, pincodeService.pincodePopupIsBeingShown()]).toEqual([
        level,
        level === askingLevel,
      ]);
      expect(isCovered()).toBe(false);
      blockingLayerPopupManager.closeAllPrompts();
    }
  });
});

test("the house is hidden from the moment the app is left until the prompt is there", () => {
  leave();
  expect(isCovered()).toBe(true);
  comeBack();
  expect(isCovered()).toBe(false);
  expect(pincodeService.pincodePopupNotShowCancel).toBe(true);
});

test("a prompt that can be cancelled doesn't stand in for the lock", async () => {
  const disarm = vi.fn();
  const mayChange = pincodeService.mayChangeLevel();
  expect(pincodeService.pincodePopupNotShowCancel).toBe(false);
  leave();
  comeBack();
  expect(pincodeService.pincodePopupNotShowCancel).toBe(true);
  expect(await mayChange).toBe(false);
  pincodeService.askForPincode(disarm);
  expect(pincodeService.pincodePopupNotShowCancel).toBe(true);
  expect(blockingLayerPopupManager.popupStack).toHaveLength(1);
});

const beAwayFor = (seconds: number) => {
  leave();
  vi.setSystemTime(Date.now() + seconds * 1000);
  comeBack();
};

test.each([
  ["stays open for half a minute in another app", () => beAwayFor(30), true],
  ["closes after a longer time in another app", () => beAwayFor(31), false],
  ["closes when a message is tapped", () => phone.push({}, true), false],
])('the prompt for "Disarm" %s, and the lock always stays', async (_what, way, stays) => {
  logIn("disarm");
  const disarm = vi.fn();
  pincodeService.askForPincodeOnDisarm(disarm);
  const mayDisarm = pincodeService.mayDisarm();
  pincodeService.forgotPincode();
  way();
  const open = blockingLayerPopupManager.popupStack.map(({ name }) => name);
  expect(open).toEqual(stays ? ["askPincode", "dialog"] : []);
  if (!stays) expect([await mayDisarm, disarm.mock.calls]).toEqual([false, []]);

  pincodeService.askForPincode(() => {}, true);
  pincodeService.forgotPincode();
  way();
  expect(blockingLayerPopupManager.popupStack).toHaveLength(2);
});

test("nobody is kept from the app or from disarming by a PIN that was never set", async () => {
  await pincodeService.setPinCodeFromServer();
  leave();
  comeBack();
  expect(pincodeService.pincodePopupIsBeingShown()).toBe(false);

  endSession();
  logIn("disarm");
  const disarm = vi.fn();
  pincodeService.askForPincodeOnDisarm(disarm);
  expect(disarm).not.toHaveBeenCalled();
  blockingLayerPopupManager.closeAllPrompts();

  await pincodeService.setPinCodeFromServer();
  pincodeService.askForPincodeOnDisarm(disarm);
  expect(disarm).toHaveBeenCalledOnce();
  expect(await pincodeService.mayDisarm()).toBe(true);
});

test("who has forgotten the PIN needs none until the new one has been told", async () => {
  logIn("disarm");
  await pincodeService.setPinCodeFromServer("forgotten");
  storage.set("resetPincodeUserData", btoa(JSON.stringify({ username: session.username })));
  expect(await pincodeService.mayDisarm()).toBe(true);
  expect(pincodeService.takeResetMarker()).toBe(true);
  void pincodeService.mayDisarm();
  expect(pincodeService.pincodePopupIsBeingShown()).toBe(true);
});

test("whoever asks for a new PIN and comes back without a login needs the old one", () => {
  endSession();
  storage.set("protectionLevel", codes.disarm);
  storage.set("resetPincodeUserData", btoa(JSON.stringify({ username: session.username })));
  dataModel.session.set(session);
  pincodeService._reload();
  void pincodeService.mayDisarm();
  expect(pincodeService.pincodePopupIsBeingShown()).toBe(true);
});

test("only an account that is known to have no PIN gets one without the old", async () => {
  const needsOldPin = () => pincodeService.pincodeHasBeenSet();
  expect(needsOldPin()).toBe(true);
  await pincodeService.setPinCodeFromServer();
  expect(needsOldPin()).toBe(false);
  // This entry would turn the lock on at the next start, even where it isn't on by default.
  expect(storage.get("pincodeHasBeenSet")).toBeUndefined();
  await pincodeService.setPinCodeFromServer("from another phone");
  expect(needsOldPin()).toBe(true);

  // The entry of an earlier run may be out of date, so it is ignored.
  storage.set("pincodeHasBeenSet", btoa("false"));
  endSession();
  dataModel.session.set(session);
  pincodeService.askForPincodeOnDeviceReady();
  expect(needsOldPin()).toBe(true);
});

test("a PIN is kept and sent as its digest only", async () => {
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

test("a new PIN that the server refuses leaves the old one", async () => {
  await pincodeService.setPinCodeFromServer("the old one");
  await pincodeService.setPincode("1234");
  const [[, , , whenReplied] = []] = vi.mocked(userStorage.sendPinCode).mock.calls;
  whenReplied?.(false);
  expect(pincodeService.storedPincode).toBe("the old one");
});

test.each<[string, () => Promise<unknown>]>([
  ["that was just set", () => pincodeService.setPincode("1234")],
  [
    "that an older version left here",
    () => {
      const { username } = session;
      storage.set("pincode", btoa(JSON.stringify({ pincode: "1234", username })));
      return pincodeService.setPinCodeFromServer();
    },
  ],
])("a PIN %s never locks the next session", async (_which, set) => {
  const isSet = set();
  endSession();
  await isSet;
  expect(pincodeService.storedPincode).toBeUndefined();
  expect(userStorage.sendPinCode).not.toHaveBeenCalled();
});

test("the default PIN comes back with the default level, or with the phone's own", async () => {
  const next = vi.fn();
  await pincodeService.setPinCodeFromServer();
  pincodeService.setProtectionLevel("disarm");
  await pincodeService.continuePincodeInit(next, true);
  expect(pincodeService.getProtectionLevel()).toBe("disarm");
  await pincodeService.continuePincodeInit(next);
  expect(pincodeService.getProtectionLevel()).toBe("application");
  expect(pincodeService.storedPincode).toBe(await digestPincode("5860"));
  expect(pincodeService.pincodeHasBeenSet()).toBe(false);
  expect(next).toHaveBeenCalledTimes(2);
});

test("where the lock isn't on by default, it begins with the first level chosen", async () => {
  const { appProperties } = globalThis;
  vi.stubGlobal("appProperties", { ...appProperties, isPinCodeEnabledByDefault: false });
  const changed = vi.fn();
  pincodeService.on("pincodeChangedForTheFirstTime", changed);
  storage.remove("protectionLevel");
  pincodeService.initialize();
  leave();
  comeBack();
  expect(pincodeService.pincodePopupIsBeingShown()).toBe(false);

  pincodeService.setProtectionLevel("application");
  expect(changed).not.toHaveBeenCalled();
  await pincodeService.setPinCodeFromServer();
  pincodeService.setProtectionLevel("application");
  expect(changed).toHaveBeenCalledTimes(1);
  expect(storage.get("protectionLevel")).toBe(codes.application);
  await vi.waitFor(() => expect(pincodeService.storedPincode).toBeDefined());
  vi.advanceTimersByTime(400);
  leave();
  comeBack();
  expect(pincodeService.pincodePopupIsBeingShown()).toBe(true);
  vi.unstubAllGlobals();
  pincodeService.initialize();
});

describe("a PIN that an older version left here", () => {
  const leaveOldPin = (username = session.username) =>
    storage.set("pincode", btoa(JSON.stringify({ pincode: "4711", username })));

  test("opens the app at each start until its notice has been answered", async () => {
    leaveOldPin();
    for (let start = 0; start < 3; start += 1) {
      await pincodeService.setPinCodeFromServer();
      expect(pincodeService.storedPincode).toBe(await digestPincode("4711"));
      // The app is closed and starts again. The login screen may then clear the data of a
      // registration.
      dataModel.session.clear();
      endSession();
      expect(pincodeService.storedPincode).toBeUndefined();
      logIn("application");
    }
    await pincodeService.setPinCodeFromServer();
    await pincodeService.continuePincodeInitAfterAssetsUpdate(() => {});
    expect(pincodeService.storedPincode).toBe(await digestPincode("5860"));
    expect(storage.get("pincode")).toBeUndefined();
  });

  test.each<[string, () => unknown]>([
    ["the account's PIN", () => pincodeService.setPinCodeFromServer("digest")],
    ["a reset", () => pincodeService.resetPincode()],
    ["a logout", endSession],
  ])("goes with %s", async (_what, end) => {
    leaveOldPin();
    await end();
    expect(storage.get("pincode")).toBeUndefined();
  });

  test("goes when somebody else has logged in", async () => {
    leaveOldPin("ben@home.example");
    await pincodeService.setPinCodeFromServer();
    expect(pincodeService.storedPincode).toBeUndefined();
    expect(storage.get("pincode")).toBeUndefined();
  });
});
