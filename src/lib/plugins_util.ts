import { PubSubService } from "@/base/bus";
import { getText } from "@/i18n/manager";
import {
  type BiometricMethod,
  biometricsKey,
  getBiometricMethod,
  verifyBiometrics,
} from "@/platform/biometrics";
import { getDevice } from "@/platform/device";
import type { Answer } from "@/platform/device_plugins";
import { callNumber, canCall, openDialler } from "@/platform/dialler";
import { hasPermission, type Permission, requestPermission } from "@/platform/permissions";
import { getPlatform, isNative } from "@/platform/shell";
import { storage } from "@/platform/storage";
import { zolnative } from "@/platform/zol_native";

declare module "@/base/bus" {
  interface Topics {
    /** The next return to the app is expected and needs no PIN. */
    "pincodePopup:setSkipOnResume": undefined;
    fingerprintAuthenticationSuccess: undefined;
    fingerprintAuthenticationError: unknown;
    fingerprintActivationSuccess: undefined;
    fingerprintActivationError: unknown;
  }
}

export const {
  clearNativeStorage,
  stopMediaPlayer,
  setLoggedIn,
  isSettingsEnablePushNotifications,
  setSettingsEnablePushNotifications,
  isSettingsPushNotificationsAlarmSound,
  setSettingsPushNotificationsAlarmSound,
} = zolnative;

/**
 * Asks the user for a permission if it is missing. Returns `undefined` if the phone couldn't ask.
 */
export async function askPermission(permission: Permission): Promise<boolean | undefined> {
  try {
    if (await hasPermission(permission)) return true;
    // The system's question sends the app to the background. Coming back from it needs no PIN.
    PubSubService.publish("pincodePopup:setSkipOnResume");
    return await requestPermission(permission);
  } catch (error) {
    console.warn(`Permission ${permission} could not be asked for`, error);
    return undefined;
  }
}

export async function dialNumber(
  number: string,
  ok?: () => void,
  fail?: Answer,
  noPermission?: () => void,
): Promise<void> {
  if (!getDevice() || !canCall()) return openDialler(number);
  const permitted = await askPermission("CALL_PHONE");
  if (permitted) return callNumber(number).then(ok, fail);
  if (permitted === false) noPermission?.();
}

let method: BiometricMethod | undefined;

/**
 * Asks the phone which biometric method is set up. The functions below use the answer without
 * waiting.
 */
export async function checkFingerprintAvailable(): Promise<void> {
  method = await getBiometricMethod().catch(() => undefined);
}

export function isFingerprintAvailable(): boolean {
  return isNative() && method !== undefined;
}

export function getDeviceAuthenticationMethodText(): string {
  if (!isFingerprintAvailable()) return "Fingerprint";
  if (method === "face") return getText("fingerprint_activation_method_ios_face_id");
  return getDevice()?.platform === "ios"
    ? getText("fingerprint_activation_method_ios_touch_id")
    : getText("fingerprint_activation_method_android_fingerprint");
}

/** Asks for a fingerprint or face, and publishes the result on the bus. */
export async function showFingerprintAuth(
  activation: boolean,
  okTopic: "fingerprintAuthenticationSuccess" | "fingerprintActivationSuccess",
  failTopic: "fingerprintAuthenticationError" | "fingerprintActivationError",
): Promise<void> {
  if (!isFingerprintAvailable()) return;
  // Android shows the dialog as a screen of its own, so the app returns from the background after
  // it.
  if (getDevice()?.platform === "android") PubSubService.publish("pincodePopup:setSkipOnResume");
  try {
    await verifyBiometrics({
      title: activation
        ? getText("fingerprint_activation_dialog_title")
        : getText("fingerprint_auth_dialog_title"),
      subtitle: getText("fingerprint_hint"),
      description: getText("fingerprint_description"),
      reason: getText("fingerprint_description"),
      negativeButtonText: getText("fingerprint_cancel"),
    });
  } catch (error) {
    // On an iPhone, the user may have refused the app Face ID, which then isn't available any more.
    // Android only locks the finger for a while, and would call it unavailable, too.
    if (activation && getPlatform() === "ios") await checkFingerprintAvailable();
    PubSubService.publish(failTopic, error);
    return;
  }
  if (activation) storage.set(biometricsKey, "true");
  PubSubService.publish(okTopic);
}
