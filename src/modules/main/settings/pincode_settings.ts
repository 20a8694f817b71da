/*
 * Builds three rows: the biometrics switch, the protection level and the PIN itself. Switching
 * biometrics on passes two checks in turn, the PIN prompt of pincodeService and the phone's own
 * dialog, whose result comes back as one of two topics. Setting a PIN is a chain of blocking
 * popups, where each step is handed to the one before as its complete callback. The rows are
 * computed anew at each render from pincodeService, storage and #isActivating.
 */
import { PubSubService } from "@/base/bus";
import { type Markup, View } from "@/base/view";
import { type SettingRow, settingRows } from "@/common/templates";
import { getText, texts } from "@/i18n/manager";
import {
  getDeviceAuthenticationMethodText,
  isFingerprintAvailable,
  showFingerprintAuth,
} from "@/lib/plugins_util";
import type { ScreenOptions } from "@/lib/screen_router";
import { biometricsKey } from "@/platform/biometrics";
import { isNative } from "@/platform/shell";
import { storage } from "@/platform/storage";
import { reportAction } from "@/services/phone/analytics";
import { pincodeService } from "@/services/session/pincode_service";
import { protectionLevels } from "./protection_levels";

/** The settings for the PIN, and for what it protects. */
export default class PincodeSettings extends View<ScreenOptions> {
  /**
   * Whether biometrics are being switched on, which the user has to confirm in the phone's own
   * dialog.
   */
  #isActivating = false;

  constructor(options: ScreenOptions) {
    super(options);
    this.listenTo(pincodeService, "change", this.renderSoon);
    // Success and error both end the pending state. From then on the switch shows what is in
    // storage, so it stays on only if the key is "true" by then.
    for (const topic of ["fingerprintActivationSuccess", "fingerprintActivationError"] as const) {
      this.subscribe(topic, () => this.#showActivating(false));
    }
  }

  override template(): Markup {
    return settingRows([this.#biometrics(), levelRow(), pinRow()]);
  }

  #biometrics(): SettingRow {
    const method = { deviceAuthenticationMethod: getDeviceAuthenticationMethodText() };
    return {
      label: getText("fingerprint_authentication", method),
      isShown: isFingerprintAvailable(),
      flag: {
        isOn: this.#isActivating || storage.get(biometricsKey) === "true",
        isPending: this.#isActivating,
        onChange: (isOn) => void this.#changeBiometrics(isOn),
      },
    };
  }

  /**
   * Switching off is stored at once and needs no PIN. Switching on stores nothing here: the switch
   * is drawn as on but pending until the checks are over.
   */
  async #changeBiometrics(isOn: boolean): Promise<void> {
    if (!isOn) storage.set(biometricsKey, "false");
    this.#showActivating(isOn);
    if (!isOn) return;
    // The phone may accept fingerprints of people who don't know the PIN, so the PIN is asked for
    // first.
    const isOwner = await pincodeService.mayDisarm();
    // The user may have left while the prompt was open, and the phone's dialog mustn't appear over
    // another screen.
    if (this.isRemoved) return;
    if (isOwner) {
      // The result isn't awaited, since it arrives through the two topics subscribed to in the
      // constructor.
      void showFingerprintAuth(true, "fingerprintActivationSuccess", "fingerprintActivationError");
    } else this.#showActivating(false);
  }

  #showActivating(isActivating: boolean): void {
    this.#isActivating = isActivating;
    // #isActivating isn't part of a model, so no change event would cause this redraw.
    this.render();
  }
}

function levelRow(): SettingRow {
  const { label } = protectionLevels()[pincodeService.getProtectionLevel()];
  return {
    label: texts.settings.protectionPin,
    value: label,
    onTap: () => {
      // In a browser the level can be seen but not changed, so a tap only shows a hint.
      if (isNative()) location.hash = "#settings/protection-level";
      else PubSubService.publish("openToast", getText("toastUseMobile"));
    },
  };
}

/**
 * The label depends on whether there is a PIN already. With the level "none" the row is disabled,
 * so a level has to be chosen before a PIN can be set here.
 */
function pinRow(): SettingRow {
  const { changePin, enablePin } = texts.settings;
  return {
    label: pincodeService.pincodeHasBeenSet() ? changePin : enablePin,
    isDisabled: pincodeService.getProtectionLevel() === "none",
    onTap: changeOrSetPincode,
  };
}

/** Asks for the present PIN, if there is one, and then twice for the new one. */
function changeOrSetPincode(): void {
  reportAction("settings_pincodeSetOrChange");
  if (!pincodeService.pincodeHasBeenSet()) {
    askForNewPin();
    return;
  }
  // askForNewPin is handed over instead of being called here, because the present PIN has to be
  // entered first.
  PubSubService.publish("openBlockingLayerPopup", {
    popupName: "askPincode",
    options: {
      oldPincodeRequest: true,
      dontShowForgetButton: true,
      singleton: true,
      complete: askForNewPin,
    },
  });
}

/**
 * Opens the same popup twice. If the user types 1234, the first popup has newPincode set and hands
 * "1234" to its complete, which opens the second with pincode "1234" for the repetition. Only the
 * second one's complete passes the PIN on to setPincode.
 */
function askForNewPin(): void {
  const enter = (options: object) =>
    PubSubService.publish("openBlockingLayerPopup", { popupName: "setPincode", options });
  const complete = (pin: string) => void pincodeService.setPincode(pin, false, tellOfNewPin);
  enter({ newPincode: true, complete: (pincode: string) => enter({ pincode, complete }) });
}

/**
 * Confirms a success only. The error toast after a refusal doesn't come from here.
 */
function tellOfNewPin(isSaved: boolean): void {
  if (isSaved) PubSubService.publish("openToast", getText("pincodeChangedSuccess"));
}
