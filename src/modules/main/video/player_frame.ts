import { html, nothing } from "lit-html";
import type { Markup, View } from "@/base/view";
import { type Content, classes, spinner } from "@/common/templates";
import { getText } from "@/i18n/manager";
import { lockOrientation, unlockOrientation } from "@/platform/screen";
import { appState } from "@/services/navigation/app_state";
import { blockingLayerPopupManager } from "@/services/popups/blocking_layer_popup_manager";

interface Contents {
  /** An image of the class "player-picture"; nothing before the first one. */
  picture: Content;
  /** Width divided by height. The picture is shown as large as possible. */
  ratio: number;
  isLoading: boolean;
  /**
   * The picture is the last of a live view that has ended. The bars stay then: the picture alone
   * could be taken for the present one.
   */
  isPast?: boolean;
  top: Content;
  bottom: Content;
}

/**
 * A player's picture with bars above and below. On a phone held sideways the picture fills the
 * screen, and the bars over it disappear after a while.
 */
export class PlayerFrame {
  readonly #screen: View;
  readonly #barTime: number;
  readonly #landscape = matchMedia("(orientation: landscape)");
  #isBare = false;
  #cancelHiding = () => {};

  /** The bars stay for `barTime` milliseconds. */
  constructor(screen: View, barTime: number) {
    this.#screen = screen;
    this.#barTime = barTime;
    this.#landscape.addEventListener("change", () => this.keepBars(), { signal: screen.removal });
    screen.listenTo(blockingLayerPopupManager, "askPincodePopUp", () => this.#allowTurning(false));
    screen.listenTo(blockingLayerPopupManager, "pincodePopupClose", () => this.#allowTurning(true));
    screen.listenTo(appState, "phone:offline", () => this.#allowTurning(false));
    screen.listenTo(appState, "phone:online", () => this.#allowTurning(true));
  }

  draw({ picture, ratio, isLoading, isPast, top, bottom }: Contents): Markup {
    return html`<div class=${classes("player", { "is-bare": this.#isBare && !isPast })}>
      <div class=${classes("player-stage", { "is-past": isPast })} .style=${`--ratio: ${ratio}`} @click=${() => this.#toggleBars()}>
        ${picture}${isLoading ? spinner(getText("loading")) : nothing}
      </div>
      <div class="player-bar is-top">${top}</div>
      <div class="player-bar is-bottom" @click=${() => this.keepBars()}>${bottom}</div>
    </div>`;
  }

  /** Shows the bars. Where they cover a picture, they disappear after a while. */
  keepBars(): void {
    this.#cancelHiding();
    this.#show(false);
    if (!this.#canBeBare()) return;
    this.#cancelHiding = this.#screen.after(this.#barTime, () => this.#show(true));
  }

  #toggleBars(): void {
    if (this.#isBare || !this.#canBeBare()) this.keepBars();
    else {
      this.#cancelHiding();
      this.#show(true);
    }
  }

  #canBeBare = () => this.#landscape.matches && this.#screen.find(".player-picture") !== null;

  #show(isBare: boolean): void {
    if (this.#isBare === isBare) return;
    this.#isBare = isBare;
    this.#screen.render();
  }

  /**
   * Lets the screen turn with the phone, or keeps an iPhone's upright, as the PIN prompt and the
   * notice of a lost connection need it.
   */
  #allowTurning(isFree: boolean): void {
    void (isFree ? unlockOrientation() : lockOrientation("portrait"));
    this.#screen.el.closest(".page-wrapper")?.classList.toggle("full-player", isFree);
  }
}
