import { watchLeaving } from "./app_life";
import { readDevice } from "./device";
import { watchNetwork } from "./network";
import { isNative } from "./shell";
import { restoreStorage } from "./storage";
import { followTextSize, measureTextZoom } from "./text_zoom";

/**
 * Reads everything about the phone that the rest of the app needs without waiting. Call it first.
 */
export async function startPlatform(): Promise<void> {
  if (import.meta.env.DEV && import.meta.env.MODE !== "test" && !isNative()) {
    (await import("./stand_in")).startStandIn();
  }
  watchLeaving();
  if (isNative()) measureTextZoom();
  followTextSize();
  const answers = await Promise.allSettled([readDevice(), watchNetwork(), restoreStorage()]);
  for (const answer of answers) {
    if (answer.status === "rejected") console.warn("The phone didn't answer", answer.reason);
  }
}
