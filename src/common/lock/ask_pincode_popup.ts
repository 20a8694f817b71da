import { getText } from "@/i18n/manager";
import { digestPincode } from "@/lib/pincode_digest";
import {
  checkFingerprintAvailable,
  getDeviceAuthenticationMethodText,
  isFingerprintAvailable,
  showFingerprintAuth,
} from "@/lib/plugins_util";
import { openPopup } from "@/lib/popups";
import { storage } from "@/platform/storage";
import { pincodeService } from "@/services/session/pincode_service";
import { type PincodeOptions, PincodePopup } from "./pincode_popup";

const longestWait = 10_000;
/**
 * Whether the user wants to unlock by fingerprint or face: "true" or "false", or missing until they
 * have answered.
 */
const biometricsKey = "fingerprint_auth_enabled";

/** Asks for the account's PIN, or for the user's finger or face. */
export class AskPincodePopup extends PincodePopup {
  #isRecognised = false;
  #stopWaiting: (() => void) | undefined;

  constructor(options: PincodeOptions) {
    super(options);
    this.listenTo(pincodeService, "change", this.#checkAgain);
    this.subscribe("fingerprintAuthenticationSuccess", () => {
      this.#isRecognised = true;
      void this.validate(this.digits);
    });
    if (storage.get(biometricsKey) === "true") void this.#askForBiometrics();
  }

  async #askForBiometrics(): Promise<void> {
    await checkFingerprintAvailable();
    if (this.isRemoved) return;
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

  protected override async validate(digits: string): Promise<void> {
    const { storedPincode } = pincodeService;
    if (!storedPincode) this.#waitForServer(digits);
    else if (this.#isRecognised || (await digestPincode(digits)) === storedPincode) {
      this.#open();
    } else this.fail(getText(["errors", "InvalidPinCode"]));
  }

  /** Waits for a poll to return the PIN's digest, since nothing can be checked before. */
  #waitForServer(digits: string): void {
    const title = getText(this.#isRecognised ? "loading" : "pincodeVerify");
    this.show({ digits, title, isBusy: true, isWaiting: true });
    this.#stopWaiting?.();
    this.#stopWaiting = this.after(longestWait, () => this.fail(getText("pincodeTimeout")));
  }

  #checkAgain(): void {
    if (!pincodeService.storedPincode || !this.#stopWaiting) return;
    this.#stopWaiting();
    this.#stopWaiting = undefined;
    // After the time-out the user may be typing the PIN again, so it may be incomplete.
    if (this.#isRecognised || this.digits.length === 4) void this.validate(this.digits);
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
