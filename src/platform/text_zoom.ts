import { onActivity } from "./app_life";

const size = 100;

/**
 * Measures how much Android enlarges texts. Android does so after the page has set its font sizes,
 * so their upper limits don't hold. The styles take this factor into account.
 */
export function measureTextZoom(): void {
  const probe = document.body.appendChild(document.createElement("div"));
  probe.style.fontSize = `${size}px`;
  const zoom = Number.parseFloat(getComputedStyle(probe).fontSize) / size;
  probe.remove();
  if (zoom > 0) document.documentElement.style.setProperty("--text-zoom", String(zoom));
}

/** Apple's font for texts has this size, in pixels, unless the user has chosen another. */
const appleSize = 17;

/**
 * Enlarges texts as it is set on an iPhone, now and whenever the user returns. Only the size of
 * Apple's own font tells a page about that. Other browsers don't know this font.
 */
export function followTextSize(): void {
  if (!CSS.supports("font", "-apple-system-body")) return;
  adoptTextSize();
  onActivity(adoptTextSize);
  document.addEventListener("visibilitychange", adoptTextSize);
}

function adoptTextSize(): void {
  const probe = document.body.appendChild(document.createElement("div"));
  probe.style.font = "-apple-system-body";
  const share = Number.parseFloat(getComputedStyle(probe).fontSize) / appleSize;
  probe.remove();
  // On a Mac this font is smaller, which says nothing about the user's wish.
  document.documentElement.style.fontSize = `${Math.min(Math.max(share, 1), 2) * 100}%`;
}
