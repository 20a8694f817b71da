import { onSwipe } from "@/lib/swipe";
import { pincodeService } from "@/services/session/pincode_service";

const openClass = "menu-animated-in";

/** Opens and closes the side menu, by button, swipe or key. */
export class AsideMenu {
  readonly #frame: HTMLElement;
  #swipes: AbortController | undefined;

  constructor(frame: HTMLElement, ended: AbortSignal) {
    this.#frame = frame;
    ended.addEventListener("abort", () => this.disableSwipes());
    document.addEventListener(
      "keydown",
      ({ key }) => {
        if (key === "Escape") this.close();
      },
      { signal: ended },
    );
  }

  get isOpen(): boolean {
    return this.#frame.classList.contains(openClass);
  }

  open(): void {
    if (this.isOpen || pincodeService.pincodePopupIsBeingShown()) return;
    this.#frame.classList.add(openClass);
    // The menu is drawn first. On a slow phone, disabling a long list behind it takes so long that
    // the tap would seem to have failed.
    requestAnimationFrame(() =>
      setTimeout(() => {
        if (!this.isOpen) return;
        this.#setBehind(true);
        this.#focus(".js-menu :is(a, button)");
      }),
    );
  }

  close(): void {
    if (!this.isOpen) return;
    this.#frame.classList.remove(openClass);
    this.#setBehind(false);
    this.#focus(".js-show-menu");
  }

  enableSwipes(): void {
    this.disableSwipes();
    this.#swipes = new AbortController();
    const isRightToLeft = document.dir === "rtl";
    const open = () => {
      if (location.hash !== "#debug") this.open();
    };
    const close = () => this.close();
    onSwipe(
      this.#frame,
      isRightToLeft ? { left: open, right: close } : { left: close, right: open },
      this.#swipes.signal,
    );
  }

  disableSwipes(): void {
    this.#swipes?.abort();
  }

  /** Disables the taps and keys of the screen behind the open menu, or enables them again. */
  #setBehind(isBehind: boolean): void {
    const content = this.#frame.querySelector<HTMLElement>(".js-main-container");
    if (content) content.inert = isBehind;
  }

  #focus(selector: string): void {
    this.#frame.querySelector<HTMLElement>(selector)?.focus({ preventScroll: true });
  }
}
