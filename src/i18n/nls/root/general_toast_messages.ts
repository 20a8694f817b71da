/**
 * English toasts for a keypad's lock state; both need a keypadName value.
 */
export const generalToastMessages = {
  keypadLocked: "Keypad {{keypadName}} locked",
  keypadUnlocked: "Keypad {{keypadName}} unlocked",
} as const;
