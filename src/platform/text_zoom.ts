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
