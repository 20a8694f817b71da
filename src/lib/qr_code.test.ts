/*
 * Runs the QR scanner on a pretend phone, which answers plugin calls, records them in `calls` and
 * can emit plugin events. The tests start `scanQRCode`, steer it from outside by a scanned code, a
 * late permission or a refusal, and then check the recorded calls, the callbacks and the page's
 * background. The phone is kept in a shared variable so that it can be removed after a test.
 */
import { afterEach, expect, test, vi } from "vitest";
import { PubSubService } from "@/base/bus";
import { type PretendPhone, type PretendPhoneOptions, pretendPhone } from "@/testing/pretend_phone";
import { scanQRCode, stopScanQRCode } from "./qr_code";

let phone: PretendPhone | undefined;

function usePhone(options?: PretendPhoneOptions): PretendPhone {
  phone = pretendPhone(options);
  return phone;
}

const callsOf = (device: PretendPhone, name: string) =>
  device.calls.filter(({ call }) => call === name);

afterEach(() => phone?.remove());

test("the page is transparent while a QR code is scanned, and gets its background back afterwards", async () => {
  document.body.innerHTML = '<div class="body-container" style="background: red"></div>';
  const page = document.querySelector<HTMLElement>(".body-container");
  const device = usePhone();
  const [readEarlier, read] = [vi.fn(), vi.fn()];
  // `scanQRCode` awaits the permission before it starts the camera, so the number of starts has to
  // be polled.
  const scansStarted = (count: number) =>
    vi.waitFor(() => expect(callsOf(device, "BarcodeScanner.startScan")).toHaveLength(count));
  // Not awaited, because this scan is stopped before any code arrives.
  void scanQRCode(readEarlier);
  await scansStarted(1);
  await stopScanQRCode("red");
  const scan = scanQRCode(read);
  await scansStarted(2);
  expect(page?.style.background).toBe("rgba(0, 0, 0, 0)");
  // Sent only after the second start, so that the code can reach `read` alone and not the callback
  // of the stopped scan.
  device.emit("BarcodeScanner", "barcodesScanned", { barcodes: [{ rawValue: "hub-17" }] });
  await scan;
  expect(read.mock.calls).toEqual([["hub-17"]]);
  expect(readEarlier).not.toHaveBeenCalled();
  await stopScanQRCode("red");
  expect(page?.style.background).toBe("red");
});

test("the camera stays off if the user leaves the QR scanner before permitting the camera", async () => {
  // Replaced by the promise's `resolve` once the permission is requested, so it must not be called
  // before the wait below has ended.
  let permit = (_: unknown) => {};
  const device = usePhone({
    answers: {
      "BarcodeScanner.checkPermissions": { camera: "prompt" },
      "BarcodeScanner.requestPermissions": () =>
        new Promise((resolve) => {
          permit = resolve;
        }),
    },
  });
  const scan = scanQRCode(vi.fn());
  await vi.waitFor(() =>
    expect(callsOf(device, "BarcodeScanner.requestPermissions")).toHaveLength(1),
  );
  // Leaving clears `isScanWanted`, which `scanQRCode` checks again after the permission has been
  // granted.
  await stopScanQRCode("");
  permit({ camera: "granted" });
  await scan;
  expect(callsOf(device, "BarcodeScanner.startScan")).toEqual([]);
});

test("if the user forbids the camera, a toast says that the QR scanner needs camera access", async () => {
  const denied = { camera: "denied" };
  usePhone({
    answers: {
      "BarcodeScanner.checkPermissions": denied,
      "BarcodeScanner.requestPermissions": denied,
    },
  });
  const heard = vi.fn();
  PubSubService.subscribe("openToast", heard);
  const answered = vi.fn();
  // One mock serves as both callbacks, so a single check shows that neither success nor failure
  // was reported.
  await scanQRCode(answered, answered);
  expect(heard).toHaveBeenCalledWith(expect.stringContaining("camera access"));
  expect(answered).not.toHaveBeenCalled();
});
