import { html, nothing, svg } from "lit-html";
import { texts } from "@/i18n/manager";
import { type Content, icon } from "./templates";

interface SetPointOptions {
  /** The lowest and the highest temperature that can be set. */
  range: readonly [number, number];
  /** The part of the ring that is filled, from one temperature to another. */
  filled?: readonly [number, number];
  /** The temperature in the room. */
  current?: number;
  /** Shown within the ring. */
  content: Content;
  /** Changes the temperature by one step. Without this function the buttons are disabled. */
  step?: (by: 1 | -1) => void;
}

const holdDelay = 400;
const repeatTime = 100;

/** The ring of a thermostat, with a button for each direction. */
export function setPoint({ step, content, ...ring }: SetPointOptions): Content {
  return html`<div class="set-point">
    ${stepButton("chevron-down", texts.down, -1, step)}
    <div class="set-point-ring">
      ${drawRing(ring)}
      <div class="set-point-value" role="status">${content}</div>
    </div>
    ${stepButton("chevron-up", texts.up, 1, step)}
  </div>`;
}

/** The angle that the ring covers, in degrees. It is open at the bottom. */
const ringAngle = 270;

function drawRing({ range: [min, max], filled, current }: Omit<SetPointOptions, "content">) {
  const place = (degrees: number) =>
    (Math.min(Math.max(degrees, min), max) - min) * (ringAngle / (max - min));
  const part = (name: string, from: number, to: number) =>
    svg`<circle class=${name} cx="50" cy="50" r="45" pathLength="360"
      stroke-dasharray="${to - from} 360" stroke-dashoffset=${-from} />`;
  const now = current === undefined ? undefined : Math.min(place(current), ringAngle - 2);
  return html`<svg viewBox="0 0 100 100" aria-hidden="true">
    <g transform="rotate(135 50 50)">
      ${part("is-track", 0, ringAngle)}
      ${filled ? part("is-filled", place(filled[0]), place(filled[1])) : nothing}
      ${now === undefined ? nothing : part("is-now", now, now + 2)}
    </g>
  </svg>`;
}

/** Whether the last press was a hold. Lifting the finger takes no further step then. */
let wasHeld = false;

/**
 * A button that repeats its step for as long as it is held. A tap counts when the finger is lifted,
 * since until then it may scroll the page. Once the steps repeat, a finger that slips doesn't scroll.
 */
function stepButton(
  name: "chevron-up" | "chevron-down",
  label: string,
  by: 1 | -1,
  step: SetPointOptions["step"],
): Content {
  const hold = ({ currentTarget }: Event) => {
    const button = currentTarget as HTMLButtonElement;
    const repeat = () => {
      if (!button.isConnected || button.disabled) return;
      wasHeld = true;
      step?.(by);
      timer = setTimeout(repeat, repeatTime);
    };
    wasHeld = false;
    let timer = setTimeout(repeat, holdDelay);
    for (const type of ["pointerup", "pointercancel"]) {
      window.addEventListener(type, () => clearTimeout(timer), { once: true });
    }
  };
  return html`<button
    type="button"
    class="icon-button step-button"
    aria-label=${label}
    ?disabled=${!step}
    @pointerdown=${hold}
    @touchmove=${(event: TouchEvent) => wasHeld && event.preventDefault()}
    @click=${({ detail }: MouseEvent) => (detail === 0 || !wasHeld) && step?.(by)}
  >${icon(name)}</button>`;
}
