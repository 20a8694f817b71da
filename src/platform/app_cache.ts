/** Lets the browser look for a newer version of the app that it keeps for offline use. */
export async function refreshAppCache(): Promise<void> {
  const registration = await navigator.serviceWorker?.getRegistration();
  await registration?.update();
}
