/*
 * Runs the PIN settings with a pretended phone and the real popups, typing digits as key events on
 * the document. The first test takes the biometrics switch through a closed prompt, a correct PIN
 * and switching off. The second sets a new PIN twice against a simulated server, which refuses the
 * first and accepts the second. Prompts, digests and requests are asynchronous, so the tests wait
 * for a visible result before they go on.
 */
import { expect, test, vi } from "vitest";
import { PubSubService } from "@/base/bus";
import { blockingPopups } from "@/blocking_popups";
import { digestPincode } from "@/lib/pincode_digest";
import { checkFingerprintAvailable } from "@/lib/plugins_util";
import { storage } from "@/platform/storage";
import { pollingRecord } from "@/services/polling/polling_record";
import { blockingLayerPopupManager } from "@/services/popups/blocking_layer_popup_manager";
import { dataModel } from "@/services/session/data_model";
import { pincodeService } from "@/services/session/pincode_service";
import { userStorage } from "@/services/session/storageserver_savedata";
import { pretendPhone } from "@/testing/pretend_phone";
import { createSimulator } from "../../../../simulator/simulator";
import { accounts, password } from "../../../../simulator/world";
import PincodeSettings from "./pincode_settings";

const phone = pretendPhone();
// Registers the real popups, so that the PIN prompt opens and something receives the typed digits.
blockingLayerPopupManager.start(blockingPopups);

function enter(pin: string): void {
  for (const key of pin) document.dispatchEvent(new KeyboardEvent("keydown", { key }));
}

test("biometrics can be switched on in place of the PIN only after the user has entered the PIN, but switched off without it", async () => {
  phone.setBiometrics("face");
  // The biometrics row is shown only if biometrics are known to be available, so the phone is
  // asked before the screen is rendered.
  await checkFingerprintAvailable();
  pincodeService.storedPincode = await digestPincode("1234");
  pincodeService.protectionLevel = "disarm";
  const screen = new PincodeSettings({}).render();
  document.body.append(screen.el);
  // A function, so that each use finds the checkbox of the latest render.
  const control = () => screen.find<HTMLInputElement>("input[type=checkbox]");
  control()?.click();
  expect(pincodeService.pincodePopupIsBeingShown()).toBe(true);
  // Closing the prompt without a PIN counts as a no: the switch falls back to off, and nothing has
  // been written to storage.
  blockingLayerPopupManager.closePincodePopup();
  await vi.waitFor(() => expect(control()?.checked).toBe(false));
  expect(storage.get("fingerprint_auth_enabled")).toBeUndefined();

  control()?.click();
  enter("1234");
  await vi.waitFor(() => expect(storage.get("fingerprint_auth_enabled")).toBe("true"));
  expect(control()?.checked).toBe(true);

  // The checks follow without any waiting, which shows that switching off doesn't depend on a
  // prompt.
  control()?.click();
  expect(control()?.checked).toBe(false);
  expect(storage.get("fingerprint_auth_enabled")).toBe("false");
  screen.remove();
});

test("a toast confirms a new PIN once the server has saved it; if the server refuses, the old PIN stays", async () => {
  vi.spyOn(console, "log").mockImplementation(() => {});
  const simulator = createSimulator();
  vi.stubGlobal("fetch", simulator.fetch);
  dataModel.session.set({ username: accounts.demo.email, password, panelId: 1001 });
  const toasts: unknown[] = [];
  const { remove } = PubSubService.subscribe("openToast", (toast) => toasts.push(toast));
  // The PIN is held twice, in the user's storage data and in pincodeService. Both start as "old",
  // so a change to either after a refusal would show.
  userStorage.updateData({}, { pincode: "old" });
  const kept = () => pollingRecord.getUserStorageDataAllPanelsLevel()?.pincode;
  await pincodeService.setPinCodeFromServer("old");
  // As if there were no PIN yet, so that the test needn't enter the old one.
  vi.spyOn(pincodeService, "pincodeHasBeenSet").mockReturnValue(false);
  const screen = new PincodeSettings({}).render();
  // The PIN has the last row of the list. It is typed twice because the new PIN has to be
  // repeated.
  const setPin = (pin: string) => {
    screen.find<HTMLElement>(".list li:last-child .row")?.click();
    enter(pin);
    enter(pin);
  };

  simulator.faults.add({ refuse: 999 });
  setPin("1111");
  await vi.waitFor(() => expect(toasts).toHaveLength(1));
  expect([pincodeService.storedPincode, kept()]).toEqual(["old", "old"]);
  setPin("2222");
  await vi.waitFor(() => expect(toasts).toHaveLength(2));
  // What is kept is the digest of 2222, not the digits themselves.
  expect(kept()).toBe(await digestPincode("2222"));
  expect(pincodeService.storedPincode).toBe(kept());
  remove();
  expect(toasts).toEqual([
    "There was an error. Try again or contact support.",
    "Your PIN has been changed successfully",
  ]);
});
