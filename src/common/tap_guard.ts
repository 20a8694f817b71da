import { PubSubService } from "@/base/bus";
import { findButton, isField, lookAround, stoodThere, type TapScene } from "./tap_scene";

/**
 * Milliseconds that a user needs to react. An earlier tap can't be meant for what has just
 * appeared.
 */
const reactionTime = 500;
/**
 * The longest time in which taps are ignored, in milliseconds. A user who goes on tapping for
 * longer has seen what there is now.
 */
const longestRefusal = 1000;

/** These always take a tap: a wrong digit is easy to see, and a handle has to be dragged. */
const harmless = ".pin-pad :not(.js-cancel), .row-drag";

interface Tap {
  /** The buttons that were there when the tap began. */
  scene: TapScene;
  endedAt: number;
  /** Until this time, only buttons that were there before take another tap. */
  holdsUntil: number;
}

/**
 * Ignores taps on buttons that have just appeared under the finger. Such a button may belong to the
 * next page or to a popup, or may be the same one with another meaning. Otherwise a double tap on a
 * row could open the garage on the next page.
 */
export function guardTaps(): void {
  watchFingers();
  watchKeys();
}

function watchFingers(): void {
  /** The taps of the last moment. */
  let taps: readonly Tap[] = [];
  let current: Tap | undefined;
  /** The element that was touched too soon, and its value at that time. */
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
  // The user may be about to tap the message's button, and would hit what lies below it.
  PubSubService.subscribe("popupWithdrawn", () => {
    const now = performance.now();
    // Further taps don't prolong this: the button below may be "Disarm".
    taps = [...taps, { ...begin(now), endedAt: now + reactionTime - longestRefusal }];
  });
  listen("pointerup", () => {
    // Takes the present time, not the event's, since a busy phone is late to show what a tap does.
    const now = performance.now();
    if (current) {
      current.endedAt = now;
      current.holdsUntil = now + reactionTime;
    } else if (refused) {
      console.log("tap --> too soon");
      for (const tap of taps) {
        tap.holdsUntil = Math.min(now + reactionTime, tap.endedAt + longestRefusal);
      }
    }
  });
  listen("pointercancel", () => {
    // It was no tap: the user scrolls the page.
    refused = undefined;
    taps = taps.filter((tap) => tap !== current);
  });

  listen("mousedown", (event) => refused && refuse(event));
  listen("touchstart", (event) => refused && event.stopImmediatePropagation());
  listen("click", (event) => {
    // Keys and screen readers click without a finger.
    if (event.detail === 0) return;
    const isHasty = refused || (current && !isStill(current.scene, event));
    if (isHasty && !isWithoutPlace(event)) refuse(event);
    refused = undefined;
    current = undefined;
  });
  // A slider moves although its touch was ignored, so it gets its old value back.
  const keepValue = (event: Event) => {
    if (event.target !== refused?.el || !refused.el.matches("[type='range']")) return;
    (refused.el as HTMLInputElement).value = refused.value ?? "";
    refuse(event);
  };
  listen("input", keepValue);
  listen("change", keepValue);
  // A finger that holds a link or a button mustn't open the browser's menu.
  listen("contextmenu", (event) => {
    const isHeld = event.pointerType === "touch" && (event.target as Element).closest("a, button");
    if (isHeld) event.preventDefault();
  });
}

/** Does the same for keys. A key that is held or pressed twice may reach another button, too. */
function watchKeys(): void {
  let last: Tap | undefined;
  PubSubService.subscribe("popupWithdrawn", () => {
    last = begin(performance.now());
  });

  listen("keydown", (event) => {
    const button = document.activeElement && findButton(document.activeElement);
    if (!["Enter", " "].includes(event.key) || !button || isField(button)) {
      // The user has gone on to something else, so the next key press counts.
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
  // Passive listeners don't delay scrolling.
  window.addEventListener(name, listener, { capture: true, passive: name === "touchstart" });
}

function refuse(event: Event): void {
  event.preventDefault();
  event.stopImmediatePropagation();
}

function begin(now: number): Tap {
  return { scene: lookAround(), endedAt: now, holdsUntil: now + reactionTime };
}

/**
 * Whether a click comes from a browser extension that lets users choose a button by keyboard. A
 * finger or a mouse in the corner of the page makes trusted events.
 */
const isWithoutPlace = ({ isTrusted, clientX, clientY }: MouseEvent) =>
  !isTrusted && clientX === 0 && clientY === 0;

/**
 * Whether a touch is meant for the element under the finger. Outside of buttons there are only
 * swipes, which count as long as the page is the same.
 */
function isMeant(scene: TapScene, el: Element, finger: MouseEvent): boolean {
  const button = findButton(el);
  if (!button) return scene.address === location.hash;
  return isField(button) || button.matches(harmless) || stoodThere(scene, button, finger);
}

/**
 * Whether a tap is still meant for its target when the finger goes up, since a popup may have
 * opened meanwhile. Inputs aren't checked again: a switch has changed its state by now.
 */
const isStill = (scene: TapScene, event: MouseEvent) =>
  event.target instanceof HTMLInputElement || isMeant(scene, event.target as Element, event);
