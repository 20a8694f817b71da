import { expect, test, vi } from "vitest";
import { blockingPopups } from "@/blocking_popups";
import { digestPincode } from "@/lib/pincode_digest";
import { checkFingerprintAvailable } from "@/lib/plugins_util";
import { storage } from "@/platform/storage";
import { blockingLayerPopupManager } from "@/services/popups/blocking_layer_popup_manager";
import { pincodeService } from "@/services/session/pincode_service";
import { pretendPhone } from "@/testing/pretend_phone";
import PincodeSettings from "./pincode_settings";

const phone = pretendPhone();
blockingLayerPopupManager.start(blockingPopups);

test("a finger stands for the PIN that guards disarming only once that was entered", async () => {
  phone.setBiometrics("face");
  await checkFingerprintAvailable();
  pincodeService.storedPincode = await digestPincode("1234");
  pincodeService.protectionLevel = "disarm";
  const screen = new PincodeSettings({}).render();
  document.body.append(screen.el);
  const control = () => screen.find<HTMLInputElement>("input[type=checkbox]");
  control()?.click();
  expect(pincodeService.pincodePopupIsBeingShown()).toBe(true);
  blockingLayerPopupManager.closePincodePopup();
  await vi.waitFor(() => expect(control()?.checked).toBe(false));
  expect(storage.get("fingerprint_auth_enabled")).toBeUndefined();

  control()?.click();
  for (const key of "1234") document.dispatchEvent(new KeyboardEvent("keydown", { key }));
  await vi.waitFor(() => expect(storage.get("fingerprint_auth_enabled")).toBe("true"));
  expect(control()?.checked).toBe(true);
  screen.remove();
});
