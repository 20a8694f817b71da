import type {
  BiometricAuthError,
  BiometricOptions,
  BiometryType,
  NativeBiometricPlugin,
} from "@capgo/capacitor-native-biometric";
import { hasPlugin, nativePlugin } from "./shell";

export type BiometricMethod = "finger" | "face";

/**
 * Storage key for whether the user wants to unlock by fingerprint or face: "true" or "false", or
 * missing until they have answered.
 */
export const biometricsKey = "fingerprint_auth_enabled";

const plugin = () => nativePlugin<NativeBiometricPlugin>("NativeBiometric");

// The plugin's codes: Touch ID, Face ID, fingerprint, face, and several methods at once.
const methods: Partial<Record<BiometryType, BiometricMethod>> = {
  1: "finger",
  2: "face",
  3: "finger",
  4: "face",
  6: "finger",
};

/** An iPhone locks its method after too many failures, until the user enters the passcode. */
const lockout: BiometricAuthError = 2;

/** Returns the biometric method that is set up on the phone, if any. */
export async function getBiometricMethod(): Promise<BiometricMethod | undefined> {
  if (!hasPlugin("NativeBiometric")) return undefined;
  const { isAvailable, biometryType, errorCode } = await plugin().isAvailable({
    useFallback: false,
  });
  return isAvailable || errorCode === lockout ? methods[biometryType] : undefined;
}

type BiometricDialog = Pick<
  BiometricOptions,
  "title" | "subtitle" | "description" | "reason" | "negativeButtonText"
>;

/** Shows the phone's own dialog. Fails if the user isn't recognised or cancels. */
export function verifyBiometrics(dialog: BiometricDialog): Promise<void> {
  // By default Android closes the dialog at the first finger that it misreads. Five is the most it
  // allows.
  return plugin().verifyIdentity({ ...dialog, useFallback: false, maxAttempts: 5 });
}
