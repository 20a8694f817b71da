import type { BrowserPlugin } from "@capacitor/browser";
import { hasPlugin, isNative, nativePlugin } from "./shell";

/** Opens a page in the in-app browser, or in a new tab. It can't reach the app's own window. */
export function openWebPage(url: string): void {
  // Only the app's own view has the pages that come packaged with it.
  if (isNative() && url.startsWith(`${location.origin}/`)) location.assign(url);
  else if (!isWebAddress(url)) console.warn(`Not a web page: ${url}`);
  else if (hasPlugin("Browser")) void nativePlugin<BrowserPlugin>("Browser").open({ url });
  else window.open(url, "_blank", "noopener");
}

/** Leaves the app for the system's browser, which knows the way to the app stores. */
export function openInSystemBrowser(url: string): void {
  if (isWebAddress(url)) window.open(url, "_blank", "noopener");
}

/** Settings and servers give addresses, and not every address is a page. */
export function isWebAddress(url: string): boolean {
  return /^https?:\/\//i.test(url);
}

/** Loads a page unseen and lets go of it once it is there. */
export function visitWebPage(url: string): void {
  const frame = document.createElement("iframe");
  frame.hidden = true;
  frame.addEventListener("load", () => frame.remove(), { once: true });
  frame.src = url;
  document.body.append(frame);
}
