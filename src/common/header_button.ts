import type { AnyView } from "@/base/view";
import { appState } from "@/services/navigation/app_state";
import { ContextButton } from "./context_button";

interface Appearance {
  text?: string;
  /** Style classes that name an icon, such as "icon-ic_trash". */
  icon?: string;
  /** Describes an icon without a text. The default is "Delete". */
  label?: string;
}

/** The one button that a screen has in the header. It is removed together with the screen. */
export class HeaderButton {
  readonly #screen: AnyView;
  #shown: { button: ContextButton; look: string } | undefined;
  #onTap: () => void = () => {};

  constructor(screen: AnyView) {
    this.#screen = screen;
    screen.whenRemoved(() => this.hide());
  }

  /**
   * Shows the button. It can be called with every drawing: an unchanged button stays, with its
   * focus.
   */
  show(appearance: Appearance, onTap: () => void): void {
    this.#onTap = onTap;
    const look = JSON.stringify(appearance);
    if (this.#shown?.look === look || this.#screen.isRemoved) return;
    const button = new ContextButton(appearance).render();
    button.on("tap", () => this.#onTap());
    this.#shown = { button, look };
    appState.trigger("ctxButton:show", button);
  }

  hide(): void {
    if (!this.#shown) return;
    appState.trigger("ctxButton:hide", this.#shown.button.cid);
    this.#shown = undefined;
  }
}
