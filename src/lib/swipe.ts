const slowest = 0.1;
const shortest = 30;

type SwipeHandlers = Partial<Record<"left" | "right" | "up" | "down", (event: TouchEvent) => void>>;

/**
 * Sliders, colour wheels and drag handles follow the finger themselves. Their `touch-action` keeps
 * the browser from scrolling, and marks them as elements where no swipe is meant.
 */
function isDragged(target: EventTarget | null): boolean {
  for (let el = target as Element | null; el; el = el.parentElement) {
    if (/^(none|pan-y)/.test(getComputedStyle(el).touchAction)) return true;
  }
  return false;
}

/** Calls back for swipes with one finger that have at least a certain length. */
export function onSwipe(
  el: HTMLElement,
  handlers: SwipeHandlers,
  signal: AbortSignal,
  least = shortest,
): void {
  let start: { x: number; y: number; time: number } | undefined;
  const listen = { signal, passive: true };

  el.addEventListener(
    "touchstart",
    ({ target, touches, timeStamp }) => {
      const [touch] = touches;
      const isMeant = touch && touches.length === 1 && !isDragged(target);
      start = isMeant ? { x: touch.clientX, y: touch.clientY, time: timeStamp } : undefined;
    },
    listen,
  );
  el.addEventListener(
    "touchend",
    (event) => {
      const [touch] = event.changedTouches;
      if (!start || !touch) return;
      const x = touch.clientX - start.x;
      const y = touch.clientY - start.y;
      const time = event.timeStamp - start.time;
      start = undefined;
      const [long, short] = [Math.abs(x), Math.abs(y)].sort((a, b) => b - a) as [number, number];
      if (long < Math.max(least, 2 * short) || long / time < slowest) return;
      if (long === Math.abs(x)) handlers[x > 0 ? "right" : "left"]?.(event);
      else handlers[y > 0 ? "down" : "up"]?.(event);
    },
    listen,
  );
}
