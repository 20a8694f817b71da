import { hasPlugin, nativePlugin } from "./shell";

/**
 * Lets the browser check whether there is a newer version of the app than the one in its offline
 * cache.
 */
export async function refreshAppCache(): Promise<void> {
  const registration = await navigator.serviceWorker?.getRegistration();
  await registration?.update();
}

interface WebViewCachePlugin {
  clear(): Promise<void>;
}

/** Empties the native web view's cache of the app's files. */
export async function clearWebViewCaches(): Promise<void> {
  if (!hasPlugin("WebViewCache")) return;
  try {
    await nativePlugin<WebViewCachePlugin>("WebViewCache").clear();
    for (const name of await caches.keys()) await caches.delete(name);
  } catch (error) {
    console.log("The web view's caches could not be cleared", error);
  }
}
