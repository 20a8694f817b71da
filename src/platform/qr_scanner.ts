import type {
  BarcodeFormat,
  BarcodeScannerPlugin,
  BarcodesScannedEvent,
} from "@capacitor-mlkit/barcode-scanning";
import { hasPlugin, listenToPlugin, nativePlugin, type Subscription } from "./shell";

const name = "BarcodeScanner";
const plugin = () => nativePlugin<BarcodeScannerPlugin>(name);

export function hasQrScanner(): boolean {
  return hasPlugin(name);
}

/** Shows the camera behind the page until a code is read; answers its text. */
export async function scanQrCode(): Promise<string> {
  const listeners: Subscription[] = [];
  try {
    return await new Promise((resolve, reject) => {
      listeners.push(
        listenToPlugin<BarcodesScannedEvent>(name, "barcodesScanned", ({ barcodes }) => {
          if (barcodes[0]) resolve(barcodes[0].rawValue);
        }),
        listenToPlugin<{ message: string }>(name, "scanError", ({ message }) =>
          reject(new Error(message)),
        ),
      );
      plugin()
        .startScan({ formats: ["QR_CODE" as BarcodeFormat] })
        .catch(reject);
    });
  } finally {
    for (const listener of listeners) listener.remove();
  }
}

export async function stopQrScan(): Promise<void> {
  if (hasPlugin(name)) await plugin().stopScan();
}
