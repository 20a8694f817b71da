/*
 * Checks the update notices from the outside: recorders on the bus keep the latest popup request
 * and note closings and logouts, and the tests press buttons by calling the request's callbacks.
 * No popup manager is started, so a request stays in `popup` until another replaces it or a test
 * clears it.
 */
import { afterEach, expect, test, vi } from "vitest";
import { PubSubService } from "@/base/bus";
import type { OpenPopupMessage } from "@/lib/popups";
import { readDevice } from "@/platform/device";
import { navigationState } from "@/services/navigation/navigation_state";
import { appCache } from "@/services/phone/app_cache";
import { pretendPhone } from "@/testing/pretend_phone";
import { announceUpdates, displayStoreApplicationUpdateMessage } from "./update_notices";

let popup: OpenPopupMessage | undefined;
PubSubService.subscribe("openPopup", (opened) => {
  popup = opened;
});
const closed = vi.fn();
PubSubService.subscribe("closePopup", ({ popupName }) => closed(popupName));
const logout = vi.fn();
PubSubService.subscribe("logout:storeApplicationUpdate", logout);

afterEach(() => {
  popup = undefined;
  logout.mockClear();
  vi.useRealTimers();
});

test("if the app is too old for the server, a message leads to the phone's store", async () => {
  const open = vi.spyOn(window, "open").mockReturnValue(null);
  displayStoreApplicationUpdateMessage();
  expect(popup?.popupName).toBe("message");
  popup?.cancelCb?.();
  expect(logout).not.toHaveBeenCalled();

  const phone = pretendPhone({ platform: "ios" });
  await readDevice();
  displayStoreApplicationUpdateMessage(true);
  // The store link must still be found now, since the device was read while the pretended phone
  // was there.
  phone.remove();
  popup?.acceptCb?.();
  expect(open.mock.calls[0]?.[0]).toBe(appProperties?.appLinkOnAppleItunesStore);
  expect(logout).toHaveBeenCalledOnce();
});

test("a long download of an update is announced, and a user who puts the update off isn't asked again", () => {
  vi.useFakeTimers();
  announceUpdates();
  appCache.trigger("downloading");
  vi.advanceTimersByTime(10_000);
  appCache.trigger("error");
  expect(closed).toHaveBeenLastCalledWith("appCacheUpdateSeeProgressDialog");
  appCache.trigger("downloading");
  appCache.trigger("updateready");
  // "updateready" came before the 3000 ms were over and cleared the timer, so even 10 seconds
  // later the offer is still the latest request.
  vi.advanceTimersByTime(10_000);
  expect(popup).toMatchObject({ popupName: "dialog", options: { waitsForAlarm: true } });
  // Kept because the question about leaving the form overwrites `popup`.
  const offer = popup;
  navigationState.blockNavigation({ key: "form" });
  offer?.acceptCb?.();
  expect(popup?.popupName).toBe("exitConfiguration");
  navigationState.removeNavigationBlock("form");
  // Putting the update off sets a flag in the module that outlasts this test, so a test added
  // after it would get no offer.
  offer?.cancelCb?.();

  popup = undefined;
  appCache.trigger("downloading");
  vi.advanceTimersByTime(10_000);
  expect(popup).toMatchObject({
    popupName: "appCacheUpdateSeeProgressDialog",
    options: { waitsForAlarm: true },
  });
  popup = undefined;
  appCache.trigger("updateready");
  expect(popup).toBeUndefined();
});
