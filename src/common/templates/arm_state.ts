import { html, nothing, svg, type TemplateResult } from "lit-html";
import { repeat } from "lit-html/directives/repeat.js";
import { type IconName, icon } from "@/common/icons";
import { type Content, classes, type Tappable } from "./content";
import { spinner } from "./feedback";
import { fitTo, fitted, fittedAlike, renewed } from "./fitted";

export type ArmFigure = "disarmed" | "away" | "day" | "night" | "arming" | "alarm" | "offline";

export interface ArmStateOptions {
  state: ArmFigure;
  /** The state in words. */
  word: Content;
  /** More about the state, such as the device and the time of an alarm, or a temperature. */
  detail?: Content;
  /**
   * The hub can't be reached. `word` has to say so, and the colour isn't that of an armed house.
   */
  isHubLost?: boolean;
  /** Replaces the state's own icon, such as for the kind of an alarm. */
  icon?: IconName;
  /** Seconds until the house is armed, in place of the icon. */
  countdown?: { left: number; total: number; unit: Content };
}

const ring = svg`<circle class="arm-shape" cx="120" cy="120" r="100" pathLength="620" />`;
const disc = svg`<circle class="arm-halo" cx="120" cy="120" r="120" />${ring}`;
const octagon = (className: string, radius: number) => {
  const points = Array.from({ length: 8 }, (_, corner) => {
    const angle = ((corner + 0.5) * Math.PI) / 4;
    return `${120 + radius * Math.cos(angle)},${120 + radius * Math.sin(angle)}`;
  });
  return svg`<polygon class=${className} points=${points.join(" ")} />`;
};

const figures: Record<ArmFigure, { icon: IconName; shape: Content }> = {
  disarmed: { icon: "icon-ic_disarm", shape: ring },
  away: { icon: "icon-ic_armaway", shape: disc },
  day: { icon: "icon-ic_dayarm", shape: disc },
  night: { icon: "icon-ic_nightarm", shape: disc },
  arming: { icon: "icon-ic_armaway", shape: ring },
  alarm: {
    icon: "icon-intrusion_alert",
    shape: [octagon("arm-halo", 112), octagon("arm-shape", 94)],
  },
  offline: { icon: "offline", shape: ring },
};

/** The state of the house, to be read across a room by its colour, its shape and its word. */
export function armState(options: ArmStateOptions): TemplateResult {
  const { state, countdown } = options;
  const figure = figures[state];
  return html`<div class=${classes(`arm-state is-${state}`, { "is-hub-lost": options.isHubLost })}>
    <div class="arm-figure">
      <svg viewBox="0 0 240 240" aria-hidden="true">
        ${figure.shape}${countdown ? progress(countdown.left / countdown.total) : nothing}
      </svg>
      ${
        countdown
          ? html`<div class="arm-count" role="timer">${renewed(countdown.left)}<small>${countdown.unit}</small></div>`
          : icon(options.icon ?? figure.icon)
      }
    </div>
    <div role=${state === "alarm" ? "alert" : "status"}>
      <h2 class="arm-word">${fitted(options.word)}</h2>
      ${options.detail ? html`<div class="muted">${renewed(options.detail)}</div>` : nothing}
    </div>
  </div>`;
}

function progress(part: number) {
  return svg`<circle
    class="arm-progress"
    cx="120"
    cy="120"
    r="100"
    pathLength="1"
    stroke-dasharray="1"
    stroke-dashoffset=${1 - part}
  />`;
}

export interface ArmControl extends Tappable {
  label: Content;
  icon: IconName;
  main?: boolean;
  /** The button stays on the left, even if it is the only one. */
  aside?: boolean;
  /** Shows a spinner, since the button was tapped. */
  busy?: boolean;
  /** The button takes no taps for now. */
  blocked?: boolean;
  /** The button was in the middle before, so it takes taps there at once. */
  stood?: boolean;
}

/**
 * Up to three buttons, the main one in the middle. Each action has an element of its own, so that a
 * tap that began on one button can't count for its successor. With `isReplacing`, new buttons also
 * take no taps for a moment, since a tap may be meant for the old ones.
 */
export function armControls(controls: readonly ArmControl[], isReplacing = false): TemplateResult {
  const buttons = repeat(
    controls,
    (control) => control.icon,
    (control) => html`<button
      type="button"
      class=${classes(`arm-control ${control.class ?? ""}`.trim(), {
        "is-main": control.main,
        "is-aside": control.aside,
        "has-stood": control.stood,
      })}
      aria-busy=${control.busy ? "true" : nothing}
      ?disabled=${control.blocked}
      @click=${control.onTap}
    ><span class="arm-control-mark">${control.busy ? spinner() : icon(control.icon)}</span>${fittedAlike(control.label)}</button>`,
  );
  return html`<div
    class=${classes("arm-controls", { "is-replacing": isReplacing })}
    .style=${fitTo(...controls.map((control) => control.label))}
  >
    ${buttons}
  </div>`;
}
