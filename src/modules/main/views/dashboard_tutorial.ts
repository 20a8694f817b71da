/*
 * Explains the home screen by dimming parts of the real page and setting hints beside the others.
 * The steps are plain data: each names the parts that stay lit and the hints with the elements
 * they belong to. Every render first draws the hints and buttons of the current step; onRender
 * then dims the page and measures where each hint has to stand. As the dimming lies on elements
 * outside this popup, it has to be taken off again when the popup goes.
 */
import { html, nothing } from "lit-html";
import { button } from "@/common/templates";
import { Popup, type PopupViewOptions } from "@/common/views/popup";
import { getText, type texts } from "@/i18n/manager";
import { markup } from "@/i18n/markup";

interface TutorialOptions extends PopupViewOptions {
  /** Introduces a new repeater instead of the home screen. */
  isRepeater?: boolean;
}

interface Hint {
  text: keyof typeof texts.dashboardTutorial;
  /** The part of the page that it explains. */
  at: string;
  /**
   * Left out for a hint that stands below its part.
   */
  isAbove?: true;
}

interface Step {
  /** The other parts are dimmed. */
  lit: readonly string[];
  hints: readonly Hint[];
}

/**
 * Everything that can be dimmed. A step's lit entries are compared with these as strings, so they
 * must be spelled the same: "ul.repeaters" would not keep ".repeaters" lit.
 */
const parts = [
  "#main-header",
  ".repeaters",
  ".arm-figure",
  ".arm-word",
  ".temperature",
  ".arm-controls",
  "#main-footer",
];

const steps: readonly Step[] = [
  {
    lit: [".arm-figure", ".arm-word", ".arm-controls"],
    hints: [
      { text: "armingModeStatus", at: ".arm-word", isAbove: true },
      { text: "armDisarmTap", at: ".arm-controls", isAbove: true },
    ],
  },
  {
    lit: ["#main-header"],
    hints: [
      { text: "currentPlace", at: "#main-header .header-title" },
      { text: "viewNotifications", at: "#main-header .icon-button:last-child" },
    ],
  },
  {
    lit: [".temperature", "#main-footer"],
    hints: [
      { text: "temperatureDevice", at: ".temperature", isAbove: true },
      { text: "createShortcuts", at: "#main-footer [href='#favorites']", isAbove: true },
    ],
  },
];

/**
 * With a single step the first is also the last, so this tutorial has no skip button.
 */
const repeaterSteps: readonly Step[] = [
  { lit: [".repeaters"], hints: [{ text: "yourRepeater", at: ".repeaters > li" }] },
];

/** Explains the home screen in place. */
export default class DashboardTutorial extends Popup<TutorialOptions> {
  readonly #steps = this.options.isRepeater ? repeaterSteps : steps;
  #step = 0;

  constructor(options: TutorialOptions) {
    super(options);
    // The hints are placed by pixels measured in the window, which a new size makes wrong. The
    // signal ties the listener to the life of this view, as the window outlives it.
    window.addEventListener("resize", () => this.render(), { signal: this.removal });
  }

  get #hints(): readonly Hint[] {
    return this.#steps[this.#step]?.hints ?? [];
  }

  override template() {
    // Of the three home screen steps, numbers 0 and 1 offer "skip" and "next"; number 2 has only
    // "gotIt".
    const isLast = this.#step === this.#steps.length - 1;
    return html`<div
      class="tutorial"
      role="dialog"
      aria-modal="true"
      aria-label=${getText(["dashboardTutorial", "menuTitle"])}
      tabindex="-1"
    >
      <div aria-live="polite">
        ${this.#hints.map(
          ({ text, isAbove }) => html`<p class="hint ${isAbove ? "is-above" : ""}">
            ${markup(["dashboardTutorial", text])}
          </p>`,
        )}
      </div>
      <div class="tutorial-buttons">
        ${
          isLast
            ? nothing
            : button(getText(["dashboardTutorial", "skip"]), {
                kind: "secondary",
                icon: "close",
                onTap: () => this.#close(),
              })
        }
        ${button(getText(["dashboardTutorial", isLast ? "gotIt" : "next"]), {
          onTap: () => (isLast ? this.#close() : this.#next()),
        })}
      </div>
    </div>`;
  }

  override onRender(): void {
    // Comes first, or parts dimmed in the last step would stay so: the header is dimmed in the
    // first step and lit in the second.
    restore();
    const lit = this.#steps[this.#step]?.lit;
    for (const part of parts) {
      if (!lit?.includes(part)) document.querySelector(part)?.toggleAttribute("data-dimmed", true);
    }
    // Hint and paragraph are matched by index, which holds because the template draws the same
    // list in the same order.
    this.#hints.forEach((hint, index) => {
      const el = this.el.querySelectorAll<HTMLElement>(".hint")[index];
      if (el) place(el, hint);
    });
  }

  override onRemove(): void {
    restore();
  }

  #next(): void {
    // Has no upper limit of its own; the button calls it only while a further step exists.
    this.#step += 1;
    this.render();
  }

  #close(): void {
    // Skipping and finishing both end here, so either way the tutorial is reported as no longer
    // shown.
    this.triggerMethod("popup:unsetDashboardTutorialShown");
    this.triggerMethod("popup:closeHelper");
    this.triggerMethod("popup:cancel", this);
  }
}

function restore(): void {
  for (const part of document.querySelectorAll("[data-dimmed]")) {
    part.removeAttribute("data-dimmed");
  }
}

/** Beside what it explains, as far as that is on the page. */
function place(el: HTMLElement, { at, isAbove }: Hint): void {
  const target = document.querySelector(at)?.getBoundingClientRect();
  // Set both ways, since lit may reuse the paragraph of an earlier step that was hidden. A target
  // can be missing: without repeaters, for one, there is no strip on the page.
  el.hidden = !target;
  if (!target) return;
  // A hint above is measured from the bottom of the window: at a height of 800 and a target top of
  // 600 the edge is 200px. One below simply takes the target's bottom, counted from the top.
  const edge = isAbove ? innerHeight - target.top : target.bottom;
  el.style.setProperty("--edge", `${Math.round(edge)}px`);
  el.style.setProperty("--middle", `${Math.round(target.left + target.width / 2)}px`);
}
