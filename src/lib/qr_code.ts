import { PubSubService } from "@/base/bus";
import { getText } from "@/i18n/manager";
import type { Answer } from "@/platform/device_plugins";
import { hasQrScanner, scanQrCode, stopQrScan } from "@/platform/qr_scanner";
import { askPermission } from "./plugins_util";

function setBackground(colour: string): void {
  const page = document.querySelector<HTMLElement>(".body-container");
  if (page) page.style.background = colour;
}

let isScanWanted = false;

/**
 * Scans a QR code with the camera. The camera's picture lies behind the page, which becomes
 * transparent.
 */
export async function scanQRCode(ok: (text: string) => void, fail?: Answer): Promise<void> {
  if (!hasQrScanner()) return;
  isScanWanted = true;
  const permitted = await askPermission("CAMERA");
  if (permitted === false) PubSubService.publish("openToast", getText("cameraErrorPermissions"));
  if (!permitted || !isScanWanted) return;
  setBackground("rgba(0, 0, 0, 0)");
  await scanQrCode().then(ok, fail);
}

/** Stops the camera and gives the page its former background back. */
export async function stopScanQRCode(background: string): Promise<void> {
  if (!hasQrScanner()) return;
  isScanWanted = false;
  setBackground(background);
  await stopQrScan();
}
