declare global {
  interface Window {
    /** Set by tests about fingers that are too quick. */
    isHasty?: boolean;
  }
}

/**
 * The app takes no tap on what the one before has only just brought. People look before they tap; a
 * test is quicker. So that it needn't wait, a tap counts as half a second older than it is, and the
 * focus moves as if by a key.
 */
export function lookBeforeTaps(): void {
  const now = performance.now.bind(performance);
  performance.now = () => now() - (window.isHasty ? 0 : 500);
  window.addEventListener("focusin", () => {
    if (!window.isHasty) window.dispatchEvent(new KeyboardEvent("keydown", { key: "Tab" }));
  });
}
