declare global {
  interface Window {
    /** Set by tests in which somebody taps too soon. */
    isHasty?: boolean;
  }
}

/**
 * Lets tests tap without a pause. The app ignores a tap on something that the tap before has only
 * just opened, since people need time to look. So this makes each tap seem half a second older, and
 * a change of the focus look like one by the Tab key.
 */
export function lookBeforeTaps(): void {
  const now = performance.now.bind(performance);
  performance.now = () => now() - (window.isHasty ? 0 : 500);
  window.addEventListener("focusin", () => {
    if (!window.isHasty) window.dispatchEvent(new KeyboardEvent("keydown", { key: "Tab" }));
  });
}
