/*
 * Gets the UID of a camera from a QR code or from the form and hands it to `addCamera`. Scanning
 * starts as soon as the page is shown, with the form below the frame. Both ways meet in `#add`,
 * which ends the scan first. `#isScanning` decides what is drawn and makes sure that the scanner
 * is stopped just once.
 */
import { html, nothing } from "lit-html";
import { PubSubService } from "@/base/bus";
import type { Markup } from "@/base/view";
import { type Entries, type FormField, FormScreen } from "@/common/forms/form_screen";
import { texts } from "@/i18n/manager";
import { scanQRCode, stopScanQRCode } from "@/lib/qr_code";
import { fromHere } from "@/lib/screen_router";
import { hasQrScanner } from "@/platform/qr_scanner";
import { addCamera } from "@/services/cameras/hd_camera_adding";

const uidLength = 15;

const routeBack = () => PubSubService.publish("routeBack");

/** Adds an HD camera by the code on it, read by the phone or typed. */
export default class IpCameraAddManual extends FormScreen<"uid"> {
  #isScanning = hasQrScanner();

  override onShow(): void {
    this.#showThrough(this.#isScanning);
    void this.#scan();
    this.whenRemoved(() => this.#endScan());
  }

  /** Scans the code. If the phone's camera can't be used, the user types it. */
  async #scan(): Promise<void> {
    // Stays empty if nothing was read; then the page remains open for typing.
    let uid = "";
    await scanQRCode(
      (text) => {
        uid = text;
      },
      () => {},
    );
    this.#endScan();
    // The user may have left while the scanner was running, and then nothing may be added.
    if (uid && !this.isRemoved) await this.#add(uid);
  }

  #endScan(): void {
    // Called after the scan, before adding and on removal, so later calls must do nothing.
    if (!this.#isScanning) return;
    this.#isScanning = false;
    this.#showThrough(false);
    void stopScanQRCode("");
    if (!this.isRemoved) this.render();
  }

  /** While a code is read, the phone's camera shows through the page. */
  #showThrough(isScanning: boolean): void {
    // The class is set on the body too, which outlives this page; that is why the removal has to
    // end the scan.
    for (const el of [document.body, this.el]) el.classList.toggle("is-scanning", isScanning);
  }

  override fields(): FormField<"uid">[] {
    return [
      {
        name: "uid",
        label: "UID",
        placeholder: texts.ipCameraManagerSection.IpCameraUidInputPlaceholder,
        maxLength: uidLength,
        isSerial: true,
        enterKey: "done",
      },
    ];
  }

  override template(): Markup {
    return html`${this.#isScanning ? html`<div class="qr-frame"></div>` : nothing}${this.form()}`;
  }

  override submitLabel = () => texts.accept;
  override cancel = routeBack;

  /**
   * The names returned are the fields at fault, and an empty list lets the form be saved. Blanks
   * around the code don't count towards the 15 characters.
   */
  override check({ uid }: Entries<"uid">) {
    if (uid.trim().length === uidLength) return [];
    PubSubService.publish("openToast", texts.ipCameraManagerSection.IpCameraUidLengthMessage);
    return ["uid"] as const;
  }

  override async save({ uid }: Entries<"uid">): Promise<undefined> {
    await this.#add(uid.trim().toUpperCase());
  }

  async #add(uid: string): Promise<void> {
    this.#endScan();
    // The way back is fetched before the wait, while this page is still the one in front.
    const { goBack } = fromHere();
    if (!(await addCamera(uid, "", this.removal))) goBack();
  }
}
