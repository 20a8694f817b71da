/*
 * Runs the back key through the whole page on a pretend phone, from the key press to the popups,
 * the screen's listener or the app's exit. Each press should have just one of these effects.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { type PretendPhone, pretendPhone } from "@/testing/pretend_phone";
import { openPageWithPopups } from "@/testing/whole_app";
import { listenToPage } from "./app";
import { PubSubService } from "./base/bus";
import { openPopup } from "./lib/popups";
import { startPlatform } from "./platform/start";
import { alarmService } from "./services/arming/alarm_service";
import { appState } from "./services/navigation/app_state";
import { blockingLayerPopupManager } from "./services/popups/blocking_layer_popup_manager";
import { popupManager } from "./services/popups/popup_manager";

let phone: PretendPhone;
const heard = vi.fn();

/**
 * Lists the blocking layer's popups last. Within the first stack, the order isn't that of closing:
 * the third press below closes the alarm before the dialog.
 */
const open = () =>
  [...popupManager.popupStack, ...blockingLayerPopupManager.popupStack].map(({ name }) => name);
const hasLeft = () => phone.calls.some(({ call }) => call === "App.exitApp");
const ask = (popupName: "askPincode" | "dialog", notShowCancel = false) =>
  PubSubService.publish("openBlockingLayerPopup", { popupName, options: { notShowCancel } });

beforeEach(async () => {
  vi.spyOn(console, "log").mockReturnValue();
  phone = pretendPhone();
  await startPlatform();
  openPageWithPopups();
  appState.on("app:backButton", heard);
  listenToPage();
  // Lets promise callbacks and timers already due run before the test starts.
  await new Promise((resolve) => setTimeout(resolve));
});

afterEach(() => phone.remove());

test("the back key closes popups one by one from the top, and reaches the screen only when none is left", async () => {
  const press = () => {
    phone.pressBack();
    return open();
  };
  alarmService.handleAlarm({ AlarmState: 1 }, 1, true);
  popupManager.openPopup("dialog");
  ask("askPincode");
  ask("dialog");
  expect(open()).toEqual(["alarm", "dialog", "askPincode", "dialog"]);
  expect(press()).toEqual(["alarm", "dialog", "askPincode"]);
  expect(press()).toEqual(["alarm", "dialog"]);
  expect(press()).toEqual(["dialog"]);
  expect(press()).toEqual([]);
  // The spinner stays open but still uses up the press, so the screen hears nothing.
  openPopup("spinner");
  expect(press()).toEqual(["spinner"]);
  popupManager.closePopup("spinner");
  expect(heard).not.toHaveBeenCalled();
  expect(hasLeft()).toBe(false);
  press();
  expect(heard).toHaveBeenCalledOnce();

  // Without a cancel button, the PIN prompt stays open and the press leaves the app instead. The
  // count of `heard` stays at one because the screen behind the prompt isn't told.
  ask("askPincode", true);
  expect(press()).toEqual(["askPincode"]);
  await vi.waitFor(() => expect(hasLeft()).toBe(true));
  expect(heard).toHaveBeenCalledOnce();
});
