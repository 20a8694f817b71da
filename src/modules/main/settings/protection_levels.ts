import { texts } from "@/i18n/manager";
import type { ProtectionLevel } from "@/services/session/pincode_service";

/** Returns the texts that say what the PIN protects at each level. */
export function protectionLevels(): Record<ProtectionLevel, { label: string; note: string }> {
  const { Low, lowSubtitle, Medium, mediumSubtitle, High, highSubtitle } = texts.settings;
  return {
    none: { label: Low, note: lowSubtitle },
    disarm: { label: Medium, note: mediumSubtitle },
    application: { label: High, note: highSubtitle },
  };
}
