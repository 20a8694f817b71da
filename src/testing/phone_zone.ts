import { onTestFinished, vi } from "vitest";

/** Sets the phone's time zone until the test ends. */
export function takePhoneTo(zone: string): void {
  vi.stubEnv("TZ", zone);
  onTestFinished(() => void vi.unstubAllEnvs());
}
