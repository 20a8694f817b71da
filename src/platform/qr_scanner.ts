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

let endScan = () => {};

/**
 * Shows the camera behind the page until a code is read, and returns its text. Never resolves if
 * the scan is stopped.
 */
export function scanQrCode(): Promise<string> {
  endScan();
  const listeners: Subscription[] = [];
  const end = () => {
    for (const listener of listeners.splice(0)) listener.remove();
  };
  endScan = end;
  return new Promise<string>((resolve, reject) => {
    listeners.push(
      listenToPlugin<BarcodesScannedEvent>(name, "barcodesScanned", ({ barcodes }) => {
        // A code without a text isn't one of ours.
        const text = barcodes.find(({ rawValue }) => rawValue)?.rawValue;
        if (text) resolve(text);
      }),
      listenToPlugin<{ message: string }>(name, "scanError", ({ message }) =>
        reject(new Error(message)),
      ),
    );
    plugin()
      .startScan({ formats: ["QR_CODE" as BarcodeFormat] })
      .catch(reject);
  }).finally(end);
}

export async function stopQrScan(): Promise<void> {
  endScan();
  if (hasPlugin(name)) await plugin().stopScan();
}
