import type { BrowserPlugin } from "@capacitor/browser";
import { hasPlugin, isNative, nativePlugin } from "./shell";

/**
 * Opens a page in the in-app browser or in a new tab. The page gets no access to the app's window.
 */
export function openWebPage(url: string): void {
  // Pages that are packaged with the app exist only in the app's own web view.
  if (isNative() && url.startsWith(`${location.origin}/`)) location.assign(url);
  else if (!isWebAddress(url)) console.warn(`Not a web page: ${url}`);
  else if (hasPlugin("Browser")) void nativePlugin<BrowserPlugin>("Browser").open({ url });
  else window.open(url, "_blank", "noopener");
}

/** Opens an address in the system's browser, which can hand it on to the app store. */
export function openInSystemBrowser(url: string): void {
  if (isWebAddress(url)) window.open(url, "_blank", "noopener");
}

/** Addresses from settings and servers may have schemes that are no web page. */
export function isWebAddress(url: string): boolean {
  return /^https?:\/\//i.test(url);
}

/** Loads a page invisibly and removes it again once it has loaded. */
export function visitWebPage(url: string): void {
  const frame = document.createElement("iframe");
  frame.hidden = true;
  frame.addEventListener("load", () => frame.remove(), { once: true });
  frame.src = url;
  document.body.append(frame);
}
