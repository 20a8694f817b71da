const slowest = 0.1;
const shortest = 30;

export interface SwipeHandlers {
  left(event: TouchEvent): void;
  right(event: TouchEvent): void;
}

/** Hears horizontal swipes of one finger. */
export function onSwipe(el: HTMLElement, handlers: SwipeHandlers, signal: AbortSignal): void {
  let start: { x: number; y: number; time: number } | undefined;
  const listen = { signal, passive: true };

  el.addEventListener(
    "touchstart",
    ({ touches, timeStamp }) => {
      const [touch] = touches;
      const isSingle = touch && touches.length === 1;
      start = isSingle ? { x: touch.clientX, y: touch.clientY, time: timeStamp } : undefined;
    },
    listen,
  );
  el.addEventListener(
    "touchend",
    (event) => {
      const [touch] = event.changedTouches;
      if (!start || !touch) return;
      const width = touch.clientX - start.x;
      const height = Math.abs(touch.clientY - start.y);
      const speed = Math.abs(width) / (event.timeStamp - start.time);
      start = undefined;
      if (Math.abs(width) < Math.max(shortest, 2 * height) || speed < slowest) return;
      if (width > 0) handlers.right(event);
      else handlers.left(event);
    },
    listen,
  );
}
