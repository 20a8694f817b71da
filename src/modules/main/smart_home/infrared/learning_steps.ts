/*
 * Shows the instructions for teaching one command a step at a time, and exchanges data with the
 * extender around the last step. Next walks through the steps, but the last one appears only after
 * prepareToLearn was accepted. There, Finish reads back what was learned and keeps it on the
 * device, while Retry prepares the extender again. All of this hangs on #current, which #show
 * changes and draws.
 */
import { html, nothing } from "lit-html";
import { button, fitted, icon, renewed } from "@/common/templates";
import { texts } from "@/i18n/manager";
import { showMessage } from "@/lib/messages";
import { fromHere } from "@/lib/screen_router";
import { isAccepted } from "@/services/requests/sync";
import { isUntold, keepLearned, prepareToLearn, readLearned } from "./exchange";
import { ExtenderScreen } from "./extender_screen";
import { getSteps, learningTitle } from "./learning";

/** Leads through teaching the extender one command of the air conditioner's remote control. */
export default class LearningSteps extends ExtenderScreen {
  readonly #steps = getSteps(this.params);
  #current = 0;

  get #isLast(): boolean {
    return this.#current === this.#steps.length - 1;
  }

  override template() {
    const current = this.#current;
    const previous = this.#steps[current - 1];
    return html`<div class="control">
      <div class="guide" aria-live="polite">
        ${previous ? html`<p class="is-done">${icon("icon-ic_check_active")}${renewed(previous)}</p>` : nothing}
        <p class="card"><span class="guide-number">${renewed(current + 1)}</span>${fitted(this.#steps[current])}</p>
      </div>
      <div class="btn-container-bottom">${this.#buttons()}</div>
    </div>`;
  }

  #buttons() {
    if (!this.#isLast) return button(texts.ftr.next, { onTap: () => this.#goOn() });
    return [
      button(texts.popupRetry, { kind: "secondary", onTap: () => void this.#prepare() }),
      button(texts.rules.newRule.finish, { onTap: () => void this.#finish() }),
    ];
  }

  /** Shows the next step. For the last one the extender has to be made ready to learn. */
  #goOn(): void {
    // With four steps, a tap at index 2 starts the preparation, and index 3 follows once the
    // outcome is accepted. Until then the screen stays where it is.
    if (this.#current === this.#steps.length - 2) void this.#prepare();
    else this.#show(this.#current + 1);
  }

  #show(step: number): void {
    this.#current = step;
    this.render();
    // On a small phone it may be below the edge, and for the last step there are only seconds.
    this.find(".card")?.scrollIntoView();
  }

  async #prepare(): Promise<void> {
    const { storage = "" } = this.params;
    const outcome = await prepareToLearn(this.findDevice(), storage, this.removal);
    // The screen may have gone during the wait, and then there is nothing left to draw or to tell.
    if (!outcome || this.isRemoved) return;
    if (isAccepted(outcome)) this.#show(this.#steps.length - 1);
    else if (isUntold(outcome)) this.#tellOfFailure();
  }

  async #finish(): Promise<void> {
    // Called before the wait, so goBack stems from the moment of the tap and not from when the
    // answer comes.
    const { goBack } = fromHere();
    const outcome = await readLearned(this.findDevice, this.removal);
    if (outcome.kind === "done") {
      goBack();
      keepLearned(this.findDevice(), outcome.found);
    } else if (isUntold(outcome)) this.#tellOfFailure();
  }

  #tellOfFailure(): void {
    showMessage({
      title: learningTitle(this.params),
      message: texts.thermostatZXT120IRCodeLearningPopupFailure,
      button: texts.popupClose,
    });
  }
}
