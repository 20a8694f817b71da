import { readDevice } from "./device";
import { watchNetwork } from "./network";
import { restoreStorage } from "./storage";

/** Gathers what the rest of the app reads without waiting. Call it before anything else. */
export async function startPlatform(): Promise<void> {
  await Promise.all([readDevice(), watchNetwork(), restoreStorage()]);
}
