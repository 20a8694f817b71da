import { getText } from "@/i18n/manager";
import { digestPincode } from "@/lib/pincode_digest";
import {
  checkFingerprintAvailable,
  getDeviceAuthenticationMethodText,
  isFingerprintAvailable,
  showFingerprintAuth,
} from "@/lib/plugins_util";
import { openPopup } from "@/lib/popups";
import { wait } from "@/lib/wait";
import { onActivity, onResume, untilActive } from "@/platform/app_life";
import { biometricsKey } from "@/platform/biometrics";
import { isNative } from "@/platform/shell";
import { storage } from "@/platform/storage";
import { appState } from "@/services/navigation/app_state";
import { updateAgent } from "@/services/polling/update_agent";
import { pincodeService } from "@/services/session/pincode_service";
import { type PincodeOptions, PincodePopup } from "./pincode_popup";

const longestWait = 10_000;
/** How long a browser's lock waits for the check of the session, in milliseconds. */
const longestCheck = 5000;
/** How long a PIN counts in a browser if the server doesn't answer, in milliseconds. */
const longestUse = 30_000;

/** Asks for the account's PIN, or for the user's finger or face. */
export class AskPincodePopup extends PincodePopup {
  #isRecognised = false;
  /**
   * Whether the next return asks for the finger again: the app has stopped being active, or a
   * recognised finger was dropped. Android's dialog for the finger ends with a return, too. If that
   * one asked, "Cancel" would open the dialog again for ever.
   */
  #isFingerDue = false;
  /**
   * Rises with each request for the finger, and when the app stops being active. An earlier request
   * that still waits for the phone then opens no dialog: there could be two at once.
   */
  #turn = 0;
  #stopWaiting: (() => void) | undefined;
  /** The time since which the typed PIN has been waiting for the server. */
  #waitsSince = 0;

  constructor(options: PincodeOptions) {
    super(options);
    this.listenTo(pincodeService, "change", this.#checkAgain);
    this.subscribe("fingerprintAuthenticationSuccess", () => {
      this.#isRecognised = true;
      void this.validate(this.digits);
    });
    const activity = onActivity((isActive) => {
      if (isActive) return;
      this.#isFingerDue = true;
      this.#turn += 1;
    });
    this.whenRemoved(activity.remove);
    this.whenRemoved(onResume(() => this.#askForFingerAgain()).remove);
    void this.#askForBiometrics();
  }

  /**
   * Called when the app goes to the background, not when it returns: Android reports a recognised
   * finger just before the return from its own dialog.
   */
  protected override startAgain(): void {
    this.#stopWaiting?.();
    this.#stopWaiting = undefined;
    this.#isFingerDue ||= this.#isRecognised;
    this.#isRecognised = false;
    super.startAgain();
  }

  /**
   * Only the app's lock asks again. Otherwise a glance at the phone could disarm the house, long
   * after the user has tapped "Disarm".
   */
  #askForFingerAgain(): void {
    if (this.#isFingerDue && this.options.notShowCancel) void this.#askForBiometrics();
    this.#isFingerDue = false;
  }

  /** Asks for the finger or face, if the user has chosen that. */
  async #askForBiometrics(): Promise<void> {
    if (storage.get(biometricsKey) !== "true") return;
    this.#turn += 1;
    const turn = this.#turn;
    // Until then, an iPhone refuses to ask.
    await untilActive();
    await checkFingerprintAvailable();
    if (this.isRemoved || turn !== this.#turn) return;
    await showFingerprintAuth(
      false,
      "fingerprintAuthenticationSuccess",
      "fingerprintAuthenticationError",
    );
  }

  protected override forgetButton() {
    if (this.options.dontShowForgetButton) return undefined;
    return { label: getText("popupForget"), onTap: () => pincodeService.forgotPincode() };
  }

  /** An idle browser has stopped polling, so the PIN may have been changed since. */
  #isPinOld(): boolean {
    return !isNative() && Boolean(this.options.notShowCancel) && updateAgent.isBehind();
  }

  override press(digit: string): void {
    if (this.#isPinOld()) void appState.checkIdleSession();
    super.press(digit);
  }

  protected override async validate(digits: string): Promise<void> {
    if (!pincodeService.storedPincode) {
      this.#waitForServer(digits);
      return;
    }
    if (this.#isPinOld()) {
      this.show({ digits, title: getText("pincodeVerify"), isBusy: true, isWaiting: true });
      await Promise.race([appState.checkIdleSession(), wait(longestCheck)]);
    }
    const isRight =
      this.#isRecognised || (await digestPincode(digits)) === pincodeService.storedPincode;
    // The app may have gone to the background meanwhile.
    if (digits !== this.digits) return;
    if (isRight) this.#open();
    else this.fail(getText(["errors", "InvalidPinCode"]));
  }

  /** Waits for a poll to return the PIN's digest, since nothing can be checked before. */
  #waitForServer(digits: string): void {
    const title = getText(this.#isRecognised ? "loading" : "pincodeVerify");
    this.show({ digits, title, isBusy: true, isWaiting: true });
    this.#waitsSince = Date.now();
    this.#stopWaiting?.();
    this.#stopWaiting = this.after(longestWait, () => this.fail(getText("pincodeTimeout")));
  }

  #checkAgain(): void {
    if (!pincodeService.storedPincode || !this.#stopWaiting) return;
    this.#stopWaiting();
    this.#stopWaiting = undefined;
    // After the time-out the user may be typing the PIN again, so it may be incomplete.
    if (!this.#isRecognised && this.digits.length < 4) return;
    // A browser doesn't report that the user has left, so somebody else may be there by now.
    const isTooLate = !isNative() && Date.now() - this.#waitsSince > longestUse;
    if (isTooLate) this.startAgain();
    else void this.validate(this.digits);
  }

  #open(): void {
    if (this.isRemoved) return;
    const { notShowCancel } = this.options;
    this.complete();
    const isAsked = storage.get(biometricsKey) !== undefined;
    if (notShowCancel && !isAsked && isFingerprintAvailable()) suggestBiometrics();
  }
}

function suggestBiometrics(): void {
  const method = { deviceAuthenticationMethod: getDeviceAuthenticationMethodText() };
  const activate = () =>
    showFingerprintAuth(true, "fingerprintActivationSuccess", "fingerprintActivationError");
  openPopup("dialog", activate, () => storage.set(biometricsKey, "false"), {
    modelParams: {
      title: getText("fingerprint_authentication", method),
      message: getText("fingerprint_activation_suggestion", method),
      buttonCancel: getText("popupClose"),
      buttonOk: getText("popupOk"),
    },
  });
}
