import Backbone from "backbone";
import { View, type ViewOptions } from "@/base/view";
import type { CommonPopupOptions } from "@/lib/popups";

export interface PopupViewOptions extends ViewOptions, CommonPopupOptions {
  /** What the popup shows, usually its texts. */
  // biome-ignore lint/suspicious/noExplicitAny: each popup has its own
  modelParams?: Record<string, any>;
}

/** A popup. Mark its controls with the classes `js-accept` and `js-cancel`. */
export class Popup<Options extends PopupViewOptions = PopupViewOptions> extends View<Options> {
  override viewModel = new Backbone.Model(this.options.modelParams);

  override events() {
    return { "click .js-accept": this.accept, "click .js-cancel": this.cancel };
  }

  accept(event: Event): void {
    event.preventDefault();
    this.triggerMethod("popup:accept", this);
  }

  cancel(event: Event): void {
    event.preventDefault();
    this.triggerMethod("popup:cancel", this);
  }

  /** The button that the Escape key presses. */
  wayOut(): HTMLElement | null {
    return this.find(".js-cancel");
  }

  shouldPreventClose(): boolean {
    return this.options.preventClose ?? false;
  }
}
