import { onTestFinished, vi } from "vitest";

/** Takes the phone to another time zone until the test ends. */
export function takePhoneTo(zone: string): void {
  vi.stubEnv("TZ", zone);
  onTestFinished(() => void vi.unstubAllEnvs());
}
