/*
 * Lets the user set the colour and brightness that a rule gives a bulb. The view works on its own
 * copy, #chosen, which starts from the draft in stepNotes and is written back only on accepting,
 * so cancelling leaves the draft as it was. Both ways out go back one screen.
 */
import { html } from "lit-html";
import { PubSubService } from "@/base/bus";
import type { Markup } from "@/base/view";
import { bulbColours } from "@/common/bulb_colours";
import { levelSlider } from "@/common/level_slider";
import { coldWhite } from "@/common/swatch";
import { acceptButtons } from "@/common/templates";
import { getText, texts } from "@/i18n/manager";
import { RuleStep, type StepOptions } from "@/modules/main/rules/rule_step";
import { type BulbDraft, stepNotes } from "@/modules/main/rules/step_notes";

/** The colour and the brightness that a rule gives a bulb. */
export default class BulbColours extends RuleStep {
  /**
   * Must stand before #chosen, whose initial values are read from it.
   */
  readonly #noted = stepNotes.get(this.rule)?.bulb;
  #chosen: Pick<BulbDraft, "color" | "level"> = {
    color: this.#noted?.draft.color ?? coldWhite,
    level: this.#noted?.draft.level ?? 0,
  };

  constructor(options: StepOptions) {
    super(options);
    // Without the screen that asks for them there is nothing to choose colours for.
    if (!this.#noted) this.#goBack();
  }

  override template(): Markup {
    const { color, level } = this.#chosen;
    return html`<div class="stack">
      ${bulbColours(color, (changed) => this.#change({ color: changed }))}
      ${levelSlider(texts.brightness, level, (changed) => this.#change({ level: changed }))}
      ${acceptButtons(getText("globalBtnAccept"), {
        cancel: () => this.#goBack(),
        accept: () => this.#accept(),
      })}
    </div>`;
  }

  #change(changes: Partial<BulbDraft>): void {
    // Merges into a new object, so a change of colour keeps the level and the other way round.
    this.#chosen = { ...this.#chosen, ...changes };
    this.render();
  }

  #accept(): void {
    const { level } = this.#chosen;
    if (this.#noted) {
      // The draft's other fields survive, while colour and level are overwritten. Whether the bulb
      // is on follows from the level: 0 turns it off, 1 or more turns it on.
      const draft = { ...this.#noted.draft, ...this.#chosen, isOn: level > 0 };
      stepNotes.set(this.rule, { bulb: { ...this.#noted, draft } });
    }
    // Comes after the note is stored, so that the screen returned to can find the new draft.
    this.#goBack();
  }

  #goBack(): void {
    PubSubService.publish("routeBack");
  }
}
