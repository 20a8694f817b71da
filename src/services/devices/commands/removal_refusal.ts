import { codes } from "@/codes";
import { getText, texts } from "@/i18n/manager";
import { showMessage } from "@/lib/messages";
import { runtimeService } from "@/services/phone/runtime_service";
import { errorManager } from "@/services/requests/error_manager";

/** Tells why a device stays, unless the error manager has done so. */
export function tellRemovalRefusal(code: number): void {
  const { disarmTheSystemAndRemove, removeDeviceFailed } = texts.devicesSection.popups;
  if (code === codes.errors.PanelArmed) {
    const productName = runtimeService.get("productName") ?? "";
    const message = getText(["devicesSection", "popups", "disarmTheSystemAndRemove", "message"], {
      productName,
    });
    showMessage({ ...disarmTheSystemAndRemove, message });
  } else if (!errorManager.isHandled(code)) showMessage(removeDeviceFailed);
}
