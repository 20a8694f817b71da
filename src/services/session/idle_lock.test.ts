/*
 * Tests that an unused desktop locks itself behind the PIN prompt. The page and its services are
 * started once for all tests, and each test then moves a fake clock, either with its timers or,
 * through `sleep`, without them. `isLocked` tells whether the lock is on, `idle` counts the
 * timeouts that `pincodeService` reports, and `disarm` counts the clicks that still reach the
 * page.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { listenToPage, openPage } from "@/app";
import { PubSubService } from "@/base/bus";
import { blockingPopups } from "@/blocking_popups";
import { blockingLayerPopupManager } from "@/services/popups/blocking_layer_popup_manager";
import { dataModel } from "./data_model";
import { pincodeService } from "./pincode_service";

const minute = 60_000;
const idle = vi.fn();
const disarm = vi.fn();
const isLocked = () => pincodeService.pincodePopupNotShowCancel;
const click = () => document.querySelector<HTMLElement>(".views-container")?.click();
/** Moves the clock on without running timers, as when a computer sleeps. */
const sleep = (minutes: number) => vi.setSystemTime(Date.now() + minutes * minute);

openPage();
listenToPage();
blockingLayerPopupManager.start(blockingPopups);
pincodeService.start();
pincodeService.on("desktopPincodeTimeout", idle);
document.querySelector(".views-container")?.addEventListener("click", disarm);

beforeEach(() => {
  vi.useFakeTimers({
    toFake: ["setTimeout", "clearTimeout", "setInterval", "clearInterval", "Date"],
  });
  vi.clearAllMocks();
  dataModel.session.set({ username: "ann@home.example", logged: true });
  // This comes after the clock is replaced, since an interval started on the real clock wouldn't
  // follow `advanceTimersByTime`.
  pincodeService.restartDesktopShowTimer();
});

afterEach(() => {
  blockingLayerPopupManager.closeAllPrompts();
  vi.useRealTimers();
});

test("an idle desktop locks itself ten minutes after the last click", () => {
  vi.advanceTimersByTime(9 * minute);
  click();
  vi.advanceTimersByTime(9 * minute);
  // Eighteen minutes have passed since the start but only nine since the click, so the click must
  // have begun the count anew.
  expect(isLocked()).toBe(false);
  vi.advanceTimersByTime(minute);
  expect(isLocked()).toBe(true);
  expect(idle).toHaveBeenCalledExactlyOnceWith();
});

test.each<[string, () => unknown]>([
  ["the app's tab becomes visible", () => document.dispatchEvent(new Event("visibilitychange"))],
  [
    "the browser brings the page back from its cache",
    () => window.dispatchEvent(new Event("pageshow")),
  ],
  ["the user clicks", click],
])("after ten minutes of sleep, a computer is locked as soon as %s", (_what, wake) => {
  sleep(9);
  wake();
  expect(isLocked()).toBe(false);
  click();
  // The click above reached the page and was counted. From here on, only a click that wakes the
  // computer matters.
  disarm.mockClear();
  sleep(10);
  wake();
  expect(isLocked()).toBe(true);
  // In the row where the user clicks, that click locks the desktop and must do nothing else on the
  // page.
  expect(disarm).not.toHaveBeenCalled();
});

test("the PIN prompt of an idle desktop still takes clicks after half an hour", () => {
  vi.advanceTimersByTime(30 * minute);
  const key = document.querySelector<HTMLElement>("[data-digit='1']");
  key?.click();
  expect(document.querySelectorAll(".pin-dots .is-filled")).toHaveLength(1);
  expect(idle).toHaveBeenCalledTimes(1);
});

test("an idle desktop is locked even while the offline notice is open", () => {
  PubSubService.publish("openBlockingLayerPopup", { popupName: "offline" });
  vi.advanceTimersByTime(10 * minute);
  expect(isLocked()).toBe(true);
  PubSubService.publish("closeBlockingLayerPopup", "offline");
});

test("an idle desktop goes on polling while the offline notice covers its lock, since only a poll can remove the notice", () => {
  pincodeService.askForPincode(() => {}, true);
  PubSubService.publish("openBlockingLayerPopup", { popupName: "offline" });
  vi.advanceTimersByTime(30 * minute);
  expect(idle).not.toHaveBeenCalled();
  PubSubService.publish("closeBlockingLayerPopup", "offline");
  // The ten minutes ran out long ago, so the timeout is reported within a minute of the notice
  // closing, not after another ten.
  vi.advanceTimersByTime(minute);
  expect(idle).toHaveBeenCalledExactlyOnceWith();
});

test("an idle desktop isn't locked if the account has no PIN", () => {
  pincodeService.isPincodeMissing = true;
  sleep(10);
  click();
  expect(isLocked()).toBe(false);
  // With nothing to lock, the late click isn't swallowed.
  expect(disarm).toHaveBeenCalledOnce();
  pincodeService.isPincodeMissing = false;
});
