import { hasPlugin, nativePlugin } from "./shell";

/** Lets the browser look for a newer version of the app that it keeps for offline use. */
export async function refreshAppCache(): Promise<void> {
  const registration = await navigator.serviceWorker?.getRegistration();
  await registration?.update();
}

interface WebViewCachePlugin {
  clear(): Promise<void>;
}

/** Empties what the shell's web view keeps of the app's files. */
export async function clearWebViewCaches(): Promise<void> {
  if (!hasPlugin("WebViewCache")) return;
  try {
    await nativePlugin<WebViewCachePlugin>("WebViewCache").clear();
    for (const name of await caches.keys()) await caches.delete(name);
  } catch (error) {
    console.log("The web view's caches could not be cleared", error);
  }
}
