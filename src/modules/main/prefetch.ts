let isFetched = false;

/** Fetches the home screen's code, so that it is there when the login is accepted. */
export function prefetchHome(): void {
  if (isFetched) return;
  isFetched = true;
  for (const code of [import("./house"), import("./arming/application_dashboard")]) {
    // The home screen asks again, and tells if it fails.
    code.catch(() => {});
  }
}
