import { html, nothing } from "lit-html";
import { Popup, type PopupViewOptions } from "@/common/popups/popup";
import { button } from "@/common/templates";
import { classes } from "@/common/templates/content";
import { getText, type texts } from "@/i18n/manager";
import { markup } from "@/i18n/markup";

interface TutorialOptions extends PopupViewOptions {
  /** Introduces a new repeater instead of the home screen. */
  isRepeater?: boolean;
}

interface Hint {
  text: keyof typeof texts.dashboardTutorial;
  /** The part of the page that the hint explains. */
  at: string;
  isAbove?: true;
}

interface Step {
  /** The parts of the page that stay bright. The others are dimmed. */
  lit: readonly string[];
  hints: readonly Hint[];
}

const parts = [
  "#main-header",
  ".repeaters",
  ".arm-figure",
  ".arm-word",
  ".temperature",
  ".arm-controls",
  "#main-footer",
];

/** The distance in pixels from a hint to what it explains, and from a hint to anything else. */
const arrow = 10;
const gap = 8;

const steps: readonly Step[] = [
  {
    lit: [".arm-figure", ".arm-word", ".arm-controls"],
    hints: [
      { text: "armingModeStatus", at: ".arm-figure", isAbove: true },
      { text: "armDisarmTap", at: ".arm-controls", isAbove: true },
    ],
  },
  {
    lit: ["#main-header"],
    hints: [
      { text: "currentPlace", at: "#main-header .header-title > span" },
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

const repeaterSteps: readonly Step[] = [
  { lit: [".repeaters"], hints: [{ text: "yourRepeater", at: ".repeaters > li" }] },
];

/** Explains the home screen with hints beside its parts. */
export default class DashboardTutorial extends Popup<TutorialOptions> {
  readonly #steps = this.options.isRepeater ? repeaterSteps : steps;
  #step = 0;

  constructor(options: TutorialOptions) {
    super(options);
    window.addEventListener("resize", () => this.render(), { signal: this.removal });
  }

  get #hints(): readonly Hint[] {
    return this.#steps[this.#step]?.hints ?? [];
  }

  override template() {
    const isLast = this.#step === this.#steps.length - 1;
    const isFooterLit = this.#steps[this.#step]?.lit.includes("#main-footer");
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
      <div class=${classes("tutorial-buttons", { "is-above-footer": isFooterLit })}>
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
    restore();
    const lit = this.#steps[this.#step]?.lit;
    for (const part of parts) {
      if (!lit?.includes(part)) document.querySelector(part)?.toggleAttribute("data-dimmed", true);
    }
    const taken = Array.from(this.el.querySelectorAll(".tutorial-buttons > *"), measure);
    this.el.querySelectorAll<HTMLElement>(".hint").forEach((el, index) => {
      const hint = this.#hints[index];
      if (hint) place(el, hint, taken);
      taken.push(measure(el));
    });
  }

  override onRemove(): void {
    restore();
  }

  /** The button that skips the tutorial, or in its last step ends it. */
  override wayOut(): HTMLElement | null {
    return this.find(".tutorial-buttons > .button");
  }

  #next(): void {
    this.#step += 1;
    this.render();
  }

  #close(): void {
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

const measure = (el: Element) => el.getBoundingClientRect();

/**
 * Places a hint above or below what it explains, and hides it if that isn't on the page. If there
 * is something in the way, the hint is placed further off and gets a longer arrow.
 */
function place(el: HTMLElement, { at, isAbove }: Hint, taken: readonly DOMRect[]): void {
  const target = document.querySelector(at)?.getBoundingClientRect();
  el.hidden = !target;
  if (!target) return;
  const edge = isAbove ? innerHeight - target.top : target.bottom;
  const set = (name: string, length: number) =>
    el.style.setProperty(name, `${Math.round(length)}px`);
  set("--edge", edge);
  set("--middle", target.left + target.width / 2);
  set("--width", measure(el).width);
  set("--arrow", arrow);
  for (const other of taken) {
    const { left, right, top, bottom } = measure(el);
    const isFree =
      right <= other.left || left >= other.right || bottom <= other.top || top >= other.bottom;
    if (isFree) continue;
    set("--arrow", gap + (isAbove ? target.top - other.top : other.bottom - target.bottom));
  }
}
