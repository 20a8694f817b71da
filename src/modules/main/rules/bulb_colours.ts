/*
 * Edits the colour and brightness from a bulb's draft without touching the draft itself. Changes
 * go into a separate choice that is redrawn at once; accepting merges it into a new note for the
 * rule, while cancelling leaves the note alone. Both then go back. The note has to exist
 * beforehand, and the address of this screen sees to that.
 */
import { html } from "lit-html";
import { isEqual } from "underscore";
import { PubSubService } from "@/base/bus";
import type { Markup } from "@/base/view";
import { bulbColours } from "@/common/bulb_colours";
import { levelSlider } from "@/common/level_slider";
import { coldWhite } from "@/common/swatch";
import { acceptButtons } from "@/common/templates";
import { getText, texts } from "@/i18n/manager";
import { RuleStep, type StepOptions } from "./rule_step";
import { type BulbDraft, type BulbNote, notedStay, stepNotes } from "./step_notes";

interface Options extends StepOptions {
  /** The bulb, and what has been chosen for it so far. */
  bulb: BulbNote;
}

/** Lets the user choose the colour and the brightness of a bulb. */
export default class BulbColours extends RuleStep<Options> {
  readonly #bulb: BulbNote;
  /**
   * Replaced as a whole on each change, so the draft in the note stays intact until the user
   * accepts.
   */
  #chosen: Pick<BulbDraft, "color" | "level">;

  constructor(options: Options) {
    super(options);
    this.#bulb = options.bulb;
    // A draft without a colour starts at cold white, and accepting stores that colour even if the
    // user never touched it.
    const { color = coldWhite, level } = this.#bulb.draft;
    this.#chosen = { color, level };
  }

  override onShow(): void {
    super.onShow();
    notedStay.heldBy(this);
  }

  protected override isFormEdited(): boolean {
    // Compares the noted draft with its earlier state. A choice not yet accepted on this screen
    // has no influence on the result.
    return !isEqual(this.#bulb.draft, this.#bulb.before);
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
    this.#chosen = { ...this.#chosen, ...changes };
    this.render();
  }

  #accept(): void {
    // The choice is spread after the draft and so wins over it. The switch state follows from the
    // brightness: level 0 turns the bulb off, level 1 or more turns it on.
    const draft = { ...this.#bulb.draft, ...this.#chosen, isOn: this.#chosen.level > 0 };
    // The rest of the note, including the state from before, is carried over, so later comparisons
    // still have their starting point.
    stepNotes.set(this.rule, { bulb: { ...this.#bulb, draft } });
    this.#goBack();
  }

  protected override pending() {
    return this.#chosen;
  }

  #goBack(): void {
    PubSubService.publish("routeBack");
  }
}
