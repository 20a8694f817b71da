import { loadAllTexts } from "@/i18n/manager";

let isFetched = false;

/** Fetches the home screen's code and texts, so that they are there when the login is accepted. */
export function prefetchHome(): void {
  if (isFetched) return;
  isFetched = true;
  for (const part of [loadAllTexts(), import("./house")]) {
    // Whoever needs them asks again, and tells if it fails.
    part.catch(() => {});
  }
}
