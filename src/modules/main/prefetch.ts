import { loadAllTexts } from "@/i18n/manager";

let isFetched = false;

/** Fetches the home screen's code and texts, so that they are there when the login is accepted. */
export function prefetchHome(): void {
  if (isFetched) return;
  isFetched = true;
  for (const part of [loadAllTexts(), import("./house")]) {
    // A failure is ignored here. When these parts are needed, they are loaded again, and a failure
    // is reported.
    part.catch(() => {});
  }
}
