import type { BrowserPlugin } from "@capacitor/browser";
import { hasPlugin, nativePlugin } from "./shell";

/** Opens a page in the in-app browser, or in a new tab. */
export function openWebPage(url: string): void {
  if (hasPlugin("Browser")) void nativePlugin<BrowserPlugin>("Browser").open({ url });
  else window.open(url, "_blank", "noopener");
}

export function closeWebPage(): void {
  if (hasPlugin("Browser")) void nativePlugin<BrowserPlugin>("Browser").close();
}

/** Loads a page unseen and lets go of it once it is there. */
export function visitWebPage(url: string): void {
  const frame = document.createElement("iframe");
  frame.hidden = true;
  frame.addEventListener("load", () => frame.remove(), { once: true });
  frame.src = url;
  document.body.append(frame);
}
