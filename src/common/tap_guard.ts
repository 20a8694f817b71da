import { findButton, isField, lookAround, stoodThere, type TapScene } from "./tap_scene";

/** Milliseconds in which another tap can't be an answer to what the last one brought. */
const reactionTime = 500;
/** Who goes on tapping for so long has seen what there is now. */
const longestHaste = 1000;

/** A digit too many is plain to see, and a handle has to be dragged. */
const harmless = ".pin-pad :not(.js-cancel), .row-drag";

interface Tap {
  /** What there was when it began. */
  scene: TapScene;
  endedAt: number;
  /** Until then only what was there takes another. */
  holdsUntil: number;
}

/**
 * A tap counts for the button that stood there, not for one that has just come under the finger: one
 * of the next page or of a question, or the same one with another meaning. So who taps a row twice
 * doesn't open the garage behind it.
 */
export function guardTaps(): void {
  watchFingers();
  watchKeys();
}

function watchFingers(): void {
  /** Those of the last moment. */
  let taps: readonly Tap[] = [];
  let current: Tap | undefined;
  /** What is touched too soon. */
  let refused: { el: Element; value?: string } | undefined;

  listen("pointerdown", (event) => {
    const el = event.target as Element;
    taps = taps.filter(({ holdsUntil }) => event.timeStamp < holdsUntil);
    if (taps.every(({ scene }) => isMeant(scene, el, event))) {
      refused = undefined;
      current = begin(event.timeStamp);
      taps = [...taps, current];
    } else {
      refused = { el, value: (el as HTMLInputElement).value };
      current = undefined;
      event.stopImmediatePropagation();
    }
  });
  listen("pointerup", () => {
    // Not the event's own time: a busy phone is late to show what a tap brings.
    const now = performance.now();
    if (current) {
      current.endedAt = now;
      current.holdsUntil = now + reactionTime;
    } else if (refused) {
      console.log("tap --> too soon");
      for (const tap of taps) {
        tap.holdsUntil = Math.min(now + reactionTime, tap.endedAt + longestHaste);
      }
    }
  });
  listen("pointercancel", () => {
    // It was no tap: the page is scrolled.
    refused = undefined;
    taps = taps.filter((tap) => tap !== current);
  });

  listen("mousedown", (event) => refused && refuse(event));
  listen("touchstart", (event) => refused && event.stopImmediatePropagation());
  listen("click", (event) => {
    // Keys and screen readers click without a finger.
    if (event.detail === 0) return;
    if (refused || (current && !isStill(current.scene, event))) refuse(event);
    refused = undefined;
    current = undefined;
  });
  // A slider follows the finger all the same.
  const keepValue = (event: Event) => {
    if (event.target !== refused?.el || !refused.el.matches("[type='range']")) return;
    (refused.el as HTMLInputElement).value = refused.value ?? "";
    refuse(event);
  };
  listen("input", keepValue);
  listen("change", keepValue);
}

/** A key has no place, but one that is held or pressed twice may find another button, too. */
function watchKeys(): void {
  let last: Tap | undefined;

  listen("keydown", (event) => {
    const button = document.activeElement && findButton(document.activeElement);
    if (!["Enter", " "].includes(event.key) || !button || isField(button)) {
      // Whoever goes elsewhere in between means what he finds there.
      last = undefined;
      return;
    }
    const isAgain = last && (event.repeat || event.timeStamp < last.holdsUntil);
    if (last && isAgain && !stoodThere(last.scene, button)) refuse(event);
    else if (!event.repeat) last = begin(event.timeStamp);
  });
}

function listen<Name extends keyof WindowEventMap>(
  name: Name,
  listener: (event: WindowEventMap[Name]) => void,
): void {
  // Scrolling mustn't wait for the answer.
  window.addEventListener(name, listener, { capture: true, passive: name === "touchstart" });
}

function refuse(event: Event): void {
  event.preventDefault();
  event.stopImmediatePropagation();
}

function begin(now: number): Tap {
  return { scene: lookAround(), endedAt: now, holdsUntil: now + reactionTime };
}

/** Whether a finger means what it touches. What is no button takes only swipes. */
function isMeant(scene: TapScene, el: Element, finger: MouseEvent): boolean {
  const button = findButton(el);
  if (!button) return scene.address === location.hash;
  return isField(button) || button.matches(harmless) || stoodThere(scene, button, finger);
}

/** A popup may have opened while the finger was down. A switch has moved by now. */
const isStill = (scene: TapScene, event: MouseEvent) =>
  event.target instanceof HTMLInputElement || isMeant(scene, event.target as Element, event);
