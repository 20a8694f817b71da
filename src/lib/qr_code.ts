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

/** Reads a QR code with the camera, whose picture shows through the page. */
export async function scanQRCode(ok: (text: string) => void, fail?: Answer): Promise<void> {
  if (!hasQrScanner()) return;
  isScanWanted = true;
  const permitted = await askPermission("CAMERA");
  if (permitted === false) PubSubService.publish("openToast", getText("cameraErrorPermissions"));
  if (!permitted || !isScanWanted) return;
  setBackground("rgba(0, 0, 0, 0)");
  await scanQrCode().then(ok, fail);
}

/** Puts away the camera and gives the page back the background that it had before. */
export async function stopScanQRCode(background: string): Promise<void> {
  if (!hasQrScanner()) return;
  isScanWanted = false;
  setBackground(background);
  await stopQrScan();
}
