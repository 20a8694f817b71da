import { loadScreen } from "./screens";

/** Fetches the home screen ahead, while the user types or the hub answers. */
export async function prefetchHome(): Promise<void> {
  const home = [import("./views/main"), loadScreen("application_dashboard")];
  // What doesn't come now is asked for again when it is needed.
  await Promise.allSettled(home);
}
