import { codes } from "@/codes";
import { getText, texts } from "@/i18n/manager";
import { type MessageTexts, showMessage } from "@/lib/messages";
import { runtimeService } from "@/services/phone/runtime_service";
import { errorManager } from "@/services/requests/error_manager";

/** Returns the message for an action that the hub refuses while it is armed. */
export function askToDisarm(): MessageTexts {
  const productName = runtimeService.get("productName") ?? "";
  const path = ["devicesSection", "popups", "disarmTheSystemAndRemove", "message"] as const;
  const message = getText(path, { productName });
  return { ...texts.devicesSection.popups.disarmTheSystemAndRemove, message };
}

/** Shows why a device couldn't be removed, unless the error manager has done so. */
export function tellRemovalRefusal(code: number): void {
  if (code === codes.errors.PanelArmed) showMessage(askToDisarm());
  else if (!errorManager.isHandled(code)) {
    showMessage(texts.devicesSection.popups.removeDeviceFailed);
  }
}
