const size = 100;

/**
 * Android enlarges text after the page has said its size, and so beyond every limit. The styles reckon
 * with what this finds.
 */
export function measureTextZoom(): void {
  const probe = document.body.appendChild(document.createElement("div"));
  probe.style.fontSize = `${size}px`;
  const zoom = Number.parseFloat(getComputedStyle(probe).fontSize) / size;
  probe.remove();
  if (zoom > 0) document.documentElement.style.setProperty("--text-zoom", String(zoom));
}
